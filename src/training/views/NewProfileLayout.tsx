import { Suspense } from 'react'
import { Outlet } from 'react-router'

/** Surrounds all screens for making a preset. */
export const NewProfileLayout = () => (
  <div className="relative h-full overflow-hidden">
    <Suspense fallback={null}>
      <Outlet />
    </Suspense>
  </div>
)

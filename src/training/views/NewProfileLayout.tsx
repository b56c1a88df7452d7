import { Suspense } from 'react'
import { Outlet } from 'react-router'

/** Around all screens on the way to a preset. */
export const NewProfileLayout = () => (
  <div className="relative h-full overflow-hidden">
    <Suspense fallback={null}>
      <Outlet />
    </Suspense>
  </div>
)

import { cn } from '../cn.ts'

/** A star with its number, crossed out for photographs without stars. */
export const RatingFilterIcon = ({ rating, isActive }: { rating: number; isActive: boolean }) => (
  <svg width="18" height="17" viewBox="0 0 18 17" strokeWidth="1" strokeLinejoin="round" aria-hidden="true">
    <path
      d="M9 1l2.4 4.9 5.4.8-3.9 3.8.9 5.4L9 13.4l-4.8 2.5.9-5.4L1.2 6.7l5.4-.8z"
      stroke="currentColor"
      fill={isActive ? 'currentColor' : 'none'}
    />
    {rating ? (
      <text
        x="9"
        y="11.6"
        textAnchor="middle"
        className={cn('font-bold text-[7.5px]', isActive ? 'fill-caspar dark:fill-kahu' : 'fill-current')}
      >
        {rating}
      </text>
    ) : (
      <path d="M6.2 12.2l5.6-6" className={isActive ? 'stroke-caspar dark:stroke-kahu' : 'stroke-current'} />
    )}
  </svg>
)

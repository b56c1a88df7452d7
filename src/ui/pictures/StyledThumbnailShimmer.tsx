/** A band that passes over a picture while the engine gives it its style; not over one that has it at once. */
export const StyledThumbnailShimmer = ({ pending }: { pending: boolean }) => (
  <span aria-hidden className="styled-thumbnail-shimmer" data-pending={pending || undefined} />
)

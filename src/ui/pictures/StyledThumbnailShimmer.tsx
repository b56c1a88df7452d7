/**
 * A light band that passes over a picture while the engine applies an AI preset to it. It does not show when the
 * picture is ready at once.
 */
export const StyledThumbnailShimmer = ({ pending }: { pending: boolean }) => (
  <span aria-hidden className="styled-thumbnail-shimmer" data-pending={pending || undefined} />
)

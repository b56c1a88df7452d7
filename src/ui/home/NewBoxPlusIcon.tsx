/** The icon of the box that makes a new item. Its circle fills under the pointer. */
export function NewBoxPlusIcon() {
  return (
    <svg width="71" height="71" viewBox="0 0 71 71" fill="none" className="shrink-0" aria-hidden="true">
      <circle
        cx="35.5"
        cy="35.5"
        r="34.5"
        strokeWidth="2"
        className="stroke-white transition-colors group-hover:fill-white"
      />
      <path
        d="M35.5 19.5v32M19.5 35.5h32"
        strokeWidth="2"
        className="stroke-white transition-colors group-hover:stroke-pukeko"
      />
    </svg>
  )
}

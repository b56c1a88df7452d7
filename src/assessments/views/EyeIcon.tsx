/** An eye as far open as the assessed ones. */
export function EyeIcon({ openness }: { openness: number }) {
  const lid = openness < 0.2 ? 0 : 1.5 + openness * 4.5
  return (
    <svg
      width="18"
      height="12"
      viewBox="0 0 18 12"
      fill="none"
      stroke="currentColor"
      strokeWidth="1.5"
      strokeLinecap="round"
      strokeLinejoin="round"
      aria-hidden="true"
    >
      {lid ? (
        <>
          <path d={`M1.5 6Q9 ${6 - 2 * lid} 16.5 6Q9 ${6 + 2 * lid} 1.5 6Z`} />
          <circle cx="9" cy="6" r={Math.min(2.2, lid - 0.75)} fill="currentColor" stroke="none" />
        </>
      ) : (
        <path d="M1.5 4Q9 11 16.5 4M4 6.5 2.7 8.500M9 7.500V10M14 6.500l1.3 2" />
      )}
    </svg>
  )
}

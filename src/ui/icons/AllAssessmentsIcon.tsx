/** The icon for all results of an assessment. */
export function AllAssessmentsIcon() {
  return (
    <svg
      width="16"
      height="18"
      viewBox="0 0 16 18"
      fill="none"
      strokeLinejoin="round"
      className="stroke-robotFriend"
      aria-hidden="true"
    >
      <path d="m8 .75 7.25 4.1v8.3L8 17.25l-7.25-4.1v-8.3z" />
      <path d="M6 7h4v4H6z" />
    </svg>
  )
}

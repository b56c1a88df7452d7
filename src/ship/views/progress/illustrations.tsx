/** Shows the import dialog of an editing program with the button to press. */
export const ImportPromptIllustration = () => (
  <svg width="400" height="200" viewBox="0 0 400 200" className="max-w-full" aria-hidden="true">
    <rect x=".5" y=".5" width="399" height="199" rx="6" className="fill-satansHeart stroke-gumboot" />
    <path d="M0 26h400" className="stroke-gumboot" />
    <g className="fill-gumboot">
      <circle cx="14" cy="13" r="4" />
      <circle cx="28" cy="13" r="4" />
      <circle cx="42" cy="13" r="4" />
    </g>
    {[0, 1, 2, 3, 4, 5].map(at => (
      <g key={at} transform={`translate(${96 + (at % 3) * 70} ${42 + Math.floor(at / 3) * 58})`}>
        <rect width="60" height="46" className="fill-stealthBomber stroke-gumboot" />
        <path d="m4 40 16-18 12 12 8-7 16 13z" className="fill-gumboot" />
        <circle cx="44" cy="14" r="5" className="fill-gumboot" />
      </g>
    ))}
    <path d="M12 44h64M12 60h48M12 76h56M322 44h64M322 60h48M322 76h56" strokeWidth="6" className="stroke-gumboot" />
    <rect x="306" y="166" width="82" height="24" rx="3" className="fill-pukeko" />
    <path d="M324 178h46" strokeWidth="5" strokeLinecap="round" className="stroke-arcticFox" />
    <circle cx="347" cy="178" r="34" fill="none" strokeWidth="2" className="stroke-arcticFox" />
  </svg>
)

/** Stands for all the files of a drag. */
export const FolderIllustration = () => (
  <svg width="110" height="89" viewBox="0 0 110 89" aria-hidden="true">
    <path
      d="M4 12a6 6 0 0 1 6-6h28l10 11h52a6 6 0 0 1 6 6v54a6 6 0 0 1-6 6H10a6 6 0 0 1-6-6z"
      className="fill-takahe"
    />
    <path d="M20 26h70v30H20z" className="fill-arcticFox" />
    <path d="m24 52 16-18 13 12 9-8 22 14z" className="fill-robotFriend" />
    <path d="M4 38a6 6 0 0 1 6-6h90a6 6 0 0 1 6 6v39a6 6 0 0 1-6 6H10a6 6 0 0 1-6-6z" className="fill-pukeko" />
  </svg>
)

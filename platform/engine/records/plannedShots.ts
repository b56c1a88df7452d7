export interface PlannedShot {
  path: string
  /** Relative to the destination. */
  target: string
  /** Empty when the photograph has gone since the card was listed. */
  files: PlannedFile[]
  /** Whether the files seem to be at the target already. */
  isThere: boolean
}
export interface PlannedFile {
  type: string
  size: number
  /** When the file was written, in milliseconds. */
  written: number
  /** SHA-256 of the file's bytes, once it has been copied. */
  hash?: string
  /** The print of a copied photograph. It finds the image, whatever its name is by then (`keyOf`). */
  print?: string
  /**
   * The checksum of a copied photograph's first bytes. It changes when somebody writes into the file
   * (`checksumOfHead`).
   */
  head?: number
  /**
   * Set when the photograph seems to have been in the destination before the ingest began, perhaps with other files.
   * "elsewhere" means in another folder, or under a name that somebody gave it.
   */
  wasThere?: true | 'elsewhere'
  /** Only the other half of the photograph was there: the JPEG of this RAW file, or the other way round. */
  isOtherHalf?: true
}

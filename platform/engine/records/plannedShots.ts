export interface PlannedShot {
  path: string
  /** Below the destination. */
  target: string
  /** None: it has gone since the card was listed. */
  files: PlannedFile[]
  /** They seem to lie in their place already. */
  isThere: boolean
}
export interface PlannedFile {
  type: string
  size: number
  /** When it was written, in milliseconds. */
  written: number
  /** SHA-256 of its bytes, once it has been copied. */
  hash?: string
  /** Then, of a photograph: by this its image is found, whatever its name (`keyOf`). */
  print?: string
  /** Then, of a photograph: it changes when somebody writes into the file (`checksumOfHead`). */
  head?: number
  /**
   * Its photograph seems to have lain there before the ingest began, with other files perhaps. "elsewhere": in a folder or
   * under a name that somebody gave it.
   */
  wasThere?: true | 'elsewhere'
  /** Only the other half of its photograph lay there: the JPEG of this RAW file, or the other way round. */
  isOtherHalf?: true
}

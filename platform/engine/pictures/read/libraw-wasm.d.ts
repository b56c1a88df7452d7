declare module 'libraw-wasm/dist/libraw.js' {
  interface Raw {
    /** Throws something other than an Error if it does not know the file. */
    open(file: Uint8Array, settings: Record<string, number | boolean>): void
    /** With `isFull`, it includes the colour data. */
    metadata(isFull?: boolean): {
      width: number
      height: number
      color_data?: {
        cam_xyz: number[][]
        /** The colour matrices in a DNG file, for two kinds of light. */
        dng_color?: { illuminant: number; colormatrix: number[][] }[]
      }
    }
    /** The data are a copy of their own. */
    imageData(): { data: Uint8Array<ArrayBuffer>; width: number; height: number }
    delete(): void
  }
  export default function load(options: {
    wasmBinary: Uint8Array
    printErr: (text: string) => void
  }): Promise<{ LibRaw: new () => Raw }>
}

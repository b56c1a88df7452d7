declare module 'libraw-wasm/dist/libraw.js' {
  interface Raw {
    /** Throws what is no Error where it does not know the file. */
    open(file: Uint8Array, settings: Record<string, number | boolean>): void
    /** With `isFull` its colours too. */
    metadata(isFull?: boolean): {
      width: number
      height: number
      color_data?: {
        cam_xyz: number[][]
        /** What a DNG file tells itself, for two kinds of light. */
        dng_color?: { illuminant: number; colormatrix: number[][] }[]
      }
    }
    imageData(): { data: Uint8Array; width: number; height: number }
    delete(): void
  }
  export default function load(options: {
    wasmBinary: Uint8Array
    printErr: (text: string) => void
  }): Promise<{ LibRaw: new () => Raw }>
}

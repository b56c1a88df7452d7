declare module 'heic-decode' {
  /** Returns RGBA pixels, turned upright already. */
  export default function decode(file: {
    buffer: Uint8Array
  }): Promise<{ width: number; height: number; data: Uint8ClampedArray }>
}

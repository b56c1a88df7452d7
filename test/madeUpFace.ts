import type { FaceFindings } from '../platform/engine/pictures/types.ts'

/** Returns a face of one of several made-up people, who do not look alike. */
export function madeUpFace(person: number, change: Partial<FaceFindings> = {}): FaceFindings {
  const descriptor = new Uint8Array(512)
  for (let i = 0; i < 32; i++) descriptor[person * 32 + i] = i % 2 ? 90 : 0x100 - 90
  const place = { left: 0.4, right: 0.6, top: 0.2, bottom: 0.4 }
  return { ...place, background: false, closed: 0, focus: 0.7, main: 0.9, isKnowable: true, descriptor, ...change }
}

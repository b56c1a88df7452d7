/** The images whose files are being renamed. Meanwhile, other photographs may have their old names. */
const moving = new Map<string, Promise<void>>()
export const isMoving = (image: string) => moving.has(image)
export const atRest = async (image: string) => await moving.get(image)

export async function whileMoving<Result>(images: string[], work: () => Promise<Result>): Promise<Result> {
  const { promise: ended, resolve: end } = Promise.withResolvers<void>()
  for (const image of images) moving.set(image, ended)
  try {
    return await work()
  } finally {
    for (const image of images) moving.delete(image)
    end()
  }
}

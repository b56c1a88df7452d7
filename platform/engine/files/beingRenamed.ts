/**
 * The images whose files are being renamed. Meanwhile, other photographs may have their old names, so wait with
 * `untilRenamed` before you read an image's file.
 */
const beingRenamed = new Map<string, Promise<void>>()
export const untilRenamed = async (image: string) => await beingRenamed.get(image)

export async function whileRenaming<Result>(images: string[], work: () => Promise<Result>): Promise<Result> {
  const { promise: ended, resolve: end } = Promise.withResolvers<void>()
  for (const image of images) beingRenamed.set(image, ended)
  try {
    return await work()
  } finally {
    for (const image of images) beingRenamed.delete(image)
    end()
  }
}

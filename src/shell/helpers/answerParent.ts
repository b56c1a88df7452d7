/** How a utility script gives the result of its work, after which it ends. */
export async function answerParent(work: () => Promise<unknown>): Promise<void> {
  process.on('disconnect', () => process.exit())
  const reply = await work().then(
    data => ({ success: true, data }),
    error => ({ success: false, error, code: error?.code }),
  )
  process.send!(reply, () => process.disconnect())
}

/** Sends the result of a utility script to its parent process. The script then ends. */
export async function answerParent(work: () => Promise<unknown>): Promise<void> {
  process.on('disconnect', () => process.exit())
  const reply = await work().then(
    data => ({ success: true, data }),
    error => ({ success: false, error, code: error?.code }),
  )
  process.send!(reply, () => process.disconnect())
}

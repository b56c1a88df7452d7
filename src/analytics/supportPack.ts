import dayjs from 'dayjs'
import { isCloudHere } from '../clients/cloud/address.ts'
import { cloudApi } from '../clients/cloud/api.ts'
import { networkStatus } from '../clients/cloud/networkStatus.ts'
import { authTokenStore } from '../clients/signIn/tokens.ts'
import { chatAddress, customerChat } from '../ui/chat/customerChat.ts'
import { toast } from '../ui/toasts/toast.ts'

const SILENT_EVERY_MS = 300_000
let lastSilentAt = Number.NEGATIVE_INFINITY

/** Sends the logs to support without telling the user, at most once in five minutes. */
export function sendSilentSupportPack(): void {
  if (networkStatus.isOffline || performance.now() - lastSilentAt < SILENT_EVERY_MS) return
  lastSilentAt = performance.now()
  void requestSupportPackUploadUrl(true)
}

/** Sends the logs to support. The main process shows whether it worked. */
export async function requestSupportPackUploadUrl(silent: boolean): Promise<void> {
  if (networkStatus.isOffline) {
    if (!silent) toast.error({ messageId: 'supportPack.toast.offline' })
    return
  }
  if (!silent) toast.info({ messageId: isCloudHere() ? 'toast.supportPack.generating' : 'supportPack.toast.uploading' })
  const { data } = await cloudApi.getSupportPackUploadUrl(await namePack())
  const signedS3Url = data?.data.attributes['upload-url']
  if (signedS3Url) tessaryApi.messages.send('do-support-pack-lite-upload', { signedS3Url, silent })
  else if (!silent) toast.error({ messageId: 'supportPack.toast.failed' })
}

/**
 * Opens the support chat and sends the logs. Without a chat, the photographer is at least told what happens to the
 * logs.
 */
export function contactSupport(): void {
  if (!chatAddress) return void requestSupportPackUploadUrl(false)
  sendSilentSupportPack()
  customerChat('show')
}

async function namePack(): Promise<string> {
  const time = dayjs().format('YYYY-MM-DD-HH:mm:ss')
  const userId = authTokenStore.getUserId()
  if (userId) return `${time}-user-${userId}`
  const { serial } = await tessaryApi.systemInfoHelper.systemInfo.system().catch(() => ({ serial: '' }))
  return `${time}-serial-${serial}`
}

import { createPrivateKey, createPublicKey, generateKeyPairSync, type KeyObject, sign } from 'node:crypto'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { type UpdateFeed, updateToSign } from './contract.ts'

/** Signs updates with the key in the data folder, which is created if necessary. The key never leaves that folder. */
export function createSigner(dataFolder: string) {
  const key = privateKeyIn(join(dataFolder, 'update-key.pem'))
  return {
    /** The key that verifies the signatures. */
    publicKey: createPublicKey(key).export({ type: 'spki', format: 'der' }).toString('base64'),
    signFeed: (feed: UpdateFeed): UpdateFeed => ({
      ...feed,
      files: feed.files.map(file => {
        const signature = sign(null, updateToSign(feed.version, file.sha512), key).toString('base64')
        return { ...file, signature }
      }),
    }),
  }
}

/** A key that cannot be read or stored is used for this run only, so that users can still sign in. */
function privateKeyIn(file: string): KeyObject {
  try {
    if (existsSync(file)) return createPrivateKey(readFileSync(file))
    const { privateKey } = generateKeyPairSync('ed25519')
    writeFileSync(file, privateKey.export({ type: 'pkcs8', format: 'pem' }), { mode: 0o600 })
    return privateKey
  } catch (error) {
    console.error(`The key for updates in ${file} is of no use:`, (error as Error).message)
    return generateKeyPairSync('ed25519').privateKey
  }
}

import { createPrivateKey, createPublicKey, generateKeyPairSync, type KeyObject, sign } from 'node:crypto'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { type UpdateFeed, updateToSign } from './contract.ts'

/** Signs updates with the key in the data folder, which is made when there is none. It never leaves that folder. */
export function createSigner(dataFolder: string) {
  const key = privateKeyIn(join(dataFolder, 'update-key.pem'))
  return {
    /** What the signatures are checked with. */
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

/** One that cannot be read or kept holds for this run: nobody is kept from signing in by it. */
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

import { randomBytes, type ScryptOptions, scrypt, timingSafeEqual } from 'node:crypto'
import { setTimeout as sleep } from 'node:timers/promises'

const COST = { N: 2 ** 15, r: 8, p: 1 }

/** Returns "scrypt", its three cost parameters, the salt and the hash, so that later versions can raise the costs. */
export async function hashPassword(password: string): Promise<string> {
  const salt = randomBytes(16)
  return store(salt, await derive(password, salt, COST))
}

/** Returns a hash that no password matches. Unknown addresses are checked against it, to take as long as known ones. */
export const noPassword = () => store(randomBytes(16), randomBytes(32))

export async function isPassword(password: string, stored: string): Promise<boolean> {
  const [, N, r, p, salt, hash] = stored.split(':')
  const expected = Buffer.from(hash ?? '', 'base64url')
  const given = await derive(password, Buffer.from(salt ?? '', 'base64url'), {
    N: Number(N),
    r: Number(r),
    p: Number(p),
  })
  return timingSafeEqual(given, expected)
}

/**
 * Slows down guessing. Attempts for one e-mail address run one after another, and after three wrong ones, each waits
 * longer. The right password still works, only later.
 */
export function createAttempts(wait: (ms: number) => Promise<unknown> = sleep) {
  const byEmail = new Map<string, { wrong: number; waiting: number; last: Promise<unknown> }>()

  return async function attempt<Result>(
    email: string,
    check: () => Promise<Result | undefined>,
  ): Promise<Result | undefined | 'too many'> {
    const before = byEmail.get(email) ?? { wrong: 0, waiting: 0, last: Promise.resolve() }
    if (before.waiting >= MOST_WAITING) return 'too many'
    byEmail.set(email, before)
    if (byEmail.size > MOST_REMEMBERED) byEmail.delete(byEmail.keys().next().value!)
    before.waiting++
    const turn = before.last.then(async () => {
      if (before.wrong >= FREE_ATTEMPTS)
        await wait(Math.min(1000 * 2 ** (before.wrong - FREE_ATTEMPTS + 1), LONGEST_MS))
      const result = await check()
      before.wrong = result ? 0 : before.wrong + 1
      return result
    })
    before.last = turn.catch(() => {})
    try {
      return await turn
    } finally {
      before.waiting--
    }
  }
}

const store = (salt: Buffer, hash: Buffer) =>
  ['scrypt', COST.N, COST.r, COST.p, salt.toString('base64url'), hash.toString('base64url')].join(':')

const FREE_ATTEMPTS = 3
const LONGEST_MS = 8000 // the application gives up on an answer after 15 s
const MOST_WAITING = 4
const MOST_REMEMBERED = 1000

function derive(password: string, salt: Buffer, cost: ScryptOptions): Promise<Buffer> {
  const { promise, resolve, reject } = Promise.withResolvers<Buffer>()
  const options = { ...cost, maxmem: 64 * 1024 * 1024 }
  scrypt(password.normalize('NFKC'), salt, 32, options, (error, hash) => (error ? reject(error) : resolve(hash)))
  return promise
}

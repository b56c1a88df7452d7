import { readFileSync } from 'node:fs'
import type { ServerResponse } from 'node:http'
import { type Accounts, Refusal } from '../api.ts'
import { APPLICATION_SCHEMES, ErrorCode, signInLink } from '../contract.ts'
import type { CloudData, User } from '../data.ts'
import { isSame, type Tokens } from '../tokens.ts'
import { findGuide } from './guides.ts'
import * as pages from './pages.ts'
import { textsFor } from './texts.ts'

interface SiteRequest {
  method: string
  url: URL
  cookies: string
  /** The languages that the browser prefers, the best first. */
  languages: string | undefined
  /** The values of a submitted form. */
  fields: URLSearchParams
}

/** Serves the account pages that the application opens in the system browser. */
export function createSite(data: CloudData, tokens: Tokens, accounts: Accounts) {
  return async function serveSite(request: SiteRequest, response: ServerResponse): Promise<void> {
    const { url, fields } = request
    const file = files[url.pathname]
    if (file) return send(response, 200, file.read(), { 'Content-Type': file.type, 'Cache-Control': 'max-age=86400' })

    const cookieName = `orvelle-${url.port}` // browsers share cookies between all ports of a machine
    const setCookie = (user: string) => {
      const cookie = tokens.issue('browser', user)
      response.setHeader('Set-Cookie', `${cookieName}=${cookie}; Path=/; HttpOnly; SameSite=Lax; Max-Age=2592000`)
      return cookie
    }
    if (url.searchParams.has('tessary_token')) {
      const user = tokens.findUserOnce('web', url.searchParams.get('tessary_token')!, { signsIn: true })
      if (user) setCookie(user.id)
      url.searchParams.delete('tessary_token') // a token must not stay in the address bar
      return send(response, 303, '', { Location: url.pathname + url.search })
    }

    const cookie = new RegExp(`(?:^|; )${cookieName}=([^;]+)`).exec(request.cookies)?.[1] ?? setCookie('')
    const user = tokens.findUser('browser', cookie)
    const texts = textsFor(request.languages)
    const carried = { formToken: tokens.formToken(cookie), scheme: schemeOf(fields, url.searchParams), texts }
    const show = (page: string, status = 200) => send(response, status, page)
    const openApplication = (user: User) => {
      setCookie(user.id)
      return show(pages.signedInPage(texts, signInLink(carried.scheme, tokens.issue('link', user.id))))
    }

    if (request.method === 'POST' && url.pathname === '/tessary/auth') return submit()
    if (request.method !== 'GET') return show(pages.notePage(texts, texts.notHere, texts.noForms), 405)
    const guide = findGuide(texts.language, url.pathname)
    if (guide) return show(pages.guidePage(texts, guide))
    switch (url.pathname) {
      case '/tessary/auth':
        if (user) return show(pages.continuePage(carried, user))
        return show(data.hasUsers() ? pages.signInPage(carried) : pages.createAccountPage(carried))
      case '/sign-in':
        return show(pages.signInPage(carried))
      case '/trial/tessary':
        return show(pages.createAccountPage(carried))
      case '/forgotten-password':
        return show(pages.forgottenPasswordPage(carried))
      case '/':
        return show(user ? pages.accountPage(carried, user) : pages.signInPage(carried))
      case '/tessary/download':
        return show(pages.notePage(texts, texts.haveItTitle, texts.haveIt))
      case '/terms':
        return show(pages.notePage(texts, texts.termsTitle, texts.terms))
    }
    return show(pages.notePage(texts, texts.notAvailableTitle, texts.notAvailable), 404)

    async function submit() {
      const action = fields.get('action')
      const typed = { email: fields.get('email') ?? '', name: fields.get('name') ?? '' }
      const password = fields.get('password') ?? ''
      const again = action === 'create' ? pages.createAccountPage : pages.signInPage
      if (!isSame(fields.get('token') ?? '', carried.formToken))
        return show(again(carried, { ...typed, problem: texts.tooOld }), 403)
      try {
        if (action === 'create') return openApplication(await accounts.signUp({ ...typed, password }))
        if (action === 'sign-in') return openApplication(await accounts.signIn(typed.email, password))
        if (action === 'continue' && user) return openApplication(user)
      } catch (error) {
        if (!(error instanceof Refusal)) throw error
        const field = ['email', ErrorCode.emailExists].includes(error.code) ? 'email' : 'password'
        return show(
          again(carried, { ...typed, problem: texts.refusals[error.code] ?? error.message, field }),
          error.status,
        )
      }
      if (action === 'sign-out') setCookie('')
      return send(response, 303, '', { Location: `/sign-in?protocol=${carried.scheme}` })
    }
  }
}

/** Accepts only the application's own schemes, because any other would give the token to another program. */
function schemeOf(...sources: URLSearchParams[]) {
  const asked = sources.map(source => source.get('protocol'))
  return (
    APPLICATION_SCHEMES.find(scheme => asked.includes(scheme) && scheme !== APPLICATION_SCHEMES[0]) ??
    APPLICATION_SCHEMES[0]
  )
}

const once = (url: string) => {
  let content: Buffer | undefined
  return () => (content ??= readFileSync(new URL(url)))
}
const here = (name: string) => once(new URL(name, import.meta.url).href)
const files: Record<string, { type: string; read: () => Buffer }> = {
  '/style.css': { type: 'text/css', read: here('style.css') },
  '/mark.svg': { type: 'image/svg+xml', read: here('mark.svg') },
  '/font.woff2': {
    type: 'font/woff2',
    read: () =>
      once(import.meta.resolve('@fontsource-variable/hanken-grotesk/files/hanken-grotesk-latin-wght-normal.woff2'))(),
  },
}

function send(response: ServerResponse, status: number, content: string | Buffer, headers = {}): void {
  response.writeHead(status, {
    'Content-Type': 'text/html; charset=utf-8',
    'Cache-Control': 'no-store',
    'Content-Security-Policy':
      "default-src 'none'; style-src 'self'; img-src 'self'; font-src 'self'; form-action 'self'; frame-ancestors 'none'; base-uri 'none'",
    'Referrer-Policy': 'same-origin',
    'X-Content-Type-Options': 'nosniff',
    ...headers,
  })
  response.end(content)
}

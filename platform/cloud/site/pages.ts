import { SHORTEST_PASSWORD } from '../api.ts'
import type { User } from '../data.ts'
import { type Html, html } from './html.ts'

/** What the forms of a page carry along: the token against forgery, and the scheme that the sign-in goes back to. */
export interface Carried {
  formToken: string
  scheme: string
}
/** What was typed and why it was refused, to show it again. */
export interface Retry {
  problem: string
  field?: 'email' | 'password'
  email?: string
  name?: string
}

export const createAccountPage = (carried: Carried, retry?: Retry) =>
  page(
    'Create your account',
    html`<p>It takes a moment, and then you are back in Orvelle Tessary.</p>
      ${form(carried, 'create', [
        problem(retry),
        field({ name: 'name', label: 'Name', value: retry?.name, autocomplete: 'name', optional: true, first: !retry }),
        emailField(retry),
        field({
          name: 'password',
          label: 'Password',
          type: 'password',
          autocomplete: 'new-password',
          hint: `At least ${SHORTEST_PASSWORD} characters`,
          minlength: SHORTEST_PASSWORD,
          invalid: retry?.field === 'password',
        }),
        html`<button class="main">Create an account</button>`,
      ])}
      <p class="also">Have an account? <a href="${link('/sign-in', carried)}">Sign in</a></p>`,
    html`Your account stays on this computer, and so do your photographs.`,
  )

export const signInPage = (carried: Carried, retry?: Retry) =>
  page(
    'Sign in',
    html`${form(carried, 'sign-in', [
      problem(retry),
      emailField(retry, !retry?.email),
      field({
        name: 'password',
        label: 'Password',
        type: 'password',
        autocomplete: 'current-password',
        invalid: retry?.field === 'password',
        first: !!retry?.email,
      }),
      html`<button class="main">Sign in</button>`,
    ])}
      <p class="also">
        New to Orvelle? <a href="${link('/trial/tessary', carried)}">Create an account</a><br />
        <a href="${link('/forgotten-password', carried)}">Forgot your password?</a>
      </p>`,
  )

export const continuePage = (carried: Carried, user: User) =>
  page(
    'Welcome back',
    html`<p>Continue to Orvelle Tessary with this account:</p>
      ${person(user)}
      ${form(carried, 'continue', [html`<button class="main" autofocus>Continue</button>`])}
      ${form(carried, 'sign-out', [html`<button class="quiet">Use another account</button>`])}`,
  )

/** The link opens by itself; the button is for browsers that ask for a click. */
export const signedInPage = (applicationLink: string) =>
  page(
    'You are signed in',
    html`<p>Orvelle Tessary opens now. You can close this page.</p>
      <a class="main" href="${applicationLink}">Open Orvelle Tessary</a>`,
    undefined,
    html`<meta http-equiv="refresh" content="0;url=${applicationLink}" />`,
  )

export const accountPage = (carried: Carried, user: User) =>
  page(
    'My account',
    html`${person(user)}
      <p>Account since ${new Date(user.createdAt).toLocaleDateString('en', { dateStyle: 'long' })}</p>
      ${form(carried, 'sign-out', [html`<button class="quiet">Sign out of this browser</button>`])}`,
    html`Your account stays on this computer, and so do your photographs.`,
  )

export const forgottenPasswordPage = (carried: Carried) =>
  page(
    'Forgotten password',
    html`<p>
        Your account lies on this computer, and no e-mail can be sent from here. So the password cannot be reset.
      </p>
      <p>Create another account with a different e-mail address. Your photographs and ratings stay as they are.</p>
      <a class="main" href="${link('/trial/tessary', carried)}">Create an account</a>
      <p class="also"><a href="${link('/sign-in', carried)}">Back to sign in</a></p>`,
  )

export const notePage = (title: string, text: string) => page(title, html`<p>${text}</p>`)

// ---------------------------------------------------------------------------------------------- pieces

function page(title: string, content: Html, footnote?: Html, head?: Html): string {
  return html`<!doctype html>
<html lang="en">
<head>
  <meta charset="utf-8" />
  <meta name="viewport" content="width=device-width, initial-scale=1" />
  <meta name="color-scheme" content="dark" />
  <title>${title} · Orvelle</title>
  <link rel="icon" href="/mark.svg" />
  <link rel="stylesheet" href="/style.css" />
  ${head}
</head>
<body>
  <main>
    <div class="brand"><img src="/mark.svg" alt="" width="28" height="28" />Orvelle Tessary</div>
    <h1>${title}</h1>
    ${content}
  </main>
  ${footnote && html`<footer>${footnote}</footer>`}
</body>
</html>`.text
}

const form = (carried: Carried, action: string, content: (Html | undefined)[]) => html`
  <form method="post" action="/tessary/auth">
    <input type="hidden" name="action" value="${action}" />
    <input type="hidden" name="token" value="${carried.formToken}" />
    <input type="hidden" name="protocol" value="${carried.scheme}" />
    ${content}
  </form>`

const problem = (retry?: Retry) => retry && html`<p class="problem" role="alert" id="problem">${retry.problem}</p>`

const emailField = (retry?: Retry, first = false) =>
  field({
    name: 'email',
    label: 'E-mail',
    type: 'email',
    value: retry?.email,
    autocomplete: 'email',
    invalid: retry?.field === 'email',
    first: first || retry?.field === 'email',
  })

function field(given: {
  name: string
  label: string
  type?: string
  value?: string
  autocomplete: string
  hint?: string
  minlength?: number
  optional?: boolean
  invalid?: boolean
  first?: boolean
}) {
  const hint = given.hint && `${given.name}-hint`
  const describedBy = [given.invalid && 'problem', hint].filter(Boolean).join(' ')
  return html`
    <label for="${given.name}">${given.label}${given.optional && html` <small>optional</small>`}</label>
    <input
      id="${given.name}"
      name="${given.name}"
      type="${given.type ?? 'text'}"
      value="${given.value}"
      autocomplete="${given.autocomplete}"
      ${given.minlength && html`minlength="${given.minlength}"`}
      ${!given.optional && html`required`}
      ${given.invalid && html`aria-invalid="true"`}
      ${describedBy && html`aria-describedby="${describedBy}"`}
      ${given.first && html`autofocus`}
    />
    ${hint && html`<small id="${hint}">${given.hint}</small>`}`
}

const person = (user: User) => html`
  <div class="person">
    <span aria-hidden="true">${(user.name || user.email).charAt(0).toUpperCase()}</span>
    <div>${user.name && html`<strong>${user.name}</strong>`}<div>${user.email}</div></div>
  </div>`

const link = (path: string, { scheme }: Carried) => `${path}?protocol=${scheme}`

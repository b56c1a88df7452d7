import { SHORTEST_PASSWORD } from '../api.ts'
import type { User } from '../data.ts'
import type { Guide } from './guides.ts'
import { type Html, html } from './html.ts'
import type { Texts } from './texts.ts'

/**
 * Values that each page passes on in its forms: the token against forgery and the scheme of the link that returns to
 * the application.
 */
interface Carried {
  formToken: string
  scheme: string
  /** The texts in the reader's language. */
  texts: Texts
}
/** The entered values and the reason why they were refused, to show the form again. */
interface Retry {
  problem: string
  field?: 'email' | 'password'
  email?: string
  name?: string
}

export const createAccountPage = (carried: Carried, retry?: Retry) => {
  const { texts } = carried
  return page(
    texts,
    texts.createTitle,
    html`<p>${texts.createIntroduction}</p>
      ${form(carried, 'create', [
        problem(retry),
        field({
          name: 'name',
          label: texts.name,
          value: retry?.name,
          autocomplete: 'name',
          optional: texts.optional,
          first: !retry,
        }),
        emailField(texts, retry),
        field({
          name: 'password',
          label: texts.password,
          type: 'password',
          autocomplete: 'new-password',
          hint: texts.passwordHint,
          minlength: SHORTEST_PASSWORD,
          invalid: retry?.field === 'password',
        }),
        html`<button class="main">${texts.create}</button>`,
      ])}
      <p class="also">${texts.haveAccount} <a href="${link('/sign-in', carried)}">${texts.signIn}</a></p>`,
    html`${texts.staysHere}`,
  )
}

export const signInPage = (carried: Carried, retry?: Retry) => {
  const { texts } = carried
  return page(
    texts,
    texts.signIn,
    html`${form(carried, 'sign-in', [
      problem(retry),
      emailField(texts, retry, !retry?.email),
      field({
        name: 'password',
        label: texts.password,
        type: 'password',
        autocomplete: 'current-password',
        invalid: retry?.field === 'password',
        first: !!retry?.email,
      }),
      html`<button class="main">${texts.signIn}</button>`,
    ])}
      <p class="also">
        ${texts.isNew} <a href="${link('/trial/tessary', carried)}">${texts.create}</a><br />
        <a href="${link('/forgotten-password', carried)}">${texts.isForgotten}</a>
      </p>`,
  )
}

export const continuePage = (carried: Carried, user: User) => {
  const { texts } = carried
  return page(
    texts,
    texts.welcomeBack,
    html`<p>${texts.continueWith}</p>
      ${person(user)}
      ${form(carried, 'continue', [html`<button class="main" autofocus>${texts.continue}</button>`])}
      ${form(carried, 'sign-out', [html`<button class="quiet">${texts.useAnother}</button>`])}`,
  )
}

/** The link opens by itself. The button is for browsers that require a click. */
export const signedInPage = (texts: Texts, applicationLink: string) =>
  page(
    texts,
    texts.signedIn,
    html`<p>${texts.opensNow}</p>
      <a class="main" href="${applicationLink}">${texts.open}</a>`,
    undefined,
    html`<meta http-equiv="refresh" content="0;url=${applicationLink}" />`,
  )

export const accountPage = (carried: Carried, user: User) => {
  const { texts } = carried
  return page(
    texts,
    texts.myAccount,
    html`${person(user)}
      <p>${texts.accountSince} ${new Date(user.createdAt).toLocaleDateString(texts.language, { dateStyle: 'long' })}</p>
      ${form(carried, 'sign-out', [html`<button class="quiet">${texts.signOut}</button>`])}`,
    html`${texts.staysHere}`,
  )
}

export const forgottenPasswordPage = (carried: Carried) => {
  const { texts } = carried
  return page(
    texts,
    texts.forgottenTitle,
    html`<p>${texts.forgotten}</p>
      <p>${texts.createAnother}</p>
      <a class="main" href="${link('/trial/tessary', carried)}">${texts.create}</a>
      <p class="also"><a href="${link('/sign-in', carried)}">${texts.backToSignIn}</a></p>`,
  )
}

export const notePage = (texts: Texts, title: string, text: string) => page(texts, title, html`<p>${text}</p>`)

export const guidePage = (texts: Texts, { title, paragraphs, keys }: Guide) =>
  page(
    texts,
    title,
    html`${paragraphs.map(text => html`<p>${text}</p>`)}
      ${keys && html`<dl>${keys.map(([key, does]) => html`<dt>${key}</dt><dd>${does}</dd>`)}</dl>`}`,
  )

// ---------------------------------------------------------------------------------------------- parts of pages

function page(texts: Texts, title: string, content: Html, footnote?: Html, head?: Html): string {
  return html`<!doctype html>
<html lang="${texts.language}">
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

const emailField = (texts: Texts, retry?: Retry, first = false) =>
  field({
    name: 'email',
    label: texts.email,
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
  /** The word for "optional". */
  optional?: string
  invalid?: boolean
  first?: boolean
}) {
  const hint = given.hint && `${given.name}-hint`
  const describedBy = [given.invalid && 'problem', hint].filter(Boolean).join(' ')
  return html`
    <label for="${given.name}">${given.label}${given.optional && html` <small>${given.optional}</small>`}</label>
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

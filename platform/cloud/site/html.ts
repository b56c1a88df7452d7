/** Text that is already HTML. All other values in an `html` template are escaped. */
export class Html {
  text: string
  constructor(text: string) {
    this.text = text
  }
}
type Part = Html | string | number | undefined | false | null | Part[]

export function html(texts: TemplateStringsArray, ...parts: Part[]): Html {
  return new Html(texts.reduce((all, text, at) => all + render(parts[at - 1]) + text))
}

function render(part: Part): string {
  if (part instanceof Html) return part.text
  if (Array.isArray(part)) return part.map(render).join('')
  if (part === undefined || part === null || part === false) return ''
  return String(part).replace(/[&<>"']/g, character => `&#${character.charCodeAt(0)};`)
}

/** How the name of a secret ends. Its length is limited, else a long word would take minutes. */
const SECRET_NAME = String.raw`(?:token|password|passwd|passphrase|secret|api[-_]?key|signature|credential)[\w-]{0,40}`

const secrets: [RegExp, replacement: string][] = [
  [/\beyJ[\w-]+\.[\w-]+\.[\w-]*/g, '[REDACTED]'], // signed tokens
  [/\b(bearer|basic) +[\w.~+/=-]{8,}/gi, '$1 [REDACTED]'],
  [/(:\/\/[^\s/:@]*:)[^\s/@]+@/g, '$1[REDACTED]@'],
  [/(:\/\/(?:localhost|127\.0\.0\.1):\d+\/)[\w-]{32}(?=\/)/g, '$1[REDACTED]'], // what lets somebody ask the engine
  // name=value, "name": "value", --name value; quotes may be escaped
  [
    new RegExp(String.raw`(${SECRET_NAME}[\\"']*\s*[=:]\s*[\\"']*)(?!<redacted>|\[REDACTED\])[^\s\\"'&,;]+`, 'gi'),
    '$1[REDACTED]',
  ],
  [new RegExp(String.raw`(\s--?[\w-]{0,40}${SECRET_NAME}\s+["']?)(?!-|\[REDACTED\])[^\s"']+`, 'gi'), '$1[REDACTED]'],
]

/** Takes tokens and passwords out of a text that is kept or sent: a log, command lines of running programs. */
export function redactSecrets(text: string): string {
  return secrets.reduce((clean, [pattern, replacement]) => clean.replace(pattern, replacement), text)
}

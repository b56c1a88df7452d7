/** Matches the end of a secret's name. The length is limited, because long words would take minutes otherwise. */
const SECRET_NAME = String.raw`(?:token|password|passwd|passphrase|secret|api[-_]?key|signature|credential)[\w-]{0,40}`

const secrets: [RegExp, replacement: string][] = [
  [/\beyJ[\w-]+\.[\w-]+\.[\w-]*/g, '[REDACTED]'], // signed tokens
  [/\b(bearer|basic) +[\w.~+/=-]{8,}/gi, '$1 [REDACTED]'],
  [/(:\/\/[^\s/:@]*:)[^\s/@]+@/g, '$1[REDACTED]@'],
  [/(:\/\/(?:localhost|127\.0\.0\.1):\d+\/)[\w-]{32}(?=\/)/g, '$1[REDACTED]'], // the secret for requests to the engine
  // name=value, "name": "value", --name value; quotes may be escaped
  [
    new RegExp(String.raw`(${SECRET_NAME}[\\"']*\s*[=:]\s*[\\"']*)(?!<redacted>|\[REDACTED\])[^\s\\"'&,;]+`, 'gi'),
    '$1[REDACTED]',
  ],
  [new RegExp(String.raw`(\s--?[\w-]{0,40}${SECRET_NAME}\s+["']?)(?!-|\[REDACTED\])[^\s"']+`, 'gi'), '$1[REDACTED]'],
]

/**
 * Removes tokens and passwords from a text that is stored or sent, such as a log or the arguments of running programs.
 */
export function redactSecrets(text: string): string {
  return secrets.reduce((clean, [pattern, replacement]) => clean.replace(pattern, replacement), text)
}

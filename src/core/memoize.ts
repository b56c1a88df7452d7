/**
 * Returns a function that computes again only when an argument differs from the last call. With `same`, an equal result
 * keeps its old reference, so that nothing derived from it changes. Each use needs its own function, since it remembers
 * only one call.
 */
export function memoize<A extends readonly unknown[], R>(
  compute: (...args: A) => R,
  same?: (a: R, b: R) => boolean,
): (...args: A) => R {
  let seen: A | undefined
  let answer: R
  return (...args) => {
    if (seen && args.every((argument, at) => Object.is(argument, seen![at]))) return answer
    const next = compute(...args)
    if (!seen || !same?.(next, answer)) answer = next
    seen = args
    return answer
  }
}

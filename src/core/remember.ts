/**
 * Computes anew only when an argument is another one than last time. With `same`, an equal answer keeps its old
 * reference, so that what is derived from it stays too. One instance for each use: it remembers one call.
 */
export function remember<A extends readonly unknown[], R>(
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

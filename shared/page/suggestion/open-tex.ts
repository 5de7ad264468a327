// Whether somebody is in the middle of an equation, where words would only be in the way.

/** `before` is the text before the caret. */
export function inOpenTex(before: string): boolean {
  if (before.lastIndexOf('\\(') > before.lastIndexOf('\\)')) return true;
  if (before.lastIndexOf('\\[') > before.lastIndexOf('\\]')) return true;
  const pairs = before.split('$$');
  if (pairs.length % 2 === 0) return true;
  const singles = pairs.join('').replaceAll('\\$', '').split('$');
  // The last of an even number closes an equation.
  if (singles.length % 2 === 1) return false;
  const inside = singles.at(-1)!;
  return /^\S/.test(inside) && (!/^\d/.test(inside) || /[\\^_{}]/.test(inside));
}

// While a document is written, an equation is a run of text that holds only its token. Once the file is there, each such
// run gives way to the equation.

/** The whole text of the run that stands for an equation. Indices count the equations of one document from 0. */
export function mathToken(index: number): string {
  return `${TOKEN_START}${index}⟧`;
}

export const TOKEN_START = '⟦LXMATH:';

/** A page's own words that look like a token, so that nothing is put in their place. */
export function withoutMathTokens(text: string): string {
  return text.replaceAll(TOKEN_START, `⟦\u2060${TOKEN_START.slice(1)}`);
}

/** `maths` holds the markup of each equation by its index. A run without one stays as it is. */
export function replaceMathTokens(
  xml: string,
  maths: readonly string[],
  runTag = 'w:r',
  textTag = 'w:t',
): string {
  if (!maths.length) return xml;
  const run = new RegExp(`<${runTag}(?:\\s[^<>]*)?(?<!/)>(?:(?!</${runTag}>).)*</${runTag}>`, 'gs');
  const token = new RegExp(`<${textTag}(?:\\s[^<>]*)?>${TOKEN_START}(\\d+)⟧</${textTag}>`);
  return xml.replace(run, (whole) => maths[Number(token.exec(whole)?.[1])] ?? whole);
}

/** A whole number in a query, from 1 to `most`; `otherwise` for what isn't there or isn't a number. */
export function wholeIn(text: string | null, otherwise: number, most = 10_000): number {
  return Math.min(Math.max(Math.trunc(Number(text)) || otherwise, 1), most);
}

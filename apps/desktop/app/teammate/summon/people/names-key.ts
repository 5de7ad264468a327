/** Which sentence a list of names takes: "Ben", "Ben and Chiara", "Ben, Chiara and 3 more". */
export type NamesKey =
  | { key: 'one'; a: string }
  | { key: 'two'; a: string; b: string }
  | { key: 'three'; a: string; b: string; c: string }
  | { key: 'more'; a: string; b: string; n: number };

export function namesKey(names: readonly string[]): NamesKey {
  const [a = '', b, c] = names;
  if (b === undefined) return { key: 'one', a };
  if (c === undefined) return { key: 'two', a, b };
  return names.length === 3 ? { key: 'three', a, b, c } : { key: 'more', a, b, n: names.length - 2 };
}

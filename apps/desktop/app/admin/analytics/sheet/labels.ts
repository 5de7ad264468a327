/** The table's word for a key, or the key itself. Keys come from strangers: "constructor" is none of a table's. */
export function labelFor(table: Readonly<Record<string, string>>, key: string): string {
  return Object.hasOwn(table, key) ? table[key]! : key;
}

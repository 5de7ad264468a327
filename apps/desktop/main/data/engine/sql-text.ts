// Texts, names and paths as they stand in a statement. Whatever they hold, they stay one text, one name, one path.

/** A filter that can't be written. */
export class ExprError extends Error {
  override name = 'ExprError';
}

export function sqlText(text: string): string {
  return `'${whole(text).replaceAll("'", "''")}'`;
}

export function sqlName(name: string): string {
  return `"${whole(name).replaceAll('"', '""')}"`;
}

/** DuckDB takes a path for a pattern: without brackets, "a[1].csv" reads "a1.csv". */
export function sqlPath(path: string): string {
  return sqlText(plainPattern(path));
}

export function plainPattern(path: string): string {
  return path.replace(/[[*?]/g, '[$&]');
}

export function litSql(value: unknown): string {
  if (value === null || value === undefined) return 'NULL';
  if (typeof value === 'boolean') return value ? 'TRUE' : 'FALSE';
  if (typeof value === 'string') return sqlText(value);
  if (typeof value !== 'number')
    throw new ExprError('unsupported literal type (only string/number/boolean/null)');
  if (!Number.isFinite(value)) throw new ExprError('non-finite number literal');
  return String(value);
}

/** The rest of a statement would be lost behind it. */
function whole(text: string): string {
  if (text.includes('\0')) throw new ExprError('a text with U+0000 can’t be asked for');
  return text;
}

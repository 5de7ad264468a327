// JSON in one form only, so that two computers sign and check the same bytes.

/** Members in the order of their keys' UTF-16 code units, no white space, absent members left out. Never fails. */
export function canonicalJson(value: unknown): string {
  if (Array.isArray(value)) return `[${Array.from(value, canonicalJson).join(',')}]`;
  if (value && typeof value === 'object') {
    const record = value as Record<string, unknown>;
    const members = Object.keys(record)
      .filter((key) => record[key] !== undefined)
      .sort()
      .map((key) => `${JSON.stringify(key)}:${canonicalJson(record[key])}`);
    return `{${members.join(',')}}`;
  }
  return WRITTEN.has(typeof value) ? JSON.stringify(value) : 'null';
}

const WRITTEN = new Set(['string', 'number', 'boolean']);

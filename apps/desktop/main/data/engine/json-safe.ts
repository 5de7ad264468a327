// Values of a result as JSON has them.

export function jsonSafe(value: unknown): unknown {
  if (typeof value === 'bigint') return Number(value);
  if (typeof value !== 'object' || value === null) return value;
  if (value instanceof Date) return value.toISOString().slice(0, 10);
  if (Array.isArray(value)) return value.map(jsonSafe);
  const known = value as Record<string, unknown>;
  // Tested before micros and days, since a span of time that has those fields as well would
  // otherwise be taken for a moment or a date.
  if ('months' in known) return String(value);
  if (typeof known.micros === 'bigint') return momentOf(value, known.micros);
  if (typeof known.days === 'number') return dateOf(value, known.days);
  // Digits 12345 with scale 2 are read as "12345e-2", which gives 123.45.
  if (typeof known.scale === 'number' && typeof known.value === 'bigint')
    return decimalOf(known.value, known.scale);
  if (Array.isArray(known.items)) return known.items.map(jsonSafe);
  if (known.entries && typeof known.entries === 'object') return jsonSafe(known.entries);
  // Comes after the known shapes and before the last resort, which would take such a value apart
  // into its fields.
  if (hasOwnWords(value)) return String(value);
  return Object.fromEntries(Object.entries(value).map(([key, member]) => [key, jsonSafe(member)]));
}

function momentOf(value: object, micros: bigint): string {
  const words = hasOwnWords(value) ? String(value) : '';
  // A time of day such as "09:30:00" stays as it is; as a date it would land on 1 January 1970.
  if (/^\d\d:\d\d/.test(words)) return words;
  const date = new Date(Number(micros / 1000n));
  return Number.isNaN(date.getTime()) ? words : date.toISOString();
}

function dateOf(value: object, days: number): string {
  // Days count from 1 January 1970, so 1 gives 1970-01-02. Beyond the range of Date, the value's
  // own words are used.
  const date = new Date(days * 86_400_000);
  return Number.isNaN(date.getTime()) ? String(value) : date.toISOString().slice(0, 10);
}

/** Read from its digits: a division would add some. */
function decimalOf(digits: bigint, scale: number): number {
  return Number(`${digits}e${-scale}`);
}

function hasOwnWords(value: object): boolean {
  // The second test is for objects without a prototype, whose toString is undefined and so differs
  // from the usual one, too.
  return value.toString !== Object.prototype.toString && typeof value.toString === 'function';
}

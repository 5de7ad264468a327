// Numbers that people have written into a form, for whoever works something out with them.
import type { DataRecord } from '../engine/records.ts';

/** Forms send texts. A column of nothing but numbers is one of numbers, unless one begins with a zero, as codes do. */
export function withNumbers(records: readonly DataRecord[]): DataRecord[] {
  const texts = new Set<string>();
  for (const record of records)
    for (const [name, value] of Object.entries(record))
      if (typeof value === 'string' && value !== '' && !NUMBER.test(value)) texts.add(name);
  return records.map((record) =>
    Object.fromEntries(
      Object.entries(record).map(([name, value]) => [
        name,
        typeof value === 'string' && value !== '' && !texts.has(name) ? Number(value.replace(',', '.')) : value,
      ]),
    ),
  );
}

/** As many figures as a number keeps. "1,250" may be more than a thousand. */
const NUMBER = /^\s*-?(?:0|[1-9]\d{0,14})(?:\.\d{1,10}|,\d{1,2})?\s*$/;

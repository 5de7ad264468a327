// Reads a model's answer, which can be anything: what is missing or of another kind reads as empty.
import { oneLine } from '#shared/text/one-line.ts';
import { listIn } from '#shared/values/given.ts';

/** One line of at most this length. */
export function line(value: unknown, length: number): string {
  if (typeof value !== 'string' && typeof value !== 'number') return '';
  const text = oneLine(String(value).replace(/[\u0000-\u001f\u007f\u2028\u2029]/g, ' '));
  return [...text].slice(0, length).join('').trim();
}

/** The lines that hold something, at most so many. */
export function lines(value: unknown, most: number, length: number): string[] {
  return listIn(value)
    .map((entry) => line(entry, length))
    .filter(Boolean)
    .slice(0, most);
}

export function oneOf<Value extends string>(value: unknown, values: readonly Value[], otherwise: Value): Value {
  return values.find((known) => known === value) ?? otherwise;
}

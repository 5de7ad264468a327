// Reading what was stored: whatever has another form than expected counts as absent.
import { objectIn } from '#shared/values/given.ts';

/** The objects of a list. */
export function listOr(value: unknown): Record<string, unknown>[] {
  return Array.isArray(value) ? value.filter((item) => item && typeof item === 'object').map(objectIn) : [];
}

export function isTextOf(value: unknown, max: number): value is string {
  return typeof value === 'string' && value.length > 0 && value.length <= max;
}

/** The first eight. */
export function wholeNumbers(value: unknown): number[] {
  return Array.isArray(value) ? value.filter((number) => Number.isInteger(number)).slice(0, 8) : [];
}

/** The first eight. */
export function shortTexts(value: unknown, max: number): string[] {
  return Array.isArray(value) ? value.filter((text) => isTextOf(text, max)).slice(0, 8) : [];
}

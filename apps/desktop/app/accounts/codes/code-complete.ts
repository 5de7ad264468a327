// On a touch screen, a form for a code sends itself with the last digit.
import { withLatinDigits } from '#shared/sheets/formula/numeric-text.ts';

export const CODE_LENGTH = 6;

export function submitWhenComplete(field: HTMLInputElement, before: string, now: string): void {
  const { form } = field;
  if (!form || !completesCode(before, now) || !isTouched()) return;
  setTimeout(() => form.isConnected && form.requestSubmit());
}

export function completesCode(before: string, now: string, length = CODE_LENGTH): boolean {
  return now.length === length && before.length !== length;
}

/**
 * The digits of a typed code, whichever the keyboard writes: "١٢٣٤٥٦" is 123456. Null unless there are six and nothing else that
 * one sees: what is copied from a message written from right to left brings along marks.
 */
export function digitsOf(typed: string): string | null {
  const code = withLatinDigits(typed).replace(/[\s\p{Cf}]/gu, '');
  return /^\d{6}$/.test(code) ? code : null;
}

function isTouched(): boolean {
  return globalThis.matchMedia?.('(pointer: coarse)').matches ?? false;
}

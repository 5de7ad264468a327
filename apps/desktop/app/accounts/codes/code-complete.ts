// On a touch screen, a form for a code sends itself with the last digit.

export const CODE_LENGTH = 6;

export function submitWhenComplete(field: HTMLInputElement, before: string, now: string): void {
  const { form } = field;
  if (!form || !completesCode(before, now) || !isTouched()) return;
  setTimeout(() => form.isConnected && form.requestSubmit());
}

export function completesCode(before: string, now: string, length = CODE_LENGTH): boolean {
  return now.length === length && before.length !== length;
}

/** The digits of a typed code; null unless there are six and nothing else. */
export function digitsOf(typed: string): string | null {
  const code = typed.replace(/\s/g, '');
  return /^\d{6}$/.test(code) ? code : null;
}

function isTouched(): boolean {
  return globalThis.matchMedia?.('(pointer: coarse)').matches ?? false;
}

// Email addresses in requests, and the code that confirms one.
import type { Call } from '../serving/area.ts';
import type { SentCodes } from './sent-codes.ts';

/** With a link that opens in whatever browser the mail is read. */
export function sendConfirmation(codes: SentCodes, email: string): string {
  return codes.send('confirm', email, (token) => `/verify-email?${new URLSearchParams({ token, email })}`);
}

export async function emailIn({ json }: Call): Promise<string> {
  const { email } = await json();
  return typeof email === 'string' ? email.trim().toLowerCase() : '';
}

/** None is longer than 254 characters. */
export function isAddress(email: string): boolean {
  return email.length <= 254 && /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(email);
}

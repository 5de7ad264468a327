// Email addresses in requests, and the code that confirms one.
import { MOST_MAILED } from '#shared/service/publishing.ts';
import type { Call } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import type { Person } from './people.ts';
import type { SentCodes } from './sent-codes.ts';

/** With a link that opens in whatever browser the mail is read. */
export function sendConfirmation(codes: SentCodes, email: string): string {
  return codes.send('confirm', email, (token) => `/verify-email?${new URLSearchParams({ token, email })}`);
}

export async function emailIn({ json }: Call): Promise<string> {
  const { email } = await json();
  return typeof email === 'string' ? email.trim().toLowerCase() : '';
}

/**
 * Why somebody may not write to so many people in the service's name; null where they may. Strangers have to know who writes: whoever
 * has only typed an address may be anybody.
 */
export function mailRefusal(sender: Person, receivers = 1): Response | null {
  if (sender.isGuest) return refusal(403, 'Make an account first.');
  if (sender.emailVerified === false) return refusal(403, 'Confirm your address first.', 'EmailNotVerified');
  return receivers > MOST_MAILED ? refusal(400, `Write to at most ${MOST_MAILED} people at once.`) : null;
}

/** None is longer than 254 characters. */
export function isAddress(email: string): boolean {
  return email.length <= 254 && /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(email);
}

// To whom the person has sent something lately, in this browser.
import { SENT_TO_KEY } from '../../../core/session/kept-of-person.ts';

const MOST = 12;

/** Keys of recipients, the newest first. */
export function sentTo(): string[] {
  try {
    const kept: unknown = JSON.parse(localStorage.getItem(SENT_TO_KEY) ?? '');
    return Array.isArray(kept) ? kept.filter((key) => typeof key === 'string').slice(0, MOST) : [];
  } catch {
    return [];
  }
}

export function noteSentTo(keys: readonly string[]): void {
  try {
    const recent = [...new Set([...keys, ...sentTo()])].slice(0, MOST);
    localStorage.setItem(SENT_TO_KEY, JSON.stringify(recent));
  } catch {
    // The next list begins with the first name.
  }
}

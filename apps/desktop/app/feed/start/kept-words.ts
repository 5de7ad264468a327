// What a visitor has typed on the feed and not sent. It stays in the tab over a reload, and while they sign in on the way.
import { session } from '../../core/session/session.ts';

const WORDS_KEY = 'lx_feed_words';
/** Whose account they were typed in, if any. */
const OWNER_KEY = 'lx_feed_words_by';

export function keptWords(): string {
  try {
    return sessionStorage.getItem(WORDS_KEY) ?? '';
  } catch {
    return '';
  }
}

/** For the application, which shows them in a field of its own from then on. */
export function takeWords(): string {
  const words = keptWords().trim();
  keepWords('');
  return words;
}

/**
 * For a sign-in that clears this tab of what somebody else has left there: call the answer afterwards. What was typed signed out, or
 * as a guest, is there again then.
 */
export function carryWords(): () => void {
  const words = hasOwner() ? '' : keptWords();
  return () => {
    if (words) keepWords(words);
  };
}

function hasOwner(): boolean {
  try {
    return sessionStorage.getItem(OWNER_KEY) !== null;
  } catch {
    return false;
  }
}

/** Without any, nothing is kept. */
export function keepWords(text: string): void {
  const { user } = session.get();
  try {
    if (text) sessionStorage.setItem(WORDS_KEY, text);
    else sessionStorage.removeItem(WORDS_KEY);
    if (text && user && !user.isGuest) sessionStorage.setItem(OWNER_KEY, user.id);
    else sessionStorage.removeItem(OWNER_KEY);
  } catch {
    // They stay as long as the page does.
  }
}

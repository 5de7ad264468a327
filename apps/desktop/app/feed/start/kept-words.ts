// What a visitor has typed on the feed and not sent. It stays in the tab over a reload, and while they sign in on the way.
import { keepText, keptText } from '../../core/form/unsent-text.ts';
import { session } from '../../core/session/session.ts';

const WORDS_KEY = 'lx_feed_words';
/** Whose account they were typed in, if any. */
const OWNER_KEY = 'lx_feed_words_by';

export function keptWords(): string {
  return keptText(WORDS_KEY);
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
  const words = keptText(OWNER_KEY) ? '' : keptWords();
  return () => {
    if (words) keepWords(words);
  };
}

/** Without any, nothing is kept. */
export function keepWords(text: string): void {
  const { user } = session.get();
  keepText(WORDS_KEY, text);
  keepText(OWNER_KEY, text && user && !user.isGuest ? user.id : '');
}

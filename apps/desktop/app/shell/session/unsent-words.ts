// Whether the person has written something that isn't sent yet: a comment, a post, a question to support, an ask to the
// teammate, which may wait for a connection, or a request to Vyr. This device forgets it when they sign out.
import { hasAskWords } from '../../core/asks/ask-words.ts';
import { hasWaitingAsks } from '../../core/asks/forget-outboxes.ts';
import { UNSENT_TEXT_PREFIX } from '../../core/form/unsent-text.ts';
import {
  ANALYSIS_WORDS_KEY,
  CHAT_WORDS_KEY,
  hasTicketWords,
  hasWordsForOthers,
} from '../../core/session/kept-of-person.ts';
import { hasUnsentRequest } from '../../create/composer/taken-requests.ts';
import { keptWords } from '../../feed/start/kept-words.ts';

/** `person` is empty while nobody is signed in. */
export async function hasUnsentWords(person: string): Promise<boolean> {
  if (hasWordsForVyr(person)) return true;
  if (person === '') return false;
  return [hasTicketWords, hasWordsForOthers, hasAskWords].some((has) => has(person)) || hasWaitingAsks(person);
}

/** Those of the chat lie on the device for all windows, those of other fields in this tab. */
function hasWordsForVyr(person: string): boolean {
  const isThere = (storage: Storage, begins: string[]): boolean =>
    Object.keys(storage).some((key) => begins.some((begin) => key.startsWith(begin)));
  try {
    return (
      isThere(localStorage, [CHAT_WORDS_KEY, `${ANALYSIS_WORDS_KEY}${person}:`]) ||
      isThere(sessionStorage, [CHAT_WORDS_KEY, UNSENT_TEXT_PREFIX]) ||
      hasUnsentRequest() ||
      keptWords().trim() !== ''
    );
  } catch {
    return false;
  }
}

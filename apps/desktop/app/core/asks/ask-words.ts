// What somebody has begun to ask in the teammate's threads lies in their tab until it is sent, and goes when they sign out.

/** Texts by thread. The person's id follows. */
export const ASK_WORDS_KEY = 'lx.tm.drafts.';
/** Those that were refused and wait for their field, as lists. */
export const REFUSED_ASKS_KEY = 'lx.tm.drafts-waiting.';

export function hasAskWords(person: string): boolean {
  const isThere = (key: string): boolean =>
    Object.values(Object(JSON.parse(sessionStorage.getItem(key + person) ?? '{}')))
      .flat()
      .some((words) => String(words).trim() !== '');
  try {
    return [ASK_WORDS_KEY, REFUSED_ASKS_KEY].some(isThere);
  } catch {
    return false;
  }
}

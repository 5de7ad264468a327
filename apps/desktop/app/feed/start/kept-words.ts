// What a visitor has typed on the feed and not sent. It stays in the tab over a reload, and while they sign in on the way.
const WORDS_KEY = 'lx_feed_words';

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

/** Without any, nothing is kept. */
export function keepWords(text: string): void {
  try {
    if (text) sessionStorage.setItem(WORDS_KEY, text);
    else sessionStorage.removeItem(WORDS_KEY);
  } catch {
    // They stay as long as the page does.
  }
}

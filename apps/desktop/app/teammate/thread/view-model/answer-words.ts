// Several asks may wait at once. What comes of one of them then stands below another one, and says whose answer it is.
import type { ThreadExtItem, ThreadItem } from './thread.ts';

const OUTCOMES: ReadonlySet<string> = new Set(['arrival', 'sent', 'declined', 'couldnt']);

/** By the row's key: the words of the ask that it answers, for each row above which another ask stands last. */
export function answerWords(items: readonly (ThreadItem | ThreadExtItem)[]): ReadonlyMap<string, string> {
  const words = new Map<string, string>();
  let last: string | null = null;
  for (const item of items) {
    const ask = askOf(item as ThreadItem);
    if (!ask) continue;
    if (item.type === 'ask-out' || item.type === 'ask-in') last = ask.id;
    else if (OUTCOMES.has(item.type) && !('gift' in item) && ask.id !== last && ask.text)
      words.set(item.key, ask.text);
  }
  return words;
}

function askOf(item: ThreadItem): { id: string; text: string } | null {
  if ('r' in item) return item.r;
  return 'ask' in item ? item.ask : null;
}

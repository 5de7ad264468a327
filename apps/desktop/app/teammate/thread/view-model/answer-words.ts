// Several asks may wait at once. What comes of one of them then stands below another one, and says whose answer it is.
import type { ThreadExtItem, ThreadItem } from './thread.ts';

const OUTCOMES: ReadonlySet<string> = new Set(['arrival', 'sent', 'declined', 'couldnt']);

/** By the row's key: the words of the ask that it answers, for each row above which stands something of another ask. */
export function answerWords(items: readonly (ThreadItem | ThreadExtItem)[]): ReadonlyMap<string, string> {
  const words = new Map<string, string>();
  let last: string | null = null;
  for (const item of items) {
    const ask = askOf(item as ThreadItem);
    if (!ask) continue;
    const isOutcome = OUTCOMES.has(item.type) && !('gift' in item);
    if (isOutcome && ask.id !== last && ask.text) words.set(item.key, ask.text);
    last = ask.id;
  }
  return words;
}

function askOf(item: ThreadItem): { id: string; text: string } | null {
  if ('r' in item) return item.r;
  return 'ask' in item ? item.ask : null;
}

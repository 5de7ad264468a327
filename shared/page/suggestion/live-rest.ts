// A suggestion goes on arriving while the person types on. As long as they type what it says, the rest of it still fits.
import { plainOf, straightQuotes } from './lines.ts';
import { parseSuggestion } from './parse-suggestion.ts';
import { splitSuggestion } from './split-suggestion.ts';
import { restMarkdown } from './to-markdown.ts';

export interface LiveSuggestion {
  /** The block's text before the caret when it was asked for. */
  typed: string;
  /** What has come so far. */
  text: string;
  done: boolean;
  fresh: boolean;
  /** "word" when it was asked for within a word. */
  mode: string;
  /** When it was asked for. */
  at: number;
}

export const LIVE_WAIT_MS = 2500;
/** A letter, and then something else. */
const WORD_ENDED = /[\p{L}\p{N}\p{M}][^\p{L}\p{N}\p{M}'’-]/u;

/** What is left of it, now that the text before the caret reads `now`. Empty: wait. Null: it doesn't fit any more. */
export function liveRest({ typed, text, done, fresh, mode }: LiveSuggestion, now: string): string | null {
  if (!now.startsWith(typed)) return null;
  let added = straightQuotes(now.slice(typed.length));
  if (!text) return done ? null : '';
  if (!added) return text;
  const lines = parseSuggestion(text, fresh);
  if (lines[0]?.kind !== 'text') return null;
  const plain = straightQuotes(plainOf(lines));
  // A space typed before words that begin without one joins them to the text.
  const joins = /^\s/.test(added) && /^\S/.test(plain) && !/\s$/.test(typed);
  if (joins && (!/^[\p{Ll}\p{M}]/u.test(plain) || mode !== 'word')) added = added.trimStart();
  if (plain.startsWith(added)) return restMarkdown(splitSuggestion(lines, added.length).rest);
  return !done && added.startsWith(plain) ? '' : null;
}

/** Whether it still makes another ask needless. */
export function liveCovers(live: LiveSuggestion, now: string | null, at: number): boolean {
  const rest = now === null ? null : liveRest(live, now);
  if (rest === null) return false;
  if (rest.trim()) return true;
  if (live.done || at - live.at >= LIVE_WAIT_MS) return false;
  return !WORD_ENDED.test(live.typed.slice(-1) + now!.slice(live.typed.length));
}

// What is typed in the first box: the newest words' answer counts, and the best match shows once the typing pauses.

import { useCallback, useEffect, useRef, useState } from 'react';
import type { FeedMatch, UnderstoodMine } from '#shared/teammate/records/understood.ts';
import { createLogger } from '../../../../core/log/logger.ts';

const TYPING_MS = 90;
const PAUSE_MS = 650;
/** One letter is no wish yet. */
const FEWEST_LETTERS = 2;

const log = createLogger('first-box');

export interface BoxSearch {
  match: FeedMatch | null;
  /** Asks for these words; none of them means for nothing. */
  ask(text: string): void;
  /** Shows the best match without waiting for a pause. */
  now(): void;
}

/** `onMatch` hears each answer that still counts, and null when there is nothing to look for; `onSettled` the last one. */
export function useSearch(
  feed: UnderstoodMine,
  onMatch: (match: FeedMatch | null) => void,
  onSettled: (match: FeedMatch) => void,
): BoxSearch {
  const [match, setMatch] = useState<FeedMatch | null>(null);
  const state = useRef({ seq: 0, timer: 0, isWanted: false, answer: null as FeedMatch | null });
  const hear = useRef({ onMatch, onSettled });
  hear.current = { onMatch, onSettled };

  useEffect(() => {
    const { current } = state;
    return () => {
      current.seq++;
      clearTimeout(current.timer);
    };
  }, []);

  const settle = useCallback(() => {
    const { current } = state;
    clearTimeout(current.timer);
    // The answer may still be on its way.
    current.isWanted = current.answer === null;
    if (current.answer) hear.current.onSettled(current.answer);
  }, []);

  const ask = useCallback(
    (text: string) => {
      const { current } = state;
      const seq = ++current.seq;
      clearTimeout(current.timer);
      Object.assign(current, { isWanted: false, answer: null });
      const words = text.trim();
      if (words.length < FEWEST_LETTERS) {
        setMatch(null);
        hear.current.onMatch(null);
        return;
      }
      current.timer = window.setTimeout(async () => {
        try {
          const answer = await feed.match(words, seq);
          if (state.current.seq !== seq) return;
          setMatch(answer);
          current.answer = answer;
          hear.current.onMatch(answer);
          if (current.isWanted) settle();
          else current.timer = window.setTimeout(settle, PAUSE_MS);
        } catch (error) {
          log.warn('[first-box] nothing matched', error);
        }
      }, TYPING_MS);
    },
    [feed, settle],
  );

  const now = useCallback(() => {
    if (state.current.answer) settle();
    else state.current.isWanted = true;
  }, [settle]);

  return { match, ask, now };
}

// The deck of a screen, as the search engine understands more and more files.

import { useEffect, useRef, useState } from 'react';
import type { BoxReading, UnderstoodMine } from '#shared/teammate/records/understood.ts';
import { createLogger } from '../../../../core/log/logger.ts';
import { applyDelta, type BoxDeck, EMPTY_DECK } from '../deck.ts';

export const MOST_CARDS = 120;
/** While files are being read, and afterwards. */
const SOON_MS = 450;
/**
 * Also the wait after a failed request, because `wait` starts with it.
 */
const LATER_MS = 5000;
/**
 * An answer with this many cards or more is taken as a sign that others are waiting.
 */
const FULL_ANSWER = 40;

export interface Understood {
  deck: BoxDeck;
  reading: BoxReading | null;
  /** The engine has answered. */
  isKnown: boolean;
  openedAt: number | null;
}

const NOTHING: Understood = { deck: EMPTY_DECK, reading: null, isKnown: false, openedAt: null };
const log = createLogger('first-box');

export function useUnderstood(feed: UnderstoodMine): Understood {
  const [known, setKnown] = useState(NOTHING);
  // Each answer changes the deck of the one before. The ref holds it between rounds, so the effect
  // need not depend on what is shown.
  const deck = useRef(EMPTY_DECK);

  useEffect(() => {
    let isOver = false;
    let timer = 0;
    let cursor = 0;
    let epoch: string | number | undefined;

    async function ask(): Promise<void> {
      let wait = LATER_MS;
      try {
        // The next request is only planned once this one has ended, so two never overlap and each
        // cursor comes from the answer before it.
        const news = await feed.since(cursor);
        if (isOver) return;
        // The first answer has nothing to be compared with, so it never counts as a new epoch.
        const isAnew = epoch !== undefined && news.epoch !== epoch;
        epoch = news.epoch;
        // A cursor from the old epoch means nothing in the new one, so this answer is dropped and
        // everything is asked for from 0 without a pause. With the cursor at 0 the answer already
        // starts at the beginning and is used.
        if (isAnew && cursor > 0) {
          // Another engine counts from the start.
          deck.current = EMPTY_DECK;
          cursor = 0;
          wait = 0;
        } else {
          cursor = news.cursor;
          deck.current = applyDelta(deck.current, news, MOST_CARDS);
          const { reading = null, openedAt = null } = news;
          setKnown({ deck: deck.current, reading, isKnown: true, openedAt });
          const isMore = news.cards.length >= FULL_ANSWER;
          // Reading that is paused, or has no phase, is asked about every 5 s, unless the last
          // answer was a full one.
          wait = isMore || (reading?.phase && !reading.paused) ? SOON_MS : LATER_MS;
        }
      } catch (error) {
        // On failure the cursor stays where it was, so the next round asks for the same news again
        // and no card is lost.
        if (isOver) return;
        log.warn('[first-box] understood files not read', error);
      }
      timer = window.setTimeout(() => void ask(), wait);
    }

    void ask();
    return () => {
      isOver = true;
      clearTimeout(timer);
    };
  }, [feed]);

  return known;
}

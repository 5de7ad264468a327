// Where a file lies, in few words, as its computer says it.
import { useEffect, useState } from 'react';
import type { ThumbSource } from './row-thumbs.ts';

/**
 * The promise is kept, not its result, so whoever asks while the first question is under way
 * shares it.
 */
interface Asked {
  at: number;
  answer: Promise<string | null>;
}

const PLACE_MS = 60_000;
const MOST_KEPT = 2000;
const places = new WeakMap<object, Map<string, Asked>>();

/** Null until it is known. */
export function usePlace(
  source: Pick<ThumbSource, 'where'> | undefined,
  ref: string | undefined,
  asking = true,
): string | null {
  // The ref stands beside the place so that one file's place is never shown for the next while
  // that answer is awaited.
  const [known, setKnown] = useState<{ ref: string; place: string | null }>();
  useEffect(() => {
    if (!asking || !source?.where || !ref) return;
    let isCurrent = true;
    void askOnce(source as Required<Pick<ThumbSource, 'where'>>, ref).then(
      (place) => isCurrent && setKnown({ ref, place }),
    );
    return () => {
      isCurrent = false;
    };
  }, [source, ref, asking]);
  return known !== undefined && known.ref === ref ? known.place : null;
}

function askOnce(source: Required<Pick<ThumbSource, 'where'>>, ref: string): Promise<string | null> {
  const known = places.get(source) ?? new Map<string, Asked>();
  places.set(source, known);
  const before = known.get(ref);
  const now = Date.now();
  // A null from a failed question is also reused for the 60 seconds.
  if (before && now - before.at <= PLACE_MS) return before.answer;
  const answer = source.where(ref).catch(() => null);
  known.set(ref, { at: now, answer });
  // Asking anew leaves a ref at its old spot in the map, so the one dropped is the first put in,
  // not the longest unasked.
  if (known.size > MOST_KEPT) known.delete(known.keys().next().value!);
  return answer;
}

// A file's small picture, which is asked for again while there is none.
import { useEffect, useRef, useState } from 'react';
import { LAT_ON, latNow, latThumbMount, type ThumbMarks } from '../../session/latency.ts';
import { loadRowThumb, noneRetryWait, type RowThumbs, type ThumbSource, thumbKey } from './row-thumbs.ts';

export interface Thumb {
  /** Its address; null where there is none, undefined while it is awaited. */
  picture: string | null | undefined;
  /** How long it took, where somebody measures. */
  marks: ThumbMarks | undefined;
}

export interface ThumbOf {
  ref: string;
  /** The moment of a film. */
  atS?: number | null;
  /** When the file was changed: it looks different then. */
  version?: string;
}

/** Without a source, nothing is asked. */
export function useThumb(
  cache: RowThumbs,
  source: ThumbSource | undefined,
  { ref, atS, version }: ThumbOf,
): Thumb {
  const key = thumbKey(ref, atS, version);
  const [held, setHeld] = useState<{ key: string; picture: string | null }>();
  const picture = held?.key === key ? held.picture : cache.peek(key);
  const tries = useThumbAgain(cache, key, picture === null && source !== undefined);
  const marks = useRef<ThumbMarks>(undefined);
  if (LAT_ON && source && marks.current?.key !== key) marks.current = latThumbMount(key);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each try asks anew.
  useEffect(() => {
    if (!source) return;
    let isCurrent = true;
    const isKnown = cache.peek(key) !== undefined;
    void loadRowThumb(cache, source, ref, atS, version).then((found) => {
      const back = isKnown ? { back: marks.current?.mount, hit: 1 } : { back: latNow() };
      if (marks.current?.key === key) Object.assign(marks.current, back, { got: found ? 1 : 0 });
      if (isCurrent) setHeld({ key, picture: found });
    });
    return () => {
      isCurrent = false;
    };
  }, [cache, source, key, ref, atS, version, tries]);
  return { picture, marks: marks.current };
}

/** Counts the tries. The next one is made after a while, and when the person comes back to the window. */
export function useThumbAgain(cache: RowThumbs, key: string, none: boolean): number {
  const [tries, setTries] = useState({ key, n: 0 });
  const n = tries.key === key ? tries.n : 0;
  useEffect(() => {
    if (!none) return;
    const again = (): void => {
      cache.forget(key);
      setTries({ key, n: n + 1 });
    };
    const timer = setTimeout(again, noneRetryWait(n));
    window.addEventListener('focus', again);
    return () => {
      clearTimeout(timer);
      window.removeEventListener('focus', again);
    };
  }, [cache, key, none, n]);
  return n;
}

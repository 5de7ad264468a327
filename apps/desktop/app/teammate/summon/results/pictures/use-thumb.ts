// A row's small picture, which is asked for again while there is none.
import { useEffect, useRef, useState } from 'react';
import type { MineHost } from '#shared/teammate/records/mine.ts';
import { LAT_ON, latNow, latThumbMount, type ThumbMarks } from '../../session/latency.ts';
import {
  loadRowThumb,
  noneRetryWait,
  type RowThumbs,
  rowThumbsFor,
  type ThumbSource,
  thumbKey,
} from './row-thumbs.ts';

/** Of a picture: its address, null where there is none, undefined while it is awaited. */
export type Thumb = string | null | undefined;

interface Mine {
  mine?: MineHost;
}

export function useMineThumb(host: Mine, ref: string, atS?: number | null, version?: string): Thumb {
  return useMineThumbTraced(host, ref, atS, { trace: false, version }).picture;
}

/** With the marks of how long it took, where somebody measures. */
export function useMineThumbTraced(
  host: Mine,
  ref: string,
  atS?: number | null,
  { trace = true, version }: { trace?: boolean; version?: string } = {},
): { picture: Thumb; marks: ThumbMarks | undefined } {
  const cache = rowThumbsFor(host);
  const key = thumbKey(ref, atS, version);
  const marks = useRef<ThumbMarks>(undefined);
  if (LAT_ON && trace && marks.current?.key !== key) marks.current = latThumbMount(key);
  const picture = useThumb(cache, host.mine, { ref, atS, version }, marks.current);
  return { picture, marks: marks.current };
}

/** Without a source there is no picture. */
export function useThumb(
  cache: RowThumbs,
  source: ThumbSource | undefined,
  { ref, atS, version }: { ref: string; atS?: number | null; version?: string },
  marks?: ThumbMarks,
): Thumb {
  const key = thumbKey(ref, atS, version);
  const [held, setHeld] = useState<{ key: string; picture: string | null }>();
  const picture = held?.key === key ? held.picture : source ? cache.peek(key) : null;
  const tries = useThumbAgain(cache, key, picture === null && source !== undefined);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the marks are only written to.
  useEffect(() => {
    if (!source) return;
    let isCurrent = true;
    const known = cache.peek(key);
    if (marks && known !== undefined) Object.assign(marks, { back: marks.mount, got: known ? 1 : 0, hit: 1 });
    void loadRowThumb(cache, source, ref, atS, version).then((found) => {
      if (marks && known === undefined) Object.assign(marks, { back: latNow(), got: found ? 1 : 0 });
      if (isCurrent) setHeld({ key, picture: found });
    });
    return () => {
      isCurrent = false;
    };
  }, [cache, source, key, ref, atS, version, tries]);
  return picture;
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

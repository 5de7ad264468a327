// Any part of the program can open the bar that finds words in the open page.
import { useEffect, useState } from 'react';
import { FIND_REQUEST_EVENT, sendWindowEvent } from '../../core/window-events.ts';
import { type PageOpening, thisOpening } from '../frame/page-opening.ts';
import type { FindRequest } from './find-bar.tsx';

/** The page is open, and its screen may still be coming. */
let early: { query: string; page: PageOpening } | null = null;

export function requestFind(query: string): void {
  early = { query, page: thisOpening() };
  sendWindowEvent(FIND_REQUEST_EVENT, { query });
}

/** The same words asked for twice are two requests. */
export function useFindRequest(open: (query: string) => void): FindRequest | null {
  const [request, setRequest] = useState<FindRequest | null>(null);
  useEffect(() => {
    const take = (asked: unknown) => {
      early = null;
      const query = String(asked ?? '').trim();
      if (!query) return;
      setRequest((now) => ({ query, n: (now?.n ?? 0) + 1 }));
      open(query);
    };
    const hear = (event: Event) => take((event as CustomEvent<{ query?: unknown } | null>).detail?.query);
    window.addEventListener(FIND_REQUEST_EVENT, hear);
    if (early?.page.isOpen()) take(early.query);
    return () => window.removeEventListener(FIND_REQUEST_EVENT, hear);
  }, [open]);
  return request;
}

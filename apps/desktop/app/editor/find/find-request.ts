// Any part of the program can open the bar that finds words in the open page.
import { useEffect, useState } from 'react';
import { FIND_REQUEST_EVENT } from '../../core/window-events.ts';
import type { FindRequest } from './find-bar.tsx';

/** The same words asked for twice are two requests. */
export function useFindRequest(open: (query: string) => void): FindRequest | null {
  const [request, setRequest] = useState<FindRequest | null>(null);
  useEffect(() => {
    const hear = (event: Event) => {
      const query = String((event as CustomEvent<{ query?: unknown } | null>).detail?.query ?? '').trim();
      if (!query) return;
      setRequest((now) => ({ query, n: (now?.n ?? 0) + 1 }));
      open(query);
    };
    window.addEventListener(FIND_REQUEST_EVENT, hear);
    return () => window.removeEventListener(FIND_REQUEST_EVENT, hear);
  }, [open]);
  return request;
}

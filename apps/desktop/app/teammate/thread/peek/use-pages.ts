// Which page of a file is looked at, and the keys that turn the pages.
import { type RefObject, useRef, useState } from 'react';

export interface PeekPages {
  /** From 1. */
  page: number;
  count: number;
  /** Whither the last step went; 0 once it is played. */
  turned: RefObject<-1 | 0 | 1>;
  turnTo(page: number): void;
}

export function usePages(count: number): PeekPages & { keyed(event: { key: string }): number | null } {
  const [page, setPage] = useState(1);
  const turned = useRef<-1 | 0 | 1>(0);
  return {
    page,
    count,
    turned,
    turnTo(next) {
      if (next === page || next < 1 || next > count) return;
      turned.current = next > page ? 1 : -1;
      setPage(next);
    },
    keyed({ key }) {
      const [before, after] = [Math.max(1, page - 1), Math.min(count, page + 1)];
      const to = { ArrowLeft: before, PageUp: before, ArrowRight: after, PageDown: after, Home: 1, End: count };
      return count > 1 ? (to[key as keyof typeof to] ?? null) : null;
    },
  };
}

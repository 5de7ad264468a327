// Counts what is new about the open page. Each new count moves the chip a little, so that it is noticed.
import { useEffect, useRef, useState } from 'react';
import type { PageIntelItem } from '#shared/documents/intelligence/items.ts';
import type { CheckNotice } from '../checks/check-notice.ts';

export function useArrival(filePath: string, items: readonly PageIntelItem[]): number {
  const seen = useRef(new Map<string, Set<string>>());
  const [beat, setBeat] = useState(0);
  useEffect(() => {
    const known = seen.current.get(filePath) ?? new Set<string>();
    seen.current.set(filePath, known);
    const before = known.size;
    for (const { id, type } of items) if (type === 'issue') known.add(id);
    if (known.size > before) setBeat((count) => count + 1);
  }, [filePath, items]);
  return beat;
}

export function useNoticeArrival(notice: CheckNotice | null): number {
  const [beat, setBeat] = useState(0);
  const id = notice?.kind === 'fixed' ? notice.id : null;
  useEffect(() => {
    if (id) setBeat((count) => count + 1);
  }, [id]);
  return beat;
}

// On a phone, the tools stand below the page. The notice about the connection stands right above them: it comes and goes by
// itself, and neither the words nor the tools move under a finger.
import { type RefObject, useEffect } from 'react';
import { createStore } from '../../../core/store.ts';

/** Null while no page is written in on a phone. */
export const noticeDock = createStore<HTMLElement | null>(null);

export function useNoticeDock(dock: RefObject<HTMLElement | null>, isDocked: boolean): void {
  useEffect(() => {
    const { current } = dock;
    if (!isDocked || !current) return;
    noticeDock.set(current);
    return () => noticeDock.update((at) => (at === current ? null : at));
  }, [dock, isDocked]);
}

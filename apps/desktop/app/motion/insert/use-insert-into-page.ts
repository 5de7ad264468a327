// What goes into pages, for the component that draws the choice of the page and how far a film is.
import { useEffect } from 'react';
import { useStore } from '../../core/store.ts';
import {
  choosePage,
  type InsertHost,
  type PendingChoice,
  pendingChoice,
  resumeInsert,
  type VideoInsert,
  videoInserts,
} from './insert-into-page.ts';

export function useInsertIntoPage(host: InsertHost): {
  pending: PendingChoice | null;
  inserts: readonly VideoInsert[];
  choose(pagePath: string): void;
  cancel(): void;
} {
  useEffect(() => resumeInsert(host), [host]);
  const pending = useStore(pendingChoice);
  return {
    pending,
    inserts: useStore(videoInserts),
    // The list of pages closes before it tells which one it was.
    choose: (pagePath) => void choosePage(host, pagePath, pending),
    cancel: () => pendingChoice.set(null),
  };
}

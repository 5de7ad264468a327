// How often people have answered the open page, as far as the shell has learned.
import { useEffect } from 'react';
import type { ResponsesList } from '#shared/responses/routes.ts';
import { apiFetch } from '../../core/service/api-client.ts';
import { gathered } from '../../core/service/gathered.ts';
import { createStore, useStore } from '../../core/store.ts';
import { SUBMISSION_NEW_EVENT } from '../../core/window-events.ts';
import { collectsAnswers } from '../../publishing/give-to-class.ts';
import { pageIdentity } from '../open-page/changes/page-identity.ts';
import { openFile } from '../open-page/open-file.ts';

interface PageAnswers {
  opening: number;
  /** Null for a page that has answers which nobody has counted. */
  count: number | null;
}

/** A whole class may answer at once. */
const COUNTED_EVERY_MS = 2000;

export const pageAnswers = createStore<PageAnswers | null>(null);

export function pageHasSubmittedData(): boolean {
  const known = pageAnswers.get();
  return known !== null && known.opening === openFile.get()?.opening && known.count !== 0;
}

export function noteAnswered(opening: number): void {
  if (!pageHasSubmittedData()) pageAnswers.set({ opening, count: null });
}

/** Counts the open page's answers, and again whenever one comes, while the screen is there that calls it. */
export function useAnswersCounted(): void {
  const pageId = useStore(pageIdentity, (page) => page.pageId);
  useEffect(() => {
    const file = openFile.get();
    if (!file || !pageId || file.permissions.responses === false) return;
    const left = new AbortController();
    const { signal } = left;
    let asked = 0;
    const count = async (): Promise<void> => {
      const turn = ++asked;
      const answers = await countAnswers(pageId, signal);
      if (answers !== null && turn === asked && !signal.aborted)
        pageAnswers.set({ opening: file.opening, count: answers });
    };
    const counting = gathered(count, COUNTED_EVERY_MS);
    const hear = (event: Event): void => {
      if ((event as CustomEvent<{ pageId?: string } | null>).detail?.pageId === pageId) counting.wish();
    };
    window.addEventListener(SUBMISSION_NEW_EVENT, hear, { signal });
    if (collectsAnswers(file.content)) void count();
    return () => {
      counting.end();
      left.abort();
    };
  }, [pageId]);
}

/** As many as the page's list of answers shows. Null where nobody may say. */
async function countAnswers(pageId: string, signal: AbortSignal): Promise<number | null> {
  const total = async (includeTest: boolean): Promise<number> => {
    const route = `/pages/${encodeURIComponent(pageId)}/responses?limit=1&includeTest=${includeTest}`;
    const options = { credentials: 'include', silent: true, signal } as const;
    return Number((await apiFetch<Partial<ResponsesList>>('GET', route, undefined, options)).total) || 0;
  };
  try {
    // Whoever has only tried the form finds that answer, too.
    return (await total(false)) || (await total(true));
  } catch {
    return null;
  }
}

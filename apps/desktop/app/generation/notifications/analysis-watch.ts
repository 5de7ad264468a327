// The pages on whose answers an analysis is at work. Whoever starts one names its page here, and the person hears of the
// end wherever they are by then.
import { createStore } from '../../core/store.ts';

export const analysedPages = createStore<ReadonlySet<string>>(new Set());

export function watchAnalysisRuns(pageId: string): void {
  analysedPages.update((pages) => (pages.has(pageId) ? pages : new Set([...pages, pageId])));
}

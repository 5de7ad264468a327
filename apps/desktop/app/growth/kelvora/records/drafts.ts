// What was typed into the console and isn't saved yet. Each company, and each belief, has its own. It outlives a reload.

import { useAskBeforeLeaving } from '../../../core/form/ask-before-leaving.ts';
import { unsentDrafts } from '../../../core/form/unsent-drafts.ts';
import { useStore } from '../../../core/store.ts';

export interface Drafts<Draft> {
  draft: Draft;
  write(draft: Draft): void;
  /** Forgets it, unless it has been changed since it was sent. */
  saved(sent: Draft): void;
}

const drafts = unsentDrafts<{ draft: unknown }>('console');

export function useDrafts<Draft>(key: string, empty: Draft): Drafts<Draft> {
  const kept = useStore(drafts, (all) => all[key]);
  useAskBeforeLeaving(useStore(drafts, (all) => Object.keys(all).length > 0));
  const forget = (): void => drafts.update(({ [key]: gone, ...others }) => others);
  return {
    draft: kept ? (kept.draft as Draft) : empty,
    write(draft) {
      const isEmpty = JSON.stringify(draft) === JSON.stringify(empty);
      if (isEmpty) forget();
      else drafts.update((all) => ({ ...all, [key]: { draft } }));
    },
    saved(sent) {
      if (drafts.get()[key]?.draft === sent) forget();
    },
  };
}

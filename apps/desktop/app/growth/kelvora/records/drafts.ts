// What was typed into the console and isn't saved yet. Each company, and each belief, has its own. It outlives a reload.
import { useStore } from '../../../core/store.ts';
import { useAskBeforeLeaving } from '../../../partners/form/ask-before-leaving.ts';
import { keptDrafts } from '../../../partners/form/kept-drafts.ts';

export interface Drafts<Draft> {
  draft: Draft;
  write(draft: Draft): void;
  /** Forgets it, unless it has been changed since it was sent. */
  saved(sent: Draft): void;
}

const drafts = keptDrafts<{ draft: unknown }>('console');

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

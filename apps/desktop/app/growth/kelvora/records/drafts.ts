// What was typed into the sheets of the console and isn't saved yet. Each company, and each belief, has its own.
import { useState } from 'react';
import { useAskBeforeLeaving } from '../../../partners/form/ask-before-leaving.ts';

export interface Drafts<Draft> {
  draft: Draft;
  write(draft: Draft): void;
  /** Forgets it, unless it has been changed since it was sent. */
  saved(sent: Draft): void;
}

export function useDrafts<Draft>(key: string, empty: Draft): Drafts<Draft> {
  const [drafts, setDrafts] = useState<ReadonlyMap<string, Draft>>(new Map());
  const without = (all: ReadonlyMap<string, Draft>) => new Map([...all].filter(([one]) => one !== key));
  useAskBeforeLeaving(drafts.size > 0);
  return {
    draft: drafts.get(key) ?? empty,
    write(draft) {
      const isEmpty = JSON.stringify(draft) === JSON.stringify(empty);
      setDrafts((all) => (isEmpty ? without(all) : new Map(all).set(key, draft)));
    },
    saved: (sent) => setDrafts((all) => (all.get(key) === sent ? without(all) : all)),
  };
}

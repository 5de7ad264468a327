// What the person has said as a rule since the page was opened, for the cards that ask them to confirm it.
import { createStore } from '../../../core/store.ts';
import type { RuleDraft } from '../reading/rule-draft.ts';

/** Whatever wasn't said in one's own thread stands in the sheet of what goes without asking. */
export const WITHOUT_ASKING_KEY = 'without-asking';

export interface SaidItem {
  id: string;
  /** Where it was said, or `WITHOUT_ASKING_KEY`. */
  threadKey: string;
  text: string;
  drafts: RuleDraft[];
  /** "dropped": it was an ask after all, or nothing. */
  state: 'open' | 'confirmed' | 'dropped';
  /** In milliseconds. */
  at: number;
  /** Of a confirmed one: the rules that were made, how many files they are about in all, and of each draft. */
  ruleIds?: string[];
  count?: number;
  counts?: { n: number }[];
  /** When its card was first seen. */
  shownMs?: number;
}

const said = createStore<readonly SaidItem[]>([]);

export const saidStore = {
  get: said.get,
  subscribe: said.subscribe,

  /** Waits to be confirmed. */
  add(threadKey: string, text: string, drafts: readonly RuleDraft[]): SaidItem {
    const id = crypto.randomUUID();
    const item: SaidItem = { id, threadKey, text, drafts: [...drafts], state: 'open', at: Date.now() };
    said.update((items) => [...items, item]);
    return item;
  },

  update(id: string, fields: Partial<Omit<SaidItem, 'id'>>): void {
    said.update((items) => items.map((item) => (item.id === id ? { ...item, ...fields } : item)));
  },
};

// What the person has said as a rule, for the cards that ask them to confirm it. Where a computer keeps rules, whatever waits for
// their yes is there again when the window was closed.
import { deviceStorage } from '../../../core/host/device-storage.ts';
import { SAID_RULES_KEY } from '../../../core/session/kept-of-person.ts';
import { createStore } from '../../../core/store.ts';
import { rulesClient } from '../client/rules-client.ts';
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
    keep();
    return item;
  },

  update(id: string, fields: Partial<Omit<SaidItem, 'id'>>): void {
    said.update((items) => items.map((item) => (item.id === id ? { ...item, ...fields } : item)));
    keep();
  },

  /** Takes up what waited for a yes when a window was closed. Until the end, an answer in another window counts here, too. */
  restore(): () => void {
    const waiting = keptElsewhere();
    if (waiting.length > 0) said.update((items) => [...waiting, ...items]);
    addEventListener('storage', hearAnswers);
    return () => removeEventListener('storage', hearAnswers);
  },
};

function hearAnswers({ key, oldValue, newValue }: StorageEvent): void {
  if (key !== SAID_RULES_KEY) return;
  const stays = new Set(itemsIn(newValue).map(({ id }) => id));
  const answered = new Set(itemsIn(oldValue).flatMap(({ id }) => (stays.has(id) ? [] : id)));
  said.update((items) =>
    items.map((item) =>
      item.state === 'open' && answered.has(item.id) ? { ...item, state: 'dropped' } : item,
    ),
  );
}

const MOST_KEPT = 20;

/** Another window may have said some, too. */
function keep(): void {
  if (rulesClient().kind !== 'engine') return;
  const open = [...keptElsewhere(), ...said.get().filter(({ state }) => state === 'open')];
  try {
    if (open.length > 0) deviceStorage()?.setItem(SAID_RULES_KEY, JSON.stringify(open.slice(-MOST_KEPT)));
    else deviceStorage()?.removeItem(SAID_RULES_KEY);
  } catch {
    // They last as long as the page.
  }
}

/** Those that this page doesn't know. */
function keptElsewhere(): SaidItem[] {
  if (rulesClient().kind !== 'engine') return [];
  const here = new Set(said.get().map(({ id }) => id));
  return itemsIn(deviceStorage()?.getItem(SAID_RULES_KEY)).filter(({ id }) => !here.has(id));
}

function itemsIn(kept: string | null | undefined): SaidItem[] {
  try {
    const items: unknown = JSON.parse(kept ?? '[]');
    return Array.isArray(items)
      ? (items as SaidItem[]).filter((item) => Array.isArray(Object(item).drafts))
      : [];
  } catch {
    return [];
  }
}

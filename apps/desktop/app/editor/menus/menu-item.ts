// A command of the document's menus: how a person finds it by typing, and what choosing it does.

import type { DocTypingPrefs } from '#shared/documents/typing-prefs.ts';
import type { CommandName } from '#shared/frame/toolbar-action.ts';
import { fold as foldText } from '#shared/text/fold.ts';
import { oneLine } from '#shared/text/one-line.ts';
import type { MenuName } from './menu-part.ts';

export interface MenuItem<Caret = unknown> {
  id: string;
  label: string;
  /** The menus that lead to it, outermost first. */
  path: string[];
  /** More words that find it. */
  keywords?: string;
  /** The menu over the page that holds it, and the part of that menu between two lines. */
  menu?: MenuName;
  part?: number;
  /** The keys that do the same; "Mod" is Control, or Command. */
  chord?: string;
  /** Not for this person. */
  disabled?: boolean;
  /** There is nothing at hand that it could act on. */
  isIdle?: boolean;
  run: MenuRun<Caret>;
}

/** Exactly one of these forms. */
export type MenuRun<Caret = unknown> =
  | { call(): void }
  /** A value that is a function is asked with the caret; without one, or without an answer, nothing happens. */
  | { act: CommandName; value?: string | ((caret: Caret) => string | null | undefined) }
  | { ui: string }
  | { format: string }
  | { setup: string }
  | { open: true }
  | { pref: keyof DocTypingPrefs }
  | { toggle: string };

/** What the editor can do at this moment. */
export interface MenuDeps<Caret = unknown> {
  caret?: Caret | null;
  act(command: CommandName, value?: string): void;
  setup(name: string): void;
  openTools(): void;
}

/** What the document's tools offer to its menus. Until they fill this in, their items do nothing and are not offered. */
export interface DocumentTools {
  openDocUi(name: string): void;
  openDocFormat(section: string): void;
  docTypingPrefs(): DocTypingPrefs;
  setDocTypingPrefs(change: Partial<DocTypingPrefs>): void;
  suggestModeOn(): boolean;
  setSuggestMode(on: boolean): void;
  writingSuggestionsEnabled(): boolean;
  setWritingSuggestions(on: boolean): Promise<void> | void;
}

let tools: Partial<DocumentTools> = {};

export function provideDocumentTools(given: Partial<DocumentTools>): void {
  tools = { ...tools, ...given };
}

export function runMenuItem<Caret>({ run }: MenuItem<Caret>, deps: MenuDeps<Caret>): void {
  if ('call' in run) run.call();
  else if ('act' in run) act(run, deps);
  else if ('ui' in run) tools.openDocUi?.(run.ui);
  else if ('format' in run) tools.openDocFormat?.(run.format);
  else if ('setup' in run) deps.setup(run.setup);
  else if ('open' in run) deps.openTools();
  else if ('pref' in run) {
    const now = tools.docTypingPrefs?.();
    if (now) tools.setDocTypingPrefs?.({ [run.pref]: !now[run.pref] });
  } else if (run.toggle === 'suggesting') {
    tools.setSuggestMode?.(!tools.suggestModeOn?.());
  } else {
    void tools.setWritingSuggestions?.(!tools.writingSuggestionsEnabled?.());
  }
}

/** Of a command that switches something: whether it is on now. */
export function isSwitchedOn({ run }: Pick<MenuItem, 'run'>): boolean | undefined {
  if ('pref' in run) return Boolean(tools.docTypingPrefs?.()[run.pref]);
  if (!('toggle' in run)) return undefined;
  return Boolean(run.toggle === 'suggesting' ? tools.suggestModeOn?.() : tools.writingSuggestionsEnabled?.());
}

function act<Caret>(
  { act: command, value }: Extract<MenuRun<Caret>, { act: CommandName }>,
  deps: MenuDeps<Caret>,
): void {
  if (typeof value !== 'function') {
    deps.act(command, value);
    return;
  }
  const answer = deps.caret == null ? null : value(deps.caret);
  if (answer != null) deps.act(command, answer);
}

/** The items to show. Without a query, those that were used last. */
export function searchMenus<Caret>(
  items: readonly MenuItem<Caret>[],
  query: string,
  recent: readonly string[] = [],
  limit = 9,
): MenuItem<Caret>[] {
  const wanted = fold(query);
  const offered = items.filter(({ disabled, isIdle }) => !disabled && !isIdle);
  if (!wanted) return recent.flatMap((id) => offered.find((item) => item.id === id) ?? []).slice(0, limit);
  const found = offered
    .map((item) => ({ item, ...scored(item, wanted) }))
    .filter(({ score }) => score !== null)
    .sort((a, b) => b.score! - a.score!);
  const shown = new Map<string, MenuItem<Caret>>();
  for (const { item, place } of found) {
    if (shown.size === limit) break;
    if (!shown.has(place)) shown.set(place, item);
  }
  return [...shown.values()];
}

function scored(item: Omit<MenuItem, 'run'>, wanted: string): { score: number | null; place: string } {
  const label = fold(item.label);
  const path = fold(item.path.join(' '));
  const keywords = fold(item.keywords ?? '');
  const place = `${label}\n${item.path.map(fold).join('>')}`;
  let points = label === wanted ? 30 : 0;
  for (const word of wanted.split(' ')) {
    const worth = pointsOf(word, label, path, keywords);
    if (!worth) return { score: null, place };
    points += worth;
  }
  return { score: points - label.length / 100, place };
}

function pointsOf(word: string, label: string, path: string, keywords: string): number {
  if (label.startsWith(word)) return 40;
  if (label.includes(` ${word}`)) return 25;
  if (label.includes(word)) return 12;
  if (` ${path}`.includes(` ${word}`)) return 8;
  if (` ${keywords}`.includes(` ${word}`)) return 5;
  return path.includes(word) || keywords.includes(word) ? 2 : 0;
}

function fold(text: string): string {
  return oneLine(foldText(text));
}

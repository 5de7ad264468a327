// Which files the scripts of a page get from around it: what lies there, and what belongs to the page.
import type { LocalStore } from '../workspace/local-store.ts';
import { liesAround } from './lies-around.ts';
import { shownIn } from './named-files.ts';
import { takingAlong } from './taking-along.ts';
import {
  distantWriters,
  isAlone,
  isWrittenByOthers,
  noteFiles,
  noteLoaded,
  type Place,
} from './written-by-others.ts';

export async function mayShow(store: LocalStore, page: string, file: string): Promise<boolean> {
  if (liesAround(page, file) && !(await isAlone(store, page))) return true;
  // Whose the page is tells what belongs to it. That may still be on its way to the page's new name.
  await store.followed(page);
  return (await ruleOf(store, page))(page, file);
}

/** Which files a list may tell a page of: one that has nothing of what lies around it hears of what it shows. */
export async function findsFor(store: LocalStore, page: string): Promise<(file: string) => boolean> {
  if (!(await isWrittenByOthers(store, page))) return () => true;
  if (!(await isAlone(store, page))) return (file) => liesAround(page, file);
  const [shown, mayGet] = [await shownIn(store, page), await ruleOf(store, page)];
  const may = await Promise.all(shown.map((file) => mayGet(page, file)));
  const found = new Set(shown.filter((_, at) => may[at]));
  return (file) => found.has(file);
}

/** The person has chosen these files for a page: from now on they belong to it. A page's own scripts can't say so. */
export async function choose(store: LocalStore, page: string, files: readonly string[]): Promise<void> {
  const isOwn = !(await isWrittenByOthers(store, page)) && (await distantWriters(store, page)).length === 0;
  if (!isOwn) await noteFiles(store, page, files);
  rules.delete(store);
}

/** As `noteLoaded`, for whoever answers what pages ask for. */
export async function load(page: Place, file: Place, isTheirs = false): Promise<void> {
  if (await noteLoaded(page, file, isTheirs)) rules.delete(page.store);
}

type Rule = ReturnType<typeof takingAlong>;

/** A page with hundreds of pictures is looked at once for all of them. */
const rules = new WeakMap<LocalStore, Map<string, Rule>>();
/** In milliseconds. */
const KEPT_MS = 1000;

async function ruleOf(store: LocalStore, page: string): Promise<Rule> {
  const found = await store.fileAt(page).catch(() => null);
  // Nobody knows who has written it.
  if (!found) return async () => false;
  const { mtimeMs, size } = found.facts;
  const known = rules.get(store) ?? new Map<string, Rule>();
  rules.set(store, known);
  const state = `${mtimeMs} ${size} ${page}`;
  const rule = known.get(state) ?? takingAlong(store);
  if (!known.has(state)) setTimeout(() => known.delete(state), KEPT_MS).unref();
  known.set(state, rule);
  return rule;
}

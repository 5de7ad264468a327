// Which files the scripts of a page get from around it. In the person's own pages, pictures from anywhere in the workspace go on
// showing. What somebody else has written may name any file of this computer, and guess the names of others.
import { pageReferences } from '#shared/crypto/share/page-references.ts';
import { isInside } from '#shared/files/drive-path.ts';
import { parentRel } from '#shared/files/local-key.ts';
import type { LocalStore } from '../workspace/local-store.ts';
import { takingAlong } from './taking-along.ts';
import { isWrittenByOthers } from './written-by-others.ts';

/** Pages of others get what lies around them, and what the stored page shows, unless they have named it themselves. */
export async function mayShow(store: LocalStore, page: string, file: string): Promise<boolean> {
  return liesAround(page, file) || (await ruleOf(store, page))(file);
}

/** Beside the page, or in a folder there. At a workspace's top, where everything is below, only in "media". */
export function liesAround(page: string, file: string): boolean {
  const folder = parentRel(page);
  return folder ? isInside(file, folder) : parentRel(file) === '' || isInside(file, 'media');
}

type Rule = (file: string) => boolean | Promise<boolean>;

/** A page with hundreds of pictures is read once for all of them. */
const rules = new WeakMap<LocalStore, Map<string, Promise<Rule>>>();
/** In milliseconds. */
const KEPT_MS = 1000;

async function ruleOf(store: LocalStore, page: string): Promise<Rule> {
  const found = await store.fileAt(page).catch(() => null);
  // Nobody knows who has written it.
  if (!found) return () => false;
  const { mtimeMs, size } = found.facts;
  const known = rules.get(store) ?? new Map<string, Promise<Rule>>();
  rules.set(store, known);
  const state = `${mtimeMs} ${size} ${page}`;
  const rule = known.get(state) ?? makeRule(store, page);
  if (!known.has(state)) setTimeout(() => known.delete(state), KEPT_MS).unref();
  known.set(state, rule);
  return rule;
}

async function makeRule(store: LocalStore, page: string): Promise<Rule> {
  if (!(await isWrittenByOthers(store, page))) return () => true;
  const references = pageReferences(await store.read(page), page, store.rules.slug);
  const shown = new Set(references.map(({ rel }) => rel));
  const mayTake = takingAlong(store);
  return (file) => shown.has(file) && mayTake(page, file);
}

// Pages and stylesheets name the pictures, films and pages beside them by their places. When an item gets another name or place, whatever led
// there leads there still: they are written with its new address, and nothing else of them changes.
import { type Dirent, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { setImmediate } from 'node:timers/promises';
import { type PageReference, rewriteOutside } from '#shared/crypto/share/page-references.ts';
import { afterMove, isHtmlName, isInside } from '#shared/files/drive-path.ts';
import { baseName, LocalPathError, parentRel } from '#shared/files/local-key.ts';
import { encodeMediaPath, mediaRawUrl } from '#shared/files/media-address.ts';
import { isInTrash } from '#shared/files/trash-wrapper.ts';
import { MEDIA_API_PATH, pageRelativeUrl, resolvePageRef } from '#shared/page/media-references.ts';
import { codeOf } from '../files/atomic-write.ts';
import { findInside } from '../files/inside-folder.ts';
import type { BegunMove } from './begun-moves.ts';
import type { Belonging } from './belongings.ts';
import type { LocalStore } from './local-store.ts';
import { notePastMove } from './past-moves.ts';
import { RevisionConflict } from './write-fence.ts';

interface Move {
  from: string;
  to: string;
  /** All that the workspace shows now. */
  isThere: Pick<ReadonlySet<string>, 'has'>;
}

/**
 * A copy shows what its original shows, and leads where that leads: what lies around that is reached another way from there, and what was
 * copied along is the copy's own. Never fails.
 */
export async function keepReferencesInCopy(store: LocalStore, from: string, to: string): Promise<void> {
  const isFile = findInside(store.root, to).facts?.isFile();
  // Most files are pictures. A page beside its original finds everything as that does.
  if (isFile && (!isHtmlName(to) || parentRel(from) === parentRel(to))) return;
  const { isThere, pages } = await lookAround(store.root);
  for (const { rel, path } of pages) {
    const move = { from, to, isThere };
    if (isInside(rel, to) && mayLeadThere(rel, path, move)) await followIn(store, rel, move);
  }
}

/** `written` hears of each page that leads to the new place from now on. */
export function followedReferences(store: LocalStore, written: (rel: string) => void = () => {}): Belonging {
  const { begunMoves } = store;
  let last: Promise<unknown> = Promise.resolve();

  async function follow(from: string, to: string, begun: BegunMove | undefined): Promise<void> {
    const left = new Set<string>();
    // The item may move on meanwhile: then the rest leads to where it is by now.
    for (let place = ''; place !== (begun?.to ?? to); ) {
      place = begun?.to ?? to;
      const { isThere, pages } = await lookAround(store.root);
      const move = { from, to: place, isThere };
      let turnEnds = performance.now() + TURN_MS;
      for (const { rel, path } of pages) {
        const outcome = mayLeadThere(rel, path, move) ? await followIn(store, rel, move, begun) : 'same';
        if (outcome === 'written') written(rel);
        // It shows the picture no more until the next start, and holds up no other.
        if (outcome === 'refused') left.add(rel);
        if (performance.now() < turnEnds) continue;
        await setImmediate();
        turnEnds = performance.now() + TURN_MS;
        if (begun && begun.to !== place) break;
      }
    }
    if (begun && left.size) await begunMoves.change(begun, { left: [...left] });
    // Without it, earlier versions show less.
    await notePastMove(store, from, to).catch(() => {});
  }

  return {
    name: 'references',
    turn: 'late',
    moved(from, to) {
      // What is deleted leaves its address to whatever comes back.
      if (isInTrash(from) || isInTrash(to)) return;
      // An item that moves twice is followed step by step.
      // By its turn, another one may have left the same place.
      const begun = begunMoves.between(from, to);
      const followed = last.then(() => follow(from, to, begun));
      last = followed.catch(() => {});
      return followed;
    },
    replaced() {},
    async late(begun) {
      // Deleted since: pages keep the address to which it comes back.
      if (isInTrash(begun.to)) return begun.left;
      const isThere = { has: (rel: string) => findInside(store.root, rel).facts !== null };
      const left: string[] = [];
      for (const rel of begun.left) {
        const outcome = await followIn(store, rel, { ...begun, isThere }, begun);
        if (outcome === 'written') written(rel);
        if (outcome === 'refused') left.push(rel);
      }
      return left;
    },
  };
}

/** Thousands of pages are looked at: each is too quick to be worth a trip to another thread, and others have their turn in between. */
const TURN_MS = 5;

interface StoredPage {
  rel: string;
  path: string;
}

async function lookAround(root: string): Promise<{ isThere: Set<string>; pages: StoredPage[] }> {
  const isThere = new Set<string>();
  const pages: StoredPage[] = [];
  const folders: StoredPage[] = [{ rel: '', path: root }];
  for (const folder of folders) {
    for (const entry of entriesOf(folder.path)) {
      const name = entry.name.normalize('NFC');
      const found = { rel: folder.rel ? `${folder.rel}/${name}` : name, path: join(folder.path, entry.name) };
      if (name.startsWith('.') || entry.isSymbolicLink()) continue;
      isThere.add(found.rel);
      if (entry.isDirectory()) folders.push(found);
      else if (isHtmlName(name) || isStylesheet(name)) pages.push(found);
    }
    if (folders.length % 50 === 0) await setImmediate();
  }
  return { isThere, pages };
}

function entriesOf(path: string): Dirent[] {
  try {
    return readdirSync(path, { withFileTypes: true });
  } catch {
    // It may not be looked into.
    return [];
  }
}

/** A quick look at the bytes: few pages name the item, and a folder's pages name little outside it. */
function mayLeadThere(rel: string, path: string, { from, to }: Move): boolean {
  if (rel === to) return true;
  const clues = isInside(rel, to) ? ['..', MEDIA_API_PATH] : [plainestPart(baseName(from))];
  try {
    const bytes = readFileSync(path);
    return clues.some((clue) => bytes.includes(clue));
  } catch {
    return false;
  }
}

/** It is written alike in every address. */
function plainestPart(name: string): string {
  const parts = name.match(/[\w-]+/g) ?? [''];
  return parts.reduce((longest, part) => (part.length > longest.length ? part : longest));
}

/**
 * The links of a page that has moved itself are counted from its old place only once: whoever goes on with a move that has `begun`
 * knows by the revisions which pages have been written.
 */
async function followIn(store: LocalStore, rel: string, move: Move, begun?: BegunMove): Promise<Outcome> {
  const change = (html: string) => withNewAddresses(store, html, rel, move);
  if (!begun || !isInside(rel, move.to)) return rewrite(store, rel, change);
  const before = begun.pages.get(rel);
  if (before !== undefined && before !== (await store.revision(rel).catch(() => null))) return 'same';
  // It has gone on from there since, and is written for its last place now.
  for (const later of store.begunMoves.after(begun)) if (isInside(rel, later.to)) later.pages.set(rel, '');
  return rewrite(store, rel, change, (revision) =>
    store.begunMoves.change(begun, { pages: new Map([...begun.pages, [rel, revision]]) }),
  );
}

/** Whether `change` has changed the page. One that can't be written stays as it is. */
export async function rewritePage(
  store: LocalStore,
  rel: string,
  change: (html: string) => string,
): Promise<boolean> {
  return (await rewrite(store, rel, change)) === 'written';
}

type Outcome = 'same' | 'written' | 'refused';

/** `first` hears the revision that is about to be replaced. */
async function rewrite(
  store: LocalStore,
  rel: string,
  change: (html: string) => string,
  first: (revision: string) => Promise<void> = async () => {},
): Promise<Outcome> {
  for (let tries = 0; tries < 3; tries++) {
    try {
      const { text, revision } = await store.readWithRevision(rel);
      const changed = change(text);
      if (changed === text) return 'same';
      await first(revision);
      await store.write(rel, changed, revision, { isUpkeep: true });
      return 'written';
    } catch (error) {
      // Somebody has saved it in between.
      if (error instanceof RevisionConflict) continue;
      return error instanceof LocalPathError || codeOf(error) === 'ENOENT' ? 'same' : 'refused';
    }
  }
  return 'refused';
}

function withNewAddresses(store: LocalStore, html: string, rel: string, { from, to, isThere }: Move): string {
  const before = afterMove(rel, to, from);
  const newAddress = ({ url, rel: target }: PageReference): string | null => {
    const now = afterMove(target, from, to);
    const isLeftAlone = now === target && (before === rel || (rel === to && comesAlong(target, from)));
    if (isLeftAlone || !isThere.has(now)) return null;
    const behind = /[?#].*$/s.exec(url)?.[0] ?? '';
    if (url.includes(MEDIA_API_PATH)) return now === target ? null : mediaRawUrl(store.keyOf(now)) + behind;
    // What lay elsewhere, and lies beside the page now, is reached without a way around.
    const isDetour = url.startsWith('../') && isInside(now, parentRel(rel));
    if (!isDetour && resolvePageRef(store.keyOf(rel), url) === store.keyOf(now)) return null;
    const address = pageRelativeUrl(store.keyOf(rel), store.keyOf(now));
    return address && encodeMediaPath(address) + behind;
  };
  return rewriteOutside(html, before, '\0', newAddress, store.rules.slug);
}

/** It names fonts and pictures, which count from its own folder. */
function isStylesheet(rel: string): boolean {
  return /\.css$/i.test(rel);
}

/** Whoever moves a page has what it shows from its own folder copied to its new one. */
function comesAlong(target: string, page: string): boolean {
  return (
    isHtmlName(page) &&
    !isHtmlName(target) &&
    `/${target}`.startsWith(`/${page.slice(0, page.lastIndexOf('/') + 1)}`)
  );
}

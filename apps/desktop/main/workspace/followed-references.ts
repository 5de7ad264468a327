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
import { type Move, placeAfter, placeBefore } from './moved-items.ts';
import { notePastMove } from './past-moves.ts';
import { RevisionConflict } from './write-fence.ts';

/** What the addresses in a page don't know yet, in this order. */
type Moves = readonly Move[];

/**
 * A copy shows what its original shows, and leads where that leads: what lies around that is reached another way from there, and what was
 * copied along is the copy's own. The copy may get another name meanwhile. Never fails.
 */
export async function keepReferencesInCopy(store: LocalStore, from: string, to: string): Promise<void> {
  const isFile = findInside(store.root, to).facts?.isFile();
  // Most files are pictures. A page beside its original finds everything as that does.
  if (isFile && (!isHtmlName(to) || parentRel(from) === parentRel(to))) return;
  const later = store.movesFromNow();
  let known = later();
  let pages = await pagesOf(store.root);
  for (let tries = 1; tries < 3 && known.length !== later().length; tries++) {
    known = later();
    pages = await pagesOf(store.root);
  }
  for (const listed of pages) {
    const copied = placeBefore(listed, known);
    if (copied === null || !isInside(copied, to)) continue;
    const moves = (): Moves => [[from, to], ...movesOf(copied, later())];
    for (let tries = 0; tries < 3; tries++) {
      const rel = placeAfter(copied, later());
      if (!mayLeadThere(store, rel, moves()) || (await followIn(store, rel, moves)) !== 'gone') break;
    }
  }
}

/** Those that an item has followed, with what it lies in. */
function movesOf(item: string, moves: Moves): Moves {
  let place = item;
  return moves.filter((move) => {
    const before = place;
    place = afterMove(place, ...move);
    return place !== before;
  });
}

/** `written` hears of each page that leads to the new place from now on. */
export function followedReferences(store: LocalStore, written: (rel: string) => void = () => {}): Belonging {
  const { begunMoves, movedItems } = store;
  let last: Promise<unknown> = Promise.resolve();
  /** Pages that already know of moves that others are still to follow: where they were then, by how many moves there were. */
  const ahead = new Map<number, Set<string>>();

  /** Items may go on moving meanwhile: a page is written for where all of them are by then. */
  async function follow(number: number | null, [from, to]: Move, begun: BegunMove | undefined): Promise<void> {
    const left = new Set<string>();
    const begins = number === null ? movedItems.count : Math.min(number, movedItems.firstOpen ?? number);
    const earlier: Moves = number === null ? [[from, begun?.to ?? to]] : [];
    const unknownTo = (rel: string): Moves => {
      // Of several, the last one counts.
      for (const [count, pages] of [...ahead].reverse()) {
        const then = count > begins ? placeBefore(rel, movedItems.from(count)) : null;
        if (then !== null && pages.has(then)) return movedItems.from(count);
      }
      return [...earlier, ...movedItems.from(begins)];
    };
    const followPage = async (listed: string, count: number): Promise<void> => {
      // It may go elsewhere right before it is written.
      for (let tries = 0; tries < 3; tries++) {
        const rel = placeAfter(listed, movedItems.from(count));
        const looked = movedItems.count;
        if (!mayLeadThere(store, rel, unknownTo(rel))) return;
        let known = 0;
        const moves = () => {
          known = movedItems.count;
          if (placeAfter(rel, movedItems.from(looked)) !== rel) throw new MovedOn();
          return unknownTo(rel);
        };
        const outcome = await followIn(store, rel, moves, begun);
        if (outcome === 'written') written(rel);
        // It shows the picture no more until the next start, and holds up no other.
        if (outcome === 'refused') left.add(rel);
        if (outcome === 'gone') continue;
        if (known > begins + 1) ahead.set(known, (ahead.get(known) ?? new Set()).add(rel));
        return;
      }
    };
    let count = movedItems.count;
    let pages = await pagesOf(store.root);
    for (let tries = 0; tries < 3 && count !== movedItems.count; tries++) {
      count = movedItems.count;
      pages = await pagesOf(store.root);
    }
    // Whoever has moved a page looks at that first.
    const [own = [], others = []] = [true, false].map((isOwn) =>
      pages.filter((rel) => isInside(rel, begun?.to ?? to) === isOwn),
    );
    let turnEnds = performance.now() + TURN_MS;
    for (const rel of [...own, ...others]) {
      await followPage(rel, count);
      if (performance.now() < turnEnds) continue;
      await setImmediate();
      turnEnds = performance.now() + TURN_MS;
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
      // By its turn, another one may have left the same place.
      const begun = begunMoves.between(from, to);
      const number = movedItems.take(from, to);
      if (begun?.leavesLinks) {
        if (number !== null) movedItems.followed(number);
        return notePastMove(store, from, to).catch(() => {});
      }
      const followed = last
        .then(() => follow(number, [from, to], begun))
        .finally(() => {
          if (number !== null) movedItems.followed(number);
          if (movedItems.firstOpen === null) ahead.clear();
        });
      last = followed.catch(() => {});
      return followed;
    },
    replaced() {},
    async late(begun) {
      // Deleted since: pages keep the address to which it comes back.
      if (isInTrash(begun.to)) return begun.left;
      const left: string[] = [];
      for (const rel of begun.left) {
        const outcome = await followIn(store, rel, () => [[begun.from, begun.to]], begun);
        if (outcome === 'written') written(rel);
        if (outcome === 'refused') left.push(rel);
      }
      return left;
    },
  };
}

/** Thousands of pages are looked at: each is too quick to be worth a trip to another thread, and others have their turn in between. */
const TURN_MS = 5;

async function pagesOf(root: string): Promise<string[]> {
  const pages: string[] = [];
  const folders = [{ rel: '', path: root }];
  for (const folder of folders) {
    for (const entry of entriesOf(folder.path)) {
      const name = entry.name.normalize('NFC');
      const found = { rel: folder.rel ? `${folder.rel}/${name}` : name, path: join(folder.path, entry.name) };
      if (name.startsWith('.') || entry.isSymbolicLink()) continue;
      if (entry.isDirectory()) folders.push(found);
      else if (isHtmlName(name) || isStylesheet(name)) pages.push(found.rel);
    }
    if (folders.length % 50 === 0) await setImmediate();
  }
  return pages;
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
function mayLeadThere(store: LocalStore, rel: string, moves: Moves): boolean {
  const before = placeBefore(rel, moves);
  if (before === null || !moves.length) return false;
  if (ownMove(rel, moves)) return true;
  const clues = before === rel ? [] : ['..', MEDIA_API_PATH];
  if (before === rel || moves.length > 1) clues.push(...moves.map(([from]) => plainestPart(baseName(from))));
  try {
    const bytes = bytesAt(store.root, rel);
    return clues.some((clue) => bytes.includes(clue));
  } catch {
    return false;
  }
}

function bytesAt(root: string, rel: string): Buffer {
  try {
    return readFileSync(join(root, rel));
  } catch {
    // Its name may be stored with other accents.
    return readFileSync(findInside(root, rel).path);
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
async function followIn(
  store: LocalStore,
  rel: string,
  moves: () => Moves,
  begun?: BegunMove,
): Promise<Outcome> {
  const change = (html: string) => withNewAddresses(store, html, rel, moves());
  if (!begun || !isInside(rel, begun.to)) return rewrite(store, rel, change);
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

/** The page has got another place since it was read. */
class MovedOn extends Error {}

type Outcome = 'same' | 'written' | 'refused' | 'gone';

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
      if (error instanceof MovedOn || codeOf(error) === 'ENOENT') return 'gone';
      return error instanceof LocalPathError ? 'same' : 'refused';
    }
  }
  return 'refused';
}

function withNewAddresses(store: LocalStore, html: string, rel: string, moves: Moves): string {
  const before = placeBefore(rel, moves);
  if (before === null) return html;
  const [from] = ownMove(rel, moves) ?? [];
  const newAddress = ({ url, rel: target }: PageReference): string | null => {
    const now = placeAfter(target, moves);
    const isLeftAlone = now === target && (before === rel || (from !== undefined && comesAlong(target, from)));
    if (isLeftAlone || !isShown(store, now)) return null;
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

/** The one by which a page has got another place without its folder. */
function ownMove(rel: string, moves: Moves): Move | undefined {
  return moves.find(([, to], at) => placeBefore(rel, moves.slice(at + 1)) === to);
}

function isShown({ root }: LocalStore, rel: string): boolean {
  if (rel.split('/').some((name) => name.startsWith('.'))) return false;
  try {
    return findInside(root, rel).facts !== null;
  } catch {
    return false;
  }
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

// A page that has got another name or place on this computer since the last sync gets it in the cloud, too: there it keeps
// its comments, versions and answers, and the links that lead to it.
import { isHtmlName } from './drive-path.ts';
import type { CloudFileMeta } from './folder-sync.ts';

interface SyncedFile {
  localHash: string;
  lastSyncedAt: string;
}

/** What is known of both sides before a mirror up, by the files' paths, and how to ask for more. */
export interface BeforeMirror<Entry extends SyncedFile> {
  /** Changed with the cloud, as `cloudFiles` is. */
  synced: Map<string, Entry>;
  cloudFiles: Map<string, CloudFileMeta>;
  here: ReadonlySet<string>;
  /** Under which name the last sync has seen the very file that has this one now, where the system can tell. */
  formerNames?: ReadonlyMap<string, string>;
  /** A file of this computer; null when it can't be read. */
  lookAt(key: string): Promise<{ digest: string | null; changedAt: number } | null>;
  /** Whether the cloud still holds this content. */
  isThere(file: CloudFileMeta, digest: string): Promise<boolean>;
  rename(file: CloudFileMeta, to: string): Promise<boolean>;
  save(): Promise<void>;
}

type Move = [from: string, to: string];

/** Answers which names no file has any more. */
export async function followRenamed<Entry extends SyncedFile>(facts: BeforeMirror<Entry>): Promise<string[]> {
  const { synced, cloudFiles, here, lookAt, isThere, rename, save } = facts;
  const there = new Set(cloudFiles.keys());
  // One with newer words stays where it is, and the person is asked.
  const isAsSynced = (key: string) => isThere(cloudFiles.get(key)!, synced.get(key)!.localHash);
  const gone: string[] = [];
  for (const moves of await renamedPages(facts, there)) {
    // Whoever makes room for another can't stay halfway.
    const isCircle = !here.has(moves[0]![1]);
    const isWhole = async () =>
      (await Promise.all(moves.slice(0, -1).map(([from]) => isAsSynced(from)))).every(Boolean);
    if (isCircle && !(await isWhole())) continue;
    for (const [from, to] of moves) {
      const [file, entry] = [cloudFiles.get(from), synced.get(from)];
      // Where letter case doesn't count, it is found by both names. Something else that has its old one, a link perhaps, needs the page there.
      const isRespelled = from.toLowerCase() === to.toLowerCase();
      if (!file || !entry || !(isRespelled || (await lookAt(from)))) continue;
      if (!(await isAsSynced(from)) || !(await rename(file, to))) continue;
      cloudFiles.delete(from);
      cloudFiles.set(to, { ...file, key: to });
      synced.delete(from);
      synced.set(to, entry);
      if (there.has(from) && !here.has(from)) gone.push(from);
      // By its words alone, a run after this one wouldn't know it again.
      if ((await lookAt(to))?.digest !== entry.localHash) await save();
    }
  }
  return gone;
}

/**
 * From where to where pages have moved, each after the one whose place it takes. Where some have only changed places, the first one makes
 * room. Those of which others are, or were, exact copies are left out where only their words tell them: nobody knows which one went where.
 */
async function renamedPages<Entry extends SyncedFile>(
  { synced, here, formerNames = new Map(), lookAt }: BeforeMirror<Entry>,
  there: ReadonlySet<string>,
): Promise<Move[][]> {
  const isKnown = (key: string) => isHtmlName(key) && there.has(key) && synced.has(key);
  /** By its name now, the one that each page had. */
  const moved = new Map(
    [...formerNames].filter(([to, from]) => from !== to && isHtmlName(to) && isKnown(from)),
  );

  const found = new Set(formerNames.values());
  const alike = Map.groupBy(synced.keys(), (key) => synced.get(key)!.localHash);
  const missed = new Map(
    [...alike].flatMap(([hash, [key = '', ...more]]) =>
      !more.length && isKnown(key) && !found.has(key) ? [[hash, key]] : [],
    ),
  );
  const isAnyGone = [...missed.values()].some((key) => !here.has(key));
  const asked = new Set(isAnyGone ? [...here].filter((key) => isHtmlName(key) && !there.has(key)) : []);
  for (const to of asked) {
    const page = formerNames.has(to) ? null : await lookAt(to);
    const from = missed.get(page?.digest ?? '');
    // A new page may begin as a deleted one did.
    if (!page || from === undefined || page.changedAt >= Date.parse(synced.get(from)!.lastSyncedAt) + 1)
      continue;
    moved.set(to, from);
    if (here.has(from)) asked.add(from);
  }

  for (let count = -1; count !== moved.size; ) {
    count = moved.size;
    const leaving = Map.groupBy(moved.keys(), (to) => moved.get(to)!);
    for (const [to, from] of moved) {
      // The original of a copy is still at its own place.
      const hasLeft = !here.has(from) || moved.has(from) || formerNames.get(to) === from;
      const isFree = !there.has(to) || leaving.has(to);
      if (!hasLeft || !isFree || leaving.get(from)!.length > 1) moved.delete(to);
    }
  }
  return inOrder(moved, there, (name) => here.has(name) || there.has(name));
}

function inOrder(
  moved: Map<string, string>,
  there: ReadonlySet<string>,
  isTaken: (name: string) => boolean,
): Move[][] {
  /** The page that is at this place now, then the one that has the place of that, down to a place that is empty. */
  const movesInto = (place: string): Move[] => {
    const from = moved.get(place);
    if (from === undefined) return [];
    moved.delete(place);
    return [[from, place], ...movesInto(from)];
  };
  const moves = [...moved.keys()].filter((to) => !there.has(to)).map(movesInto);
  for (const [to, from] of moved) {
    const aside = freeName(from, isTaken);
    moved.set(to, aside);
    moves.push([[from, aside], ...movesInto(from)]);
  }
  return moves;
}

function freeName(name: string, isTaken: (name: string) => boolean): string {
  for (let count = 2; ; count++) {
    const free = name.replace(/(?=\.[^.]+$)/, ` (${count})`);
    if (!isTaken(free)) return free;
  }
}

// A page that has got another name or place on one side since the last sync gets it on the other, too. In the cloud it keeps its comments,
// versions and answers, and the links that lead to it; on this computer, what was written in it since.
import { isHtmlName } from './drive-path.ts';

interface SyncedFile {
  localHash: string;
  lastSyncedAt: string;
}

/** What is known of both sides before a sync, by the files' paths, and how to ask for more. "Here" is where pages have got other names. */
export interface BeforeSync<Entry extends SyncedFile, Item> {
  /** Changed along with the other side, as `there` is. */
  synced: Map<string, Entry>;
  here: ReadonlySet<string>;
  there: Map<string, Item>;
  /** Under which name the last sync has seen the very file that has this one now, where the system can tell. */
  formerNames?: ReadonlyMap<string, string>;
  /** Which files are looked for; only pages, if it isn't said. */
  takes?(key: string): boolean;
  /** A file of this side; null when it can't be read. */
  lookAt(key: string): Promise<{ digest: string | null; changedAt: number } | null>;
  /** Asked about a file of the other side, right before it moves. */
  mayMove(key: string): Promise<boolean>;
  /** Answers the file as it is then; null when it has stayed. */
  rename(from: string, to: string): Promise<Item | null>;
  save(): Promise<void>;
}

type Move = [from: string, to: string];

/** Answers which names no file has any more. */
export async function followRenamed<Entry extends SyncedFile, Item>(
  facts: BeforeSync<Entry, Item>,
): Promise<string[]> {
  const { synced, here, there, lookAt, mayMove, rename, save } = facts;
  const before = new Set(there.keys());
  const gone: string[] = [];
  for (const moves of await renamedPages(facts)) {
    // Whoever makes room for another can't stay halfway.
    const isCircle = !here.has(moves[0]![1]);
    const isWhole = async () =>
      (await Promise.all(moves.slice(0, -1).map(([from]) => mayMove(from)))).every(Boolean);
    if (isCircle && !(await isWhole())) continue;
    for (const [from, to] of moves) {
      const entry = synced.get(from);
      // Where letter case doesn't count, it is found by both names. Something else that has its old one, a link perhaps, needs the page there.
      const isRespelled = from.toLowerCase() === to.toLowerCase();
      if (!entry || !there.has(from) || !(isRespelled || (await lookAt(from)))) continue;
      const moved = (await mayMove(from)) && (await rename(from, to));
      if (!moved) continue;
      there.delete(from);
      there.set(to, moved);
      synced.delete(from);
      synced.set(to, entry);
      if (before.has(from) && !here.has(from)) gone.push(from);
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
async function renamedPages<Entry extends SyncedFile, Item>({
  synced,
  here,
  there,
  formerNames = new Map(),
  takes = isHtmlName,
  lookAt,
}: BeforeSync<Entry, Item>): Promise<Move[][]> {
  const isKnown = (key: string) => takes(key) && there.has(key) && synced.has(key);
  /** By its name now, the one that each page had. */
  const moved = new Map([...formerNames].filter(([to, from]) => from !== to && takes(to) && isKnown(from)));

  const found = new Set(formerNames.values());
  const alike = Map.groupBy(synced.keys(), (key) => synced.get(key)!.localHash);
  const missed = new Map(
    [...alike].flatMap(([hash, [key = '', ...more]]) =>
      !more.length && isKnown(key) && !found.has(key) ? [[hash, key]] : [],
    ),
  );
  const isAnyGone = [...missed.values()].some((key) => !here.has(key));
  const asked = new Set(isAnyGone ? [...here].filter((key) => takes(key) && !there.has(key)) : []);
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
  const isTaken = (name: string) => here.has(name) || there.has(name);
  return inOrder(moved, (name) => there.has(name), isTaken);
}

function inOrder(
  moved: Map<string, string>,
  isThere: (name: string) => boolean,
  isTaken: (name: string) => boolean,
): Move[][] {
  /** The page that is at this place now, then the one that has the place of that, down to a place that is empty. */
  const movesInto = (place: string): Move[] => {
    const from = moved.get(place);
    if (from === undefined) return [];
    moved.delete(place);
    return [[from, place], ...movesInto(from)];
  };
  const moves = [...moved.keys()].filter((to) => !isThere(to)).map(movesInto);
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

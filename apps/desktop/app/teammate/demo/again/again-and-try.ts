// The person of the demo has their computer look once more, shares a folder for it, and tries what others would get.
import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import type { FolderRule, FolderSuggestion } from '#shared/teammate/records/folder-rule.ts';
import { connectionAllows, isShared } from '#shared/teammate/rules/rule-tests.ts';
import { cleanLookWords } from '#shared/teammate/sealed/look.ts';
import type { FolderForAsk, TeammateHost } from '../../hosts/teammate-host.ts';
import { HOME, MAC, ME } from '../world/cast.ts';
import { fileOffer } from '../world/make-asks.ts';
import { mockRefusal } from '../world/refusals.ts';
import type { World } from '../world/world.ts';
import { findFor } from './new-list.ts';

/** The clock of the demo's computer is a little late, as clocks are. */
export const AGENT_CLOCK_BEHIND_MS = 1000;
const LOOK_MS = 2200;
/** A computer that was off is on again by then. */
const BACK_ON_MS = 12_000;
/**
 * The states in which an ask can still get a new list; in any other, a look is refused or its
 * result dropped.
 */
const OPEN = ['SEARCHED', 'OFFERED'];

const BOARD = `${HOME}/Documents/Finance/Board`;
const BOARD_FILES = 312;

const SUGGESTED: readonly (FolderSuggestion & { total: number })[] = [
  { path: `${HOME}/Desktop`, name: 'Desktop', place: 'desktop', total: 43 },
  { path: `${HOME}/Documents/Work`, name: 'Work', place: 'documents', total: 128 },
  { path: `${HOME}/Pictures`, name: 'Pictures', place: 'pictures', total: 2210 },
];

type AgainAndTry = Required<
  Pick<
    TeammateHost,
    'lookAgain' | 'shareFolderForAsk' | 'suggestFolders' | 'shareSuggestedFolder' | 'trySearch'
  >
>;

export interface LookRecords {
  /** By target: the words of a look that waits for the person's computer. */
  waiting: Map<string, string>;
  /** By target: the words of the last look that has found something. */
  lookedForByTarget: Map<string, string>;
  /** The computer is on again. */
  comeOn(): void;
}

/** `onFolders` hears of each change, and keeps the folders. */
export function installAgainAndTry(
  world: World,
  onFolders: () => void = () => {},
): AgainAndTry & { looks: LookRecords } {
  const { st, settings } = world;
  // Once on, the computer stays on, so just the looks asked for before that have to wait.
  let isOn = settings.look !== 'off';
  const looks: LookRecords = {
    waiting: new Map(),
    lookedForByTarget: new Map(),
    comeOn() {
      isOn = true;
      // Names looks instead of this, because the method is also handed to world.after as a bare
      // function.
      for (const [targetId, words] of looks.waiting) fileNewList(targetId, words);
      looks.waiting.clear();
    },
  };
  const received = (targetId: string) => st.received.find(({ target }) => target.id === targetId);
  const tell = ({ id: askId, target }: ReceivedAsk): void =>
    world.emit({ type: 'update', askId, targetId: target.id, status: target.status });

  function fileNewList(targetId: string, words: string): void {
    world.after(LOOK_MS, () => {
      const ask = received(targetId);
      // The ask is looked up again after the delay, since it may have been answered or removed in
      // the meantime.
      if (!ask || !OPEN.includes(ask.target.status)) return;
      // The list must be later than the look that it answers, even if the demo's clock hasn't
      // moved: a look at 5,000 gives at least 5,001. Without an earlier look the parse yields NaN,
      // which falls back to 0 and leaves the clock's time.
      const at = Math.max(world.now(), Date.parse(ask.target.lookAgain?.at ?? '') + 1 || 0);
      const candidates = findFor(ask, words, at).map((fields) => world.candidate(fields, at));
      fileOffer(world, ask, { agent: MAC, candidates }, at, at - AGENT_CLOCK_BEHIND_MS);
      if (words) looks.lookedForByTarget.set(targetId, words);
      else looks.lookedForByTarget.delete(targetId);
      ask.target.status = 'OFFERED';
      tell(ask);
    });
  }

  // Both refusals come before anything is changed. The ask passed in serves for its id alone; its
  // status is read from the demo's own records, as the caller's copy may be out of date.
  async function lookAgain({ target: { id } }: ReceivedAsk, typed?: string | null): Promise<{ at: string }> {
    const ask = received(id);
    if (!ask) throw mockRefusal('no such request');
    if (!OPEN.includes(ask.target.status)) throw mockRefusal('already answered', { status: 409 });
    const at = new Date(world.now()).toISOString();
    ask.target.lookAgain = { at };
    const words = cleanLookWords(typed);
    tell(ask);
    // The look is noted and told of, but no list is filed for it.
    if (settings.look === 'held') return { at };
    if (isOn) fileNewList(id, words);
    else {
      // Just the first look to wait sets the timer, and later ones join it, so the size has to be
      // tested before the entry is added. A second look for the same target replaces the words of
      // the first. The new list comes 12,000 + 2,200 ms after the look that set the timer.
      if (looks.waiting.size === 0) world.after(BACK_ON_MS, looks.comeOn);
      looks.waiting.set(id, words);
    }
    return { at };
  }

  /** Reads so many files at each step, as long as the folder is there and has more. */
  function read(path: string, count: number, [first, next]: [number, number], onRead?: () => void): void {
    world.after(first, () => {
      const folder = st.folders.find((one) => one.path === path);
      if (!folder) return;
      folder.indexed = Math.min(folder.total, folder.indexed + count);
      folder.indexing = folder.indexed < folder.total;
      if (!folder.indexing) folder.lastIndexedAt = new Date(world.now()).toISOString();
      tellFolders();
      if (folder.indexing) read(path, count, [next, next], onRead);
      else onRead?.();
    });
  }
  function tellFolders(): void {
    onFolders();
    // Sends a copy, since later steps change the same folder objects in place and would alter what
    // a listener has kept.
    world.emit({ type: 'folders', folders: structuredClone(st.folders) });
  }

  return {
    looks,
    lookAgain,
    async shareFolderForAsk(ask): Promise<FolderForAsk> {
      await world.wait(250);
      const firm = ask.via === 'connection' ? ask.connection?.id : undefined;
      // An ask through a connection opens the folder to that connection and to no workspace; any
      // other opens it to the ask's own workspace.
      const teams = firm ? { workspaceIds: [], connectionIds: [firm] } : { workspaceIds: [ask.workspaceId] };
      const folder: FolderRule = { ...newFolder(BOARD, 'Board', BOARD_FILES), ...teams };
      const known = st.folders.find(({ path }) => path === BOARD);
      // The folder is shared already, but not with this connection. Its rule is left as it is and
      // no new look is started; firmMissing lets the caller know why.
      if (known && firm && isShared(known) && !connectionAllows(known, firm)) {
        return { folder: structuredClone(known), already: true, firmMissing: true, at: null };
      }
      if (!known) st.folders = [...st.folders, folder];
      // The ask may have been answered meanwhile.
      read(BOARD, 26, [300, 200], () => void lookAgain(ask).catch(() => {}));
      return { folder: structuredClone(folder), already: Boolean(known), at: null };
    },
    async suggestFolders() {
      const free = SUGGESTED.filter(({ path }) => st.folders.every((folder) => folder.path !== path));
      // Leaves out total, which only the demo's reading needs and which isn't part of a
      // suggestion.
      return free.map(({ total: _, ...suggestion }) => suggestion);
    },
    async shareSuggestedFolder(path, { workspaceIds } = {}) {
      const found = SUGGESTED.find((one) => one.path === path);
      if (!found) throw mockRefusal('not suggested', { code: 'NOT_SUGGESTED' });
      const folder = {
        ...newFolder(path, found.name, found.total),
        ...(workspaceIds && { workspaceIds: [...workspaceIds] }),
      };
      // Takes the place of a folder with the same path, so that a path isn't listed twice.
      st.folders = [...st.folders.filter((one) => one.path !== path), folder];
      // An eighth at a time, rounded up: 43 files make steps of 6, and the eighth step stops at 43
      // instead of 48.
      read(path, Math.ceil(found.total / 8), [350, 350]);
      return structuredClone(folder);
    },
    async trySearch(text, options) {
      // Loading starts before the wait, so the two overlap and the answer takes 120 ms or as long
      // as the modules need, whichever is longer.
      const loaded = Promise.all([
        import('../library/sample-library.ts'),
        import('./corpus.ts'),
        import('./try-search.ts'),
      ]);
      await world.wait(120);
      const [{ sampleLibrary }, { corpusOf }, { tryIn }] = await loaded;
      const corpus = corpusOf(sampleLibrary(world.t0).filter(({ owner }) => owner === ME));
      const { modelReady } = settings;
      return tryIn({ corpus, folders: st.folders, home: HOME, modelReady }, text, options);
    },
  };
}

/**
 * Starts as being read with nothing read yet. It stays so until read() is called for its path,
 * which finds the folder only if it is in st.folders by the first step.
 */
function newFolder(path: string, name: string, total: number): FolderRule {
  const unread = { indexed: 0, total, indexing: true, lastIndexedAt: null, error: null };
  return { path, name, audience: 'team', mode: 'ask', ...unread };
}

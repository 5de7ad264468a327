// What a person finds on their own computer: in the folders that only they search, and in the shared ones. Nobody else's ask
// is ever answered from here.
import type { FindRow } from '#shared/asks/records/find-row.ts';
import { isShared } from '#shared/teammate/rules/rule-tests.ts';
import type { AgentCore, FoundFile, Part } from '../agent-core.ts';
import { AgentError } from '../agent-error.ts';
import { openPicks } from '../learning/picks.ts';
import { openDrives } from './drives.ts';
import { openFinds } from './finds.ts';
import { lookUpNames } from './look-up-names.ts';
import { openOwnFolders } from './own-folders.ts';
import { openSentFiles } from './sent-files.ts';

export async function makeOwnFiles(core: AgentCore): Promise<Part<'ownFiles'>> {
  const folders = await openOwnFolders(core);
  const drives = await openDrives(core, folders);
  const [picks, finds, sent] = await Promise.all([openPicks(core), openFinds(core), openSentFiles(core)]);
  const names = lookUpNames();
  // "My payslip" is that of whoever searches.
  const { displayName } = core.person;
  const people = { asker: displayName, asked: displayName };
  const understood = (text: string) => core.search.understand(text, new Date().toISOString());

  /** An index that isn't there yet has no files. */
  async function namesIn(query: string | null, most: number): Promise<FindRow[]> {
    const { index, roots } = core.search.own;
    const places = Object.fromEntries(roots().map((path) => [path, drives.placeOf(path) ?? {}]));
    return names.ask({ index, roots: places, query, most }).catch(() => []);
  }

  return {
    folders,
    drives,
    picks,
    finds,
    sent,
    byName: namesIn,
    newest: (most) => namesIn(null, most),
    async byWords(text, most, byName = []) {
      const ask = await understood(text);
      const { own } = core.search;
      const refs = byName.map(({ ref }) => ref);
      const [rows, named] = await Promise.all([
        own.find(ask, { limit: most, people, isTyped: true }),
        own.about(refs, ask.words),
      ]);
      const placed = (row: FoundFile): FoundFile => ({ ...row, ...drives.placeOf(row.path) });
      const { breadth, wantsAll = false } = ask;
      return { rows: rows.map(placed), named: named.map(placed), breadth, wantsAll };
    },
    findValues: async (text) => core.search.own.findValues(await understood(text), { people }),
    isReading: () =>
      [...folders.list(), ...core.folders.list().filter(isShared)].some(({ indexing }) => indexing),
    async read(ref) {
      const file = await core.search.own.read(ref);
      if (file) return file;
      const path = await core.search.own.pathOf(ref);
      if (path && drives.placeOf(path)?.away) throw new AgentError('DRIVE_OFFLINE', 409);
      return null;
    },
    async start() {
      // With many files, the first letter would wait for their names.
      await namesIn(null, 1);
    },
    end: () => names.end(),
  };
}

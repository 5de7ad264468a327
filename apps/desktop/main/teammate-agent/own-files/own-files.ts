// What a person finds on their own computer: in the folders that only they search, and in the shared ones. Nobody else's ask
// is ever answered from here.
import { join } from 'node:path';
import type { FindRow } from '#shared/asks/records/find-row.ts';
import type { FolderRule } from '#shared/teammate/records/folder-rule.ts';
import type { OwnFolder } from '#shared/teammate/records/own-folders.ts';
import { contains } from '#shared/teammate/rules/rule-path.ts';
import { isShared } from '#shared/teammate/rules/rule-tests.ts';
import type { AgentCore, AgentFolders, AgentSearch, Part } from '../agent-core.ts';
import { makeSearch } from '../search/file-search.ts';
import { lookUpNames } from './look-up-names.ts';
import { type OwnFolders, openOwnFolders } from './own-folders.ts';

export async function makeOwnFiles(core: AgentCore): Promise<Part<'ownFiles'>> {
  const folders = await openOwnFolders(core);
  const ownRules = () => rulesOf(folders.list(), core.folders.list());
  const own = await makeSearch(coreOf(core, folders, ownRules));
  const names = lookUpNames();
  const indexOf = async (folder: string) => join(await core.folder(folder), 'files.db');
  const [ownIndex, sharedIndex] = await Promise.all([indexOf('own-index'), indexOf('index')]);

  /** Those of both indexes. One that isn't there yet has no files. */
  async function namesIn(query: string | null, most: number): Promise<FindRow[]> {
    const places = [
      { index: ownIndex, rules: ownRules().filter(isShared) },
      { index: sharedIndex, rules: core.folders.list() },
    ];
    const found = await Promise.all(
      places
        .filter(({ rules }) => rules.length > 0)
        .map(({ index, rules }) => {
          const roots = rules.map(({ path }) => path);
          return names.ask({ index, roots, query, most }).catch(() => []);
        }),
    );
    return found.flat();
  }

  async function search(asker: AgentSearch, rules: readonly FolderRule[], text: string, limit: number) {
    if (rules.length === 0) return [];
    const ask = await asker.understand(text, new Date().toISOString());
    // "My payslip" is that of whoever searches.
    const { displayName } = core.person;
    const people = { asker: displayName, asked: displayName };
    return asker.find(ask, { folders: rules, limit, people, isTyped: true });
  }

  return {
    folders,
    async byName(query, most) {
      const rows = await namesIn(query, most);
      return rows.sort((a, b) => (b.score ?? 0) - (a.score ?? 0)).slice(0, most);
    },
    async newest(most) {
      const rows = await namesIn(null, most);
      return rows.sort((a, b) => b.modifiedAt!.localeCompare(a.modifiedAt!)).slice(0, most);
    },
    async byWords(text, most) {
      const [mine, shared] = await Promise.all([
        search(own, ownRules().filter(isShared), text, most),
        search(core.search, core.folders.list(), text, most),
      ]);
      return [...mine, ...shared].sort((a, b) => (b.score ?? 0) - (a.score ?? 0)).slice(0, most);
    },
    isReading: () => [...ownRules(), ...core.folders.list()].some((one) => isShared(one) && one.indexing),
    read: async (ref) => (await own.read(ref)) ?? core.search.read(ref),
    async start() {
      await own.start?.();
      // With many files, the first letter would wait for their names.
      await namesIn(null, 1);
    },
    async end() {
      await Promise.all([names.end(), own.end?.()]);
    },
  };
}

/** The same search, over the person's own folders in place of the shared ones. */
function coreOf(core: AgentCore, own: OwnFolders, list: AgentFolders['list']): AgentCore {
  const folders: Pick<AgentFolders, 'list' | 'onChange' | 'noteReading'> = {
    list,
    onChange(hear) {
      const offs = [own, core.folders].map((one) => one.onChange(() => hear(list())));
      return () => {
        for (const off of offs) off();
      };
    },
    noteReading: own.noteReading,
  };
  return Object.create(core, {
    folders: { value: folders },
    folder: { value: (name: string) => core.folder(`own-${name}`) },
    answering: { value: { again() {} } },
  });
}

/** What is shared has an index already: it is kept out of this one, or its files would be found twice. */
function rulesOf(own: readonly OwnFolder[], all: readonly FolderRule[]): FolderRule[] {
  const shared = all.filter(isShared);
  const alone = own.filter(({ path }) => !shared.some((folder) => contains(folder.path, path)));
  const inside = shared.filter(({ path }) => alone.some((folder) => contains(folder.path, path)));
  return [...alone.map((folder) => ruleOf(folder, 'ask')), ...inside.map((folder) => ruleOf(folder, 'never'))];
}

/** Nobody but the person asks here. */
function ruleOf(folder: OwnFolder | FolderRule, mode: FolderRule['mode']): FolderRule {
  const { path, name, indexed, total, indexing, lastIndexedAt, error } = folder;
  const facts = { path, name, indexed, total, indexing, lastIndexedAt, error };
  return { ...facts, mode, audience: { people: [] }, workspaceIds: [] };
}

// The person's shared folders in the demo: adding one, changing who may ask, and reading its files. They outlast a reload of the
// page, and nothing more.
import type { FolderPatch, FolderRule } from '#shared/teammate/records/folder-rule.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { HOME, WS } from '../world/cast.ts';
import { mockRefusal } from '../world/refusals.ts';
import { isDemoPage } from '../world/settings.ts';
import type { World } from '../world/world.ts';
import { FOLDERS_KEY } from './folders-key.ts';

/** How the next picker of folders is answered. */
export type NextPick = null | 'cancel' | { code: string } | { path: string; name: string; denied?: boolean };

declare global {
  interface Window {
    /**
     * Left unset or null, it makes takePick give null, and addFolder then falls back to CONTRACTS.
     */
    __tmNextPick?: NextPick;
  }
}

const CONTRACTS = { path: `${HOME}/Documents/Contracts`, name: 'Contracts' };
/**
 * A new folder reads 24 files a step, so it takes four steps: the first 400 ms after it is added,
 * the last 1900 ms after.
 */
const NEW_TOTAL = 96;

/** As they were before a reload, or the first ones. */
function firstFolders(world: World): FolderRule[] {
  try {
    // With nothing kept, the text 'null' parses to null, which is no array, so the first folders
    // are built below. The entries of a kept array are not checked.
    const kept: unknown = JSON.parse(sessionStorage.getItem(FOLDERS_KEY) ?? 'null');
    if (Array.isArray(kept)) return kept as FolderRule[];
  } catch {
    // Nothing is kept here.
  }
  // Leaving out `indexed` gives a folder that is read to its end; a lower count, such as Travel's
  // 160 of 640, gives one still being read, without a `lastIndexedAt`.
  const folder = (name: string, total: number, indexed = total): FolderRule => ({
    path: `${HOME}/Documents/${name}`,
    name,
    audience: 'team',
    mode: 'ask',
    workspaceIds: [WS],
    indexed,
    total,
    indexing: indexed < total,
    lastIndexedAt: indexed < total ? null : new Date(world.t0 - 3600_000).toISOString(),
    error: null,
  });
  const { fresh, first } = world.settings;
  return fresh || first ? [] : [folder('Work', 14), folder('Travel', 640, 160)];
}

export function persistFolders(world: World): void {
  try {
    sessionStorage.setItem(FOLDERS_KEY, JSON.stringify(world.st.folders));
  } catch {
    // A reload begins with the first ones.
  }
}

export function tellFolders(world: World): void {
  // A copy goes out, so a listener that changes it leaves the world's own list as it was.
  world.emit({ type: 'folders', folders: structuredClone(world.st.folders) });
}

/** Reads on while somebody looks: `files` at each step. The folder is looked up anew, for it may be gone. */
function readOn(
  world: World,
  path: string,
  { files, everyMs, firstMs = everyMs }: { files: number; everyMs: number; firstMs?: number },
): void {
  world.after(firstMs, () => {
    const folder = world.st.folders.find((one) => one.path === path);
    if (!folder?.indexing) return;
    folder.indexed = Math.min(folder.total, folder.indexed + files);
    if (folder.indexed === folder.total) {
      folder.indexing = false;
      folder.lastIndexedAt = new Date(world.now()).toISOString();
    }
    persistFolders(world);
    tellFolders(world);
    // Only an unfinished folder sets up another step. `firstMs` is left out here, so later steps
    // wait `everyMs`.
    if (folder.indexing) readOn(world, path, { files, everyMs });
  });
}

export function folders(
  world: World,
): Required<
  Pick<TeammateHost, 'addFolder' | 'updateFolder' | 'removeFolder' | 'folders' | 'requestFolderPermission'>
> {
  const { st } = world;
  st.folders = firstFolders(world);
  const [, second] = st.folders;
  // Among the first folders this is Travel: it goes 160, 280, 400, 520, 640 and is done after 3.6
  // seconds.
  if (second?.indexing) readOn(world, second.path, { files: 120, everyMs: 900 });

  return {
    folders: async () => structuredClone(st.folders),

    async addFolder({ workspaceIds } = {}) {
      await world.wait(300);
      // Taken after the wait, so a pick set during those 300 ms still counts.
      const pick = takePick();
      if (pick === 'cancel') return null;
      if (pick && 'code' in pick) throw mockRefusal(pick.code, { code: pick.code });
      const { path, name, denied = false } = { denied: false, ...(pick ?? CONTRACTS) };
      const known = st.folders.find((one) => one.path === path);
      // The path is what identifies a folder: picking it again changes the entry in place and
      // never makes a second one.
      if (known) {
        const addResult = widen(known, workspaceIds ?? []);
        persistFolders(world);
        tellFolders(world);
        return { ...structuredClone(known), addResult };
      }
      const folder: FolderRule = {
        path,
        name,
        audience: 'team',
        mode: 'ask',
        indexed: 0,
        total: denied ? 0 : NEW_TOTAL,
        indexing: !denied,
        lastIndexedAt: null,
        error: denied ? 'EPERM' : null,
        ...(workspaceIds && { workspaceIds: [...workspaceIds] }),
      };
      st.folders = [...st.folders, folder];
      persistFolders(world);
      // A denied folder has no reading steps that would announce it, so it is told at once. Any
      // other is first told with its first step.
      if (denied) tellFolders(world);
      else readOn(world, path, { files: 24, everyMs: 500, firstMs: 400 });
      return { ...structuredClone(folder), addResult: 'added' };
    },

    async updateFolder(path, patch) {
      const folder = st.folders.find((one) => one.path === path);
      if (!folder) throw mockRefusal('no such folder');
      // A refused patch throws before anything is written, so neither the list nor the storage
      // changes.
      change(folder, patch);
      persistFolders(world);
      await world.wait(120);
      return structuredClone(folder);
    },

    /** The system has asked the person, and they have said yes. */
    async requestFolderPermission(path) {
      await world.wait(300);
      const folder = st.folders.find((one) => one.path === path);
      if (!folder) throw mockRefusal('no such folder');
      // Only a folder with an error starts to be read here; for one without, the answer is
      // 'granted' and nothing changes.
      if (folder.error) {
        Object.assign(folder, { error: null, total: NEW_TOTAL, indexing: true });
        readOn(world, path, { files: 24, everyMs: 500 });
        tellFolders(world);
      }
      return 'granted';
    },

    async removeFolder(path) {
      st.folders = st.folders.filter((one) => one.path !== path);
      persistFolders(world);
      tellFolders(world);
    },
  };
}

function takePick(): NextPick {
  if (!isDemoPage()) return null;
  const pick = window.__tmNextPick ?? null;
  // A pick answers one picker; the next one finds null.
  window.__tmNextPick = null;
  return pick;
}

/** It is shared already: somebody wants more teams to be able to ask for it. */
function widen(folder: FolderRule, teams: readonly string[]): NonNullable<FolderRule['addResult']> {
  // A folder that nobody could ask for takes just the new teams. Its earlier teams are replaced,
  // not joined, and its `autoTeams` go too.
  if (folder.mode === 'never' && teams.length > 0) {
    Object.assign(folder, { mode: 'ask', workspaceIds: [...teams] });
    delete folder.autoTeams;
    return 'widened';
  }
  // Without a `workspaceIds` list nothing counts as missing, so the answer is 'already'. That is
  // also why the list must exist where it is extended below.
  const missing = teams.filter((team) => folder.workspaceIds && !folder.workspaceIds.includes(team));
  if (missing.length === 0) return 'already';
  folder.workspaceIds = [...folder.workspaceIds!, ...missing];
  return 'widened';
}

function change(folder: FolderRule, patch: FolderPatch): void {
  const teams = patch.workspaceIds ?? folder.workspaceIds;
  const auto = patch.autoTeams;
  // Checked against the teams as they will be after the patch, and before the first write, so a
  // refusal leaves the folder whole.
  if (auto?.length && !auto.every((team) => teams?.includes(team))) {
    throw mockRefusal('BAD_GRANTS', { code: 'BAD_GRANTS' });
  }
  if (patch.audience) folder.audience = structuredClone(patch.audience);
  // 'auto' is never stored as a mode: it becomes 'ask', and `autoTeams` says who needs no asking.
  if (patch.mode) folder.mode = patch.mode === 'auto' ? 'ask' : patch.mode;
  if (patch.workspaceIds) folder.workspaceIds = [...patch.workspaceIds];
  if (patch.connectionIds) folder.connectionIds = [...patch.connectionIds];
  if (auto) folder.autoTeams = [...auto];
  else if (patch.mode) delete folder.autoTeams;
  // Taking a team out of `workspaceIds` takes it out of `autoTeams` as well; an empty list is then
  // deleted rather than kept.
  folder.autoTeams = folder.autoTeams?.filter((team) => folder.workspaceIds?.includes(team));
  if (!folder.autoTeams?.length) delete folder.autoTeams;
}

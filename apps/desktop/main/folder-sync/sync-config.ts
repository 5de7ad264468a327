// The list of cloud folders that are tied to folders of this computer.
import { join } from 'node:path';
import { type KeptRecord, readRecord, readRecordToChange, writeRecord } from './kept-record.ts';

/** In the program's user-data folder. */
export const CONFIG_FILE = 'folder-sync.json';

export interface SyncConfig {
  syncedFolders: SyncedFolder[];
}

export interface SyncedFolder {
  /** The cloud folder's drive path. It has one entry. */
  cloudPath: string;
  /** Absolute. */
  localPath: string;
  lastSyncedAt: string;
  enabled: boolean;
  /** Who owned the tie when it was made. Entries from before this was kept don't have the fields. */
  accountId?: string | null;
  workspaceId?: string | null;
}

export interface SyncOwner {
  accountId: string;
  workspaceId: string | null;
}

/** Empty when there is no list that can be read. */
export async function readConfig(userData: string): Promise<SyncConfig> {
  return configOf(await readRecord(join(userData, CONFIG_FILE)).catch(() => null));
}

/** The list as it is to be changed and written back. Fails when there is one that can't be read. */
export async function readConfigToChange(userData: string): Promise<SyncConfig> {
  return configOf(await readRecordToChange(join(userData, CONFIG_FILE)));
}

export function writeConfig(userData: string, config: SyncConfig): Promise<void> {
  return writeRecord(join(userData, CONFIG_FILE), config);
}

/** The entries with this tie in them. A tie that stays on its local folder keeps its owner. */
export function upsertRoot(
  entries: SyncedFolder[],
  cloudPath: string,
  localPath: string,
  time: string,
  owner: SyncOwner | null,
): SyncedFolder[] {
  const renewed = { cloudPath, localPath, lastSyncedAt: time, enabled: true };
  const owned = { accountId: owner?.accountId ?? null, workspaceId: owner?.workspaceId ?? null };
  const before = entries.find((entry) => entry.cloudPath === cloudPath);
  if (!before) return [...entries, { ...renewed, ...owned }];
  const isSameOwners = before.localPath === localPath && 'accountId' in before;
  const entry = { ...before, ...renewed, ...(isSameOwners ? {} : owned) };
  return entries.map((one) => (one === before ? entry : one));
}

/** Entries of older programs may lack fields; what names no two folders is no tie. */
export function migrateRoots(entries: unknown[]): SyncedFolder[] {
  return (entries as (Partial<SyncedFolder> | null)[]).flatMap((entry) =>
    typeof entry?.cloudPath === 'string' && typeof entry.localPath === 'string'
      ? [{ lastSyncedAt: '', enabled: true, ...entry } as SyncedFolder]
      : [],
  );
}

function configOf(record: KeptRecord | null): SyncConfig {
  const entries = record?.syncedFolders;
  return { ...record, syncedFolders: migrateRoots(Array.isArray(entries) ? entries : []) };
}

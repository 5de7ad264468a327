// The folders and files that the person reaches, in their own workspaces and through shares of others. The whole list
// spans every workspace: it is asked for once and used again for a while.
import { leafOf, segmentsOf, tidyPath } from '#shared/files/drive-path.ts';
import type { ItemPermissions } from '#shared/files/tree-node.ts';
import { apiBase } from '../../core/service/api-address.ts';
import { getAuthToken } from '../../core/session/auth-token.ts';
import type { Person } from './folder-entry.ts';
import { type InternedList, rehydrateInterned } from './interned-list.ts';

export interface AccessibleFolder {
  id: string;
  name: string;
  slug: string;
  defaultLocalPath?: string;
  /** Its drive path. */
  path: string;
  workspace?: FolderWorkspace;
  visibility: string;
  accessScope?: 'PRIVATE' | 'OPEN';
  permissions: Partial<ItemPermissions>;
  effectiveRole: string | null;
  /** The person belongs to the folder's workspace. */
  viewerIsWorkspaceMember: boolean;
  isOwner: boolean;
  /** Shared with the person directly. */
  isDirectShare: boolean;
  hasOtherMembers: boolean;
  /** "folder_member" or "workspace_member". */
  accessSource: string | null;
  sharedBy: { name?: string | null; avatarUrl?: string | null } | null;
  sharedAt: unknown;
  owner: Person | null;
  /** The person included. */
  memberCount?: number;
  resourceKind: 'file' | 'folder';
  createdBy?: unknown;
  createdAt?: unknown;
  updatedAt?: unknown;
  github?: unknown;
}

export interface FolderWorkspace {
  id?: string;
  slug?: string;
  publicId?: string;
  name?: string;
}

/** The list as the shell's screens follow it. */
export interface AccessibleShares {
  flat: readonly AccessibleFolder[];
  /** `force` reads the list again, however new it is. Never fails. */
  refresh(options?: { force?: boolean }): Promise<void>;
}

export interface FolderSearch {
  q?: string;
  /** Only folders that the person may write to. */
  writable?: boolean;
  limit?: number;
  signal?: AbortSignal;
}

export interface FolderLookup {
  /** The folders above this drive path, the nearest first. It wins over `paths`. */
  ancestorsOf?: string;
  paths?: readonly string[];
  ids?: readonly string[];
  signal?: AbortSignal;
}

export const ACCESSIBLE_CACHE_KEY = 'lx_accessible_folders';
export const ACCESSIBLE_CACHE_TTL_MS = 24 * 60 * 60 * 1000;
export const RESOLVE_TTL_MS = 30_000;

/** A slow answer is used for longer. */
export function accessibleDedupeWindowMs(tookMs: number): number {
  return Math.min(60_000, Math.max(5000, tookMs * 10));
}

type FolderRecord = Partial<AccessibleFolder> & { workspaceId?: string };

export function normalize(
  folder: FolderRecord,
  workspaces: ReadonlyMap<string, FolderWorkspace>,
): AccessibleFolder {
  const workspace = folder.workspace ?? workspaces.get(folder.workspaceId ?? '');
  const { defaultLocalPath, slug = '' } = folder;
  const place = defaultLocalPath || (workspace?.slug && slug ? `${workspace.slug}/${slug}` : slug);
  const path = tidyPath(place).replace(/^~\//, '');
  return {
    id: folder.id ?? '',
    name: folder.name ?? '',
    slug,
    defaultLocalPath,
    path,
    workspace,
    visibility: folder.visibility ?? 'PRIVATE',
    accessScope: folder.accessScope,
    permissions: folder.permissions ?? {},
    effectiveRole: folder.effectiveRole ?? null,
    viewerIsWorkspaceMember: folder.viewerIsWorkspaceMember ?? false,
    isOwner: folder.isOwner ?? false,
    isDirectShare: folder.isDirectShare ?? false,
    hasOtherMembers: folder.hasOtherMembers ?? false,
    accessSource: folder.accessSource ?? null,
    sharedBy: folder.sharedBy ?? null,
    sharedAt: folder.sharedAt ?? null,
    owner: folder.owner ?? null,
    memberCount: folder.memberCount,
    resourceKind:
      folder.resourceKind === 'file' || folder.resourceKind === 'folder'
        ? folder.resourceKind
        : resourceKindFromPath(defaultLocalPath || path),
    createdBy: folder.createdBy,
    createdAt: folder.createdAt,
    updatedAt: folder.updatedAt,
  };
}

// The whole list

let lastRead: readonly AccessibleFolder[] | null = null;
let reading: Promise<void> | null = null;
let finished: { at: number; tookMs: number } | null = null;
/** Grows when the person signs out: an answer that was asked for before is nobody's any more. */
let era = 0;
const hearers = new Set<() => void>();

/** The folders that the person reaches as a member of the folder itself. */
export function fetchAccessibleList(token: string | null): Promise<AccessibleFolder[]> {
  return ask('fetch', [['accessSource', 'folder_member']], token);
}

/** The shared way to the whole list. Never fails; empty before the first success. */
export async function readAccessibleFoldersOnce(): Promise<readonly AccessibleFolder[]> {
  const isFresh = finished && Date.now() - finished.at < accessibleDedupeWindowMs(finished.tookMs);
  if (reading) await reading;
  else if (!isFresh) await (reading = readList());
  return lastRead ?? [];
}

/** What is known now; another object whenever the list has changed. */
export function accessibleShares(): AccessibleShares {
  shares ??= { flat: lastRead ?? readAccessibleCache() ?? [], refresh };
  return shares;
}

/** Before that, a folder that isn't among them may be shared all the same. */
export function hasReadShares(): boolean {
  return lastRead !== null;
}

/** Hears of every later change, until the function that it answers is called. */
export function onAccessibleShares(hear: () => void): () => void {
  hearers.add(hear);
  return () => hearers.delete(hear);
}

/** The list that was kept on this device, or null when there is none that is new enough. */
export function readAccessibleCache(): AccessibleFolder[] | null {
  try {
    const { flat, at } = JSON.parse(localStorage.getItem(ACCESSIBLE_CACHE_KEY) ?? '{}');
    const isKept = Array.isArray(flat) && typeof at === 'number';
    return isKept && Date.now() - at <= ACCESSIBLE_CACHE_TTL_MS ? flat : null;
  } catch {
    return null;
  }
}

export function forgetAccessibleFolders(): void {
  era++;
  lastRead = reading = finished = null;
  resolved.clear();
  try {
    localStorage.removeItem(ACCESSIBLE_CACHE_KEY);
  } catch {
    // Nothing was kept.
  }
  announce();
}

let shares: AccessibleShares | null = null;

async function refresh({ force = false }: { force?: boolean } = {}): Promise<void> {
  if (force) {
    // The answer on its way may be older than what the caller knows of.
    await reading;
    finished = null;
  }
  await readAccessibleFoldersOnce();
}

async function readList(): Promise<void> {
  const [began, mine] = [Date.now(), era];
  const folders = await fetchAccessibleList(getAuthToken()).catch(() => null);
  if (mine !== era) return;
  reading = null;
  finished = { at: Date.now(), tookMs: Date.now() - began };
  if (!folders) return;
  lastRead = folders;
  keepCache(folders);
  announce();
}

function announce(): void {
  shares = null;
  for (const hear of [...hearers]) hear();
}

function keepCache(flat: readonly AccessibleFolder[]): void {
  try {
    localStorage.setItem(ACCESSIBLE_CACHE_KEY, JSON.stringify({ flat, at: Date.now() }));
  } catch {
    // The next start asks the service.
  }
}

// Searches and lookups

/** The first folder of each lookup's answer. */
const resolved = new Map<string, { at: number; first: AccessibleFolder | undefined }>();

export function searchAccessibleFolders(search: FolderSearch = {}): Promise<AccessibleFolder[]> {
  const { q, writable, limit = 50, signal } = search;
  const query: [string, string][] = [];
  if (q) query.push(['q', q]);
  if (writable) query.push(['writable', '1']);
  return ask('search', [...query, ['limit', String(limit)]], getAuthToken(), signal);
}

/** The folders at given places. An answer that comes from memory holds the first of them only. */
export async function resolveAccessibleFolders(lookup: FolderLookup): Promise<AccessibleFolder[]> {
  const { ancestorsOf, ids = [], signal } = lookup;
  const paths = ancestorsOf ? ancestorPathsOf(ancestorsOf) : (lookup.paths ?? []);
  if (paths.length + ids.length === 0) return [];
  const key = `p:${paths.join('|')}|i:${ids.join('|')}`;
  const known = resolved.get(key);
  if (known && Date.now() - known.at < RESOLVE_TTL_MS) return known.first ? [known.first] : [];
  const query: [string, string][] = [];
  if (paths.length > 0) query.push(['paths', paths.join('\n')]);
  if (ids.length > 0) query.push(['ids', ids.join('\n')]);
  const folders = await ask('resolve', query, getAuthToken(), signal);
  if (ancestorsOf) {
    const rank = ({ path }: AccessibleFolder): number => {
      const place = paths.indexOf(path.replace(/\/+$/, ''));
      return place === -1 ? 99 : place;
    };
    folders.sort((a, b) => rank(a) - rank(b));
  }
  resolved.set(key, { at: Date.now(), first: folders[0] });
  return folders;
}

/** The path itself and the folders above it, up to the top-level one. */
export function ancestorPathsOf(path: string): string[] {
  const segments = segmentsOf(path);
  return segments.slice(1).map((_, above) => segments.slice(0, segments.length - above).join('/'));
}

/** Folders are called "v1.2" and "notes.2025" too: an ending of a file holds a letter. */
export function resourceKindFromPath(path: string): 'file' | 'folder' {
  return /\.(?=\d*[a-z])[a-z\d]{1,6}$/i.test(leafOf(path)) ? 'file' : 'folder';
}

async function ask(
  what: 'fetch' | 'search' | 'resolve',
  query: [string, string][],
  token: string | null,
  signal?: AbortSignal,
): Promise<AccessibleFolder[]> {
  const search = new URLSearchParams([['dedupeWorkspaces', '1'], ['intern', '1'], ...query]);
  const response = await fetch(`${apiBase()}/folders/accessible?${search}`, {
    credentials: 'include',
    headers: token ? { Authorization: `Bearer ${token}` } : {},
    signal,
  });
  if (!response.ok) throw new Error(`accessible ${what} ${response.status}`);
  return foldersOf(await response.json());
}

interface FoldersAnswer extends InternedList<FolderRecord> {
  folders?: unknown;
  workspaces?: FolderWorkspace[];
}

/** A plain list, or one with its workspaces and repeated values apart. Anything else is empty. */
function foldersOf(answer: FoldersAnswer | FolderRecord[] | null): AccessibleFolder[] {
  const { folders, workspaces, dict }: FoldersAnswer = Array.isArray(answer)
    ? { folders: answer }
    : (answer ?? {});
  const byId = new Map(
    (Array.isArray(workspaces) ? workspaces : []).map((workspace) => [workspace.id ?? '', workspace]),
  );
  return rehydrateInterned<FolderRecord>(folders, dict ?? null).map((folder) => normalize(folder, byId));
}

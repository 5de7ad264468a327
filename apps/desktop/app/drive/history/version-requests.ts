// What the version history asks the service for: the versions of a folder, a page as it was, and going back.
import { apiBase } from '../../core/service/api-address.ts';
import { getAuthToken } from '../../core/session/auth-token.ts';

export interface VersionAuthor {
  name?: string | null;
  displayName?: string | null;
  email?: string | null;
}

export interface ChangedFile {
  /** The drive path. */
  path: string;
  status: string;
}

export interface FolderSnapshot {
  id: string;
  createdAt: number | string;
  /** The name that a person gave it. */
  summary?: string;
  label?: string;
  /** Missing where there is only one person. */
  author?: VersionAuthor | null;
  changedFiles?: ChangedFile[];
  changedFileCount?: number;
  /** True when its files are still as they were then. */
  isCurrent?: boolean;
}

/** Answers the parsed JSON. A refusal is thrown with the answer's text as its message. */
export async function apiFetch<T>(path: string, options: RequestInit = {}): Promise<T> {
  const token = getAuthToken();
  const answer = await fetch(apiBase() + path, {
    credentials: 'include',
    ...options,
    headers: {
      'Content-Type': 'application/json',
      ...(token ? { Authorization: `Bearer ${token}` } : {}),
      ...(options.headers as Record<string, string>),
    },
  });
  if (!answer.ok) throw new Error(await answer.text());
  return answer.json();
}

/** `folderId` is the folder's drive path, encoded as one segment. */
export function getSnapshotPath(folderId: string): string {
  return `/workspaces/_/folders/${folderId}/snapshots`;
}

export async function readSnapshots(folderId: string): Promise<FolderSnapshot[]> {
  const { snapshots } = await apiFetch<{ snapshots: FolderSnapshot[] }>(getSnapshotPath(folderId));
  return snapshots;
}

export async function readPageAt(folderId: string, snapshotId: string, path: string): Promise<string> {
  const address = `${getSnapshotPath(folderId)}/${encodeURIComponent(snapshotId)}/file?path=${encodeURIComponent(path)}`;
  return (await apiFetch<{ content: string }>(address)).content;
}

/** Restores the file alone, or without one the whole folder. */
export async function restoreVersion(
  folderId: string,
  snapshotId: string,
  filePath: string | null,
): Promise<void> {
  const address = `${getSnapshotPath(folderId)}/${encodeURIComponent(snapshotId)}`;
  const [step, body] = filePath ? ['restore-file', { filePath }] : ['restore', { confirmed: true }];
  await apiFetch(`${address}/${step}`, { method: 'POST', body: JSON.stringify(body) });
}

// What the version history asks the service for: the versions of a folder, a page as it was, and going back.
import type { FolderSnapshot } from '#shared/service/versions.ts';
import { apiBase } from '../../core/service/api-address.ts';
import type { AnswerOf } from '../../core/service/ask.ts';
import { getAuthToken } from '../../core/session/auth-token.ts';

type OfFolder = 'GET /workspaces/_/folders/:folder/snapshots';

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
  const { snapshots } = await apiFetch<AnswerOf<OfFolder>>(getSnapshotPath(folderId));
  return snapshots;
}

export async function readPageAt(folderId: string, snapshotId: string, path: string): Promise<string> {
  const address = `${getSnapshotPath(folderId)}/${encodeURIComponent(snapshotId)}/file?path=${encodeURIComponent(path)}`;
  return (await apiFetch<AnswerOf<`${OfFolder}/:snapshot/file`>>(address)).content;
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

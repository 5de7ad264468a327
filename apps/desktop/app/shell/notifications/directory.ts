// The faces and workspace names beside the notices. The members of a workspace are read once, a few workspaces at a time.

import type { NotificationItem } from '#shared/service/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { ask } from '../../core/service/ask.ts';

export interface Directory {
  workspaces: ReadonlyMap<string, { name: string; avatarUrl: string | null }>;
  /** By `faceKey`. */
  faces: ReadonlyMap<string, string | null>;
  /** The workspaces whose members were read, or could not be. */
  read: ReadonlySet<string>;
}

export const EMPTY_DIRECTORY: Directory = { workspaces: new Map(), faces: new Map(), read: new Set() };

const AT_ONCE = 4;
const log = createLogger('notifications');

export function faceKey(workspaceId: string, name: string): string {
  return `${workspaceId}\0${name}`;
}

/** The directory with more of what the notices need; null when it has all of it. */
export async function readMore(
  known: Directory,
  notices: readonly NotificationItem[],
): Promise<Directory | null> {
  const named = new Set(notices.flatMap(({ workspaceId }) => workspaceId || []));
  const taken = [...named].filter((id) => !known.read.has(id)).slice(0, AT_ONCE);
  if (known.workspaces.size > 0 && taken.length === 0) return null;
  const workspaces = known.workspaces.size > 0 ? known.workspaces : await readWorkspaces();
  const faces = new Map(known.faces);
  const ofWorkspaces = taken.filter((id) => workspaces.has(id));
  await Promise.all(ofWorkspaces.map((id) => readFaces(id, faces)));
  return { workspaces, faces, read: new Set([...known.read, ...taken]) };
}

async function readWorkspaces(): Promise<Directory['workspaces']> {
  try {
    const answer = listIn(await ask('GET /workspaces', {}, { silent: true }), 'workspaces');
    return new Map(answer.map(({ id, name, avatarUrl }) => [id, { name, avatarUrl: avatarUrl ?? null }]));
  } catch (error) {
    log.warn('[notif-dir] workspace list failed', String(error).slice(0, 120));
    return new Map();
  }
}

async function readFaces(workspaceId: string, faces: Map<string, string | null>): Promise<void> {
  try {
    const route = 'GET /workspaces/:workspace/members';
    const answer = await ask(route, { workspace: workspaceId }, { silent: true });
    for (const { displayName, avatarUrl } of listIn(answer, 'members')) {
      const name = displayName?.trim();
      if (name) faces.set(faceKey(workspaceId, name), avatarUrl ?? null);
    }
  } catch (error) {
    log.warn('[notif-dir] members read failed', String(error).slice(0, 120));
  }
}

/** A list, bare or under its name. */
export function listIn<T>(answer: T[] | Record<string, T[]> | null, name: string): T[] {
  const list = Array.isArray(answer) ? answer : answer?.[name];
  return Array.isArray(list) ? list : [];
}

// How much of the service's disk copies and uploads may take. On a full one, nobody's words could be saved.
import type { Dirent } from 'node:fs';
import { readdir, stat, statfs } from 'node:fs/promises';
import { join } from 'node:path';
import { errorAnswer } from '../../desktop/main/local-api/answers.ts';
import type { ApiCall, RouteTable } from '../../desktop/main/local-api/api-call.ts';
import type { Person } from '../accounts/people.ts';
import type { Workspace } from './sample-workspaces.ts';

/** Of the disk. */
const STAYS_FREE = 1 / 20;
/** Anybody is a guest who asks to be one. */
const MOST_OF_GUEST = 2 ** 30;
const MEASURED_EACH_MS = 60_000;

interface Size {
  at: number;
  measured: Promise<number>;
  /** What has come since then, in bytes. */
  added: number;
}
const sizes = new WeakMap<Workspace, Size>();

/** Routes that copy or take in files, and refuse what there is no room for. `person` is who asks. */
export function withRoom(workspace: Workspace, person: () => Person | null, routes: RouteTable): RouteTable {
  const roomy = ([route, answer]: [string, RouteTable[string]]): [string, RouteTable[string]] => [
    route,
    async (call, rest) => {
      const bytes = await bytesWanted(workspace, call);
      // A file's pieces follow its announcement.
      const isTaken = !call.path.endsWith('/init');
      const problem = bytes > 0 && (await roomProblem(workspace, person(), bytes, isTaken));
      return problem ? errorAnswer(507, problem) : answer(call, rest);
    },
  ];
  return Object.fromEntries(Object.entries(routes).map(roomy));
}

async function bytesWanted({ store }: Workspace, call: ApiCall): Promise<number> {
  if (call.method !== 'POST' || call.path.endsWith('/complete')) return 0;
  const { totalSize, data, content, sourcePath, mode } = call.json();
  if (sourcePath) return mode === 'move' ? 0 : bytesBelow(await store.resolve(store.relOf(sourcePath)));
  const sent = data ?? content;
  return typeof sent === 'string' ? sent.length * BASE64 : Number(totalSize) || 0;
}

const BASE64 = 3 / 4;

/** Why there is no room for so many bytes more; null where there is. With `isTaken` they are on their way. */
export async function roomProblem(
  workspace: Workspace,
  person: Pick<Person, 'isGuest'> | null,
  bytes: number,
  isTaken = true,
): Promise<string | null> {
  const { root } = workspace.store;
  const { bavail, blocks, bsize } = await statfs(root);
  if (bavail * bsize - bytes < blocks * bsize * STAYS_FREE)
    return 'There is no room for this on the service just now.';
  if (!person?.isGuest) return null;
  const known = sizes.get(workspace);
  const size =
    known && Date.now() - known.at < MEASURED_EACH_MS
      ? known
      : { at: Date.now(), measured: bytesBelow(root), added: 0 };
  sizes.set(workspace, size);
  const before = await size.measured;
  if (before + size.added + bytes > MOST_OF_GUEST)
    return 'There is no more room without an account. Sign up to keep more files.';
  if (isTaken) size.added += bytes;
  return null;
}

/** Of a file, or of all in a folder. What goes meanwhile takes no room. */
export async function bytesBelow(path: string): Promise<number> {
  const entries = await readdir(path, { withFileTypes: true }).catch((): Dirent[] | null => null);
  if (!entries) return (await stat(path).catch(() => null))?.size ?? 0;
  let bytes = 0;
  for (const entry of entries) if (!entry.isSymbolicLink()) bytes += await bytesBelow(join(path, entry.name));
  return bytes;
}

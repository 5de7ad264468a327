// Puts found files into a folder of the person's choice. Nothing is overwritten, a file that moves leaves its old place only
// once it is whole in the new one, and all of it can be taken back as long as the program runs.
import { randomUUID } from 'node:crypto';
import { mkdir, readFile, rm, rmdir, stat, statfs, utimes } from 'node:fs/promises';
import { basename, dirname, extname, join, relative, sep } from 'node:path';
import { errCode } from '#shared/crypto/err-code.ts';
import { isHtmlName } from '#shared/files/drive-path.ts';
import type { MineAnswers } from '#shared/shell/mine-verbs.ts';
import type { PlaceStatus } from '#shared/teammate/records/own-folders.ts';
import { writeNew } from '../../files/atomic-write.ts';
import type { AgentCore } from '../agent-core.ts';
import { AgentError } from '../agent-error.ts';
import { hashOf } from '../hash-of.ts';
import { shownName } from '../search/walk-folder.ts';
import { copyToFree, leave, moveFile } from './move-file.ts';
import { isWithin, type TakenAlong, takeAlong, withOldAddresses } from './take-along.ts';

export interface Placing {
  verbs: MineAnswers<'place'>;
  /** Null for an id that is none of its own. */
  undo(id: string): Promise<boolean> | null;
  stop(id: string): boolean;
}

interface Placed {
  from: string;
  to: string;
  /** As it was when it had arrived. */
  mtimeMs: number;
  /** What a page shows, and the addresses that it had for it. */
  along: Along[];
  oldAddresses?: TakenAlong['oldAddresses'];
}

interface Along {
  source: string;
  copy: string;
}

interface Order {
  status: PlaceStatus;
  placed: Placed[];
  isStopped: boolean;
}

const MOST = 2000;
const MOST_NAMES = 1000;

export function placeFiles(core: AgentCore): Placing {
  const { desk, log } = core;
  const orders = new Map<string, Order>();
  /** One after another: two orders may be for the same files. */
  let last: Promise<unknown> = Promise.resolve();
  /** The copies that came along with pages, and how many pages here show each. */
  const shownBy = new Map<string, number>();

  function tell(order: Order, more: Partial<PlaceStatus>): void {
    order.status = { ...order.status, ...more };
    core.tellHost({ type: 'mine-place-status', status: order.status });
  }

  async function run(order: Order, folder: string, refs: readonly string[]): Promise<void> {
    const { op } = order.status;
    const found = await Promise.all(refs.map((ref) => core.ownFiles.read(ref).catch(() => null)));
    const files = found.filter((file) => file !== null);
    const { dev } = await stat(folder);
    const disks = await Promise.all(files.map(async ({ path }) => (await stat(path)).dev));
    // On its own disk, a file moves without a second copy.
    const needBytes = files.reduce(
      (sum, { sizeBytes }, at) => (op === 'move' && disks[at] === dev ? sum : sum + sizeBytes),
      0,
    );
    const { bavail, bsize } = await statfs(folder);
    const freeBytes = bavail * bsize;
    if (needBytes > freeBytes) return tell(order, { stage: 'refused', freeBytes, needBytes });
    let failed = refs.length - files.length;
    let renamed = 0;
    for (const { path } of files) {
      if (order.isStopped) return tell(order, { stage: 'stopped', failed, renamed });
      try {
        if (op === 'copy' || dirname(path) !== folder) {
          const placed = await placeOne(path, folder, op);
          order.placed.push(placed);
          const { to } = placed;
          if (basename(to) !== shownName(path)) renamed++;
        }
        tell(order, { stage: 'running', done: order.status.done + 1 });
      } catch (error) {
        const code = errCode(error);
        log.warn('[mine] a file was not placed', { op, code });
        if (code === 'ENOSPC') return tell(order, { stage: 'full', failed, renamed });
        if (!(await stat(folder).catch(() => null))) return tell(order, { stage: 'cut', failed, renamed });
        failed++;
      }
    }
    tell(order, { stage: 'done', failed, renamed });
  }

  async function placeOne(from: string, folder: string, op: PlaceStatus['op']): Promise<Placed> {
    const along: Along[] = [];
    const isPage = isHtmlName(from) && dirname(from) !== folder;
    const copy = async (source: string, wanted: string) => {
      const copy = await putBeside(source, join(folder, wanted));
      along.push({ source, copy });
      return relative(folder, copy).split(sep).join('/');
    };
    try {
      const workspace = desk.workspace?.folder;
      const mayTake = desk.workspace?.takingAlong() ?? (async () => true);
      const page = isPage ? await takeAlong({ page: from, folder, workspace, copy, mayTake }) : null;
      const to = await put(from, folder, op, page);
      await follow(from, to, op);
      if (page?.page && workspace && isWithin(to, workspace))
        await desk.workspace
          ?.readdressed?.(to, page.before)
          .catch((error) => log.warn('[mine] a page lost what it was', { code: errCode(error) }));
      return { from, to, mtimeMs: (await stat(to)).mtimeMs, along, oldAddresses: page?.oldAddresses };
    } catch (error) {
      // Without their page, they would only fill the disk.
      for (const one of along) await removeAlong(one, folder).catch(() => {});
      throw error;
    }
  }

  /** The same file may be there already, for another page. */
  async function putBeside(source: string, wanted: string): Promise<string> {
    const users = shownBy.get(wanted);
    if (await isSame(source, wanted)) {
      if (users) shownBy.set(wanted, users + 1);
      return wanted;
    }
    await mkdir(dirname(wanted), { recursive: true });
    const copy = await put(source, dirname(wanted), 'copy', null, basename(wanted));
    shownBy.set(copy, 1);
    return copy;
  }

  async function removeAlong({ source, copy }: Along, folder: string): Promise<void> {
    const users = shownBy.get(copy);
    if (!users) return;
    if (users > 1) return void shownBy.set(copy, users - 1);
    shownBy.delete(copy);
    if (!(await isSame(source, copy))) return;
    await rm(copy);
    // Others may be in there.
    if (dirname(copy) !== folder) await rmdir(dirname(copy)).catch(() => {});
  }

  /** Within the workspace, what belongs to an item goes where it goes. The item is there in any case, and can be put back. */
  async function follow(from: string, to: string, op: PlaceStatus['op']): Promise<void> {
    const { workspace } = desk;
    if (!workspace?.placed || ![from, to].every((path) => isWithin(path, workspace.folder))) return;
    await workspace
      .placed(from, to, op)
      .catch((error) => log.warn('[mine] what belongs to a file stayed', { op, code: errCode(error) }));
  }

  async function takeBack(order: Order): Promise<void> {
    tell(order, { stage: 'undoing' });
    let undone = 0;
    for (const { from, to, mtimeMs, along, oldAddresses } of order.placed.splice(0).toReversed()) {
      try {
        if ((await stat(to)).mtimeMs !== mtimeMs) continue;
        if (order.status.op === 'copy') await desk.trash!(to);
        else {
          if (oldAddresses?.size) {
            const before = await readFile(to);
            await write(to, from, 'move', { before, page: withOldAddresses(before, oldAddresses) });
          } else await moveFile(to, from);
          await follow(to, from, 'move');
        }
        undone++;
        for (const one of along) await removeAlong(one, dirname(to));
      } catch (error) {
        log.warn('[mine] a file was not put back', { code: errCode(error) });
      }
    }
    tell(order, { stage: 'undone', undone, keptHere: order.status.done - undone });
  }

  return {
    verbs: {
      async place(given) {
        const { op, refs } = Object(given) as { op?: unknown; refs?: unknown };
        const isOrder = (op === 'copy' || op === 'move') && Array.isArray(refs) && refs.length <= MOST;
        if (!isOrder || refs.length === 0) throw new AgentError('BAD_ORDER', 400);
        // A window names no folder: the person picks it.
        const folder = await desk.pickFolder(op === 'move' ? 'Move to a folder' : 'Copy to a folder');
        if (!folder) return null;
        const id = randomUUID();
        const status: PlaceStatus = {
          id,
          op,
          folder: basename(folder),
          stage: 'checking',
          done: 0,
          total: refs.length,
        };
        const order: Order = { status, placed: [], isStopped: false };
        orders.set(id, order);
        last = last
          .then(() => run(order, folder, refs))
          .catch((error) => {
            log.warn('[mine] not placed', { code: errCode(error) });
            tell(order, { stage: 'cut' });
          });
        return status;
      },
    },
    undo(id) {
      const order = orders.get(id);
      if (!order) return null;
      order.isStopped = true;
      const isPossible = order.status.op === 'move' || desk.trash !== undefined;
      if (isPossible) last = last.then(() => takeBack(order));
      return Promise.resolve(isPossible);
    },
    stop(id) {
      const order = orders.get(id);
      if (order) order.isStopped = true;
      return order !== undefined;
    },
  };
}

type ChangedPage = Pick<TakenAlong, 'before' | 'page'>;

/**
 * Answers where it lies now: under another name, when the wanted one is taken. A document is called as it is shown: two main
 * pages of folders are no namesakes, and none becomes that of the new folder.
 */
async function put(
  path: string,
  folder: string,
  op: PlaceStatus['op'],
  changed: ChangedPage | null,
  wanted = shownName(path),
): Promise<string> {
  const ending = extname(wanted);
  const name = basename(wanted, ending);
  for (let count = 1; count <= MOST_NAMES; count++) {
    const to = join(folder, `${name}${count > 1 ? ` (${count})` : ''}${ending}`);
    try {
      if (changed?.page) await write(path, to, op, changed);
      else await (op === 'move' ? moveFile : copyToFree)(path, to);
      return to;
    } catch (error) {
      if (errCode(error) !== 'EEXIST') throw error;
    }
  }
  throw new AgentError('EEXIST', 409);
}

/** Fails with "EEXIST" where something lies already, and when the page says something else by now than `before`. */
async function write(
  from: string,
  to: string,
  op: PlaceStatus['op'],
  { before, page }: ChangedPage,
): Promise<void> {
  const facts = await stat(from);
  if (!(await writeNew(to, page!))) throw new AgentError('EEXIST', 409);
  await utimes(to, facts.atime, facts.mtime);
  if (op === 'copy') return;
  if (!(await readFile(from)).equals(before)) {
    await rm(to);
    throw new AgentError('FILE_CHANGED', 409);
  }
  await leave(from, facts, to);
}

async function isSame(one: string, other: string): Promise<boolean> {
  const [a, b] = await Promise.all([one, other].map((path) => stat(path).catch(() => null)));
  return a?.size !== undefined && a.size === b?.size && (await hashOf(one)) === (await hashOf(other));
}

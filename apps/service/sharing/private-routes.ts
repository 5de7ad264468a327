// What the routes over a workspace's files know of private folders.
import { leafOf } from '#shared/files/drive-path.ts';
import { childRel, type KeyRules, LocalPathError } from '#shared/files/local-key.ts';
import { findInside } from '../../desktop/main/files/inside-folder.ts';
import { json, LocalHttpError, notFound } from '../../desktop/main/local-api/answers.ts';
import type { RouteTable } from '../../desktop/main/local-api/api-call.ts';
import type { UniqueStyle } from '../../desktop/main/workspace/free-name.ts';
import { itemsBelow } from '../../desktop/main/workspace/items-below.ts';
import { PathLocks } from '../../desktop/main/workspace/path-locks.ts';
import { HOLDS_CLOSED_ANSWERS, readsAllAt } from '../datasets/dataset-book.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { pageOfPicture, pictureIdOf, pictureOf } from '../workspaces/thumbnail-routes.ts';
import { wasOpened } from './opened-folders.ts';
import { makePrivate, privateFolderAt } from './private-folders.ts';
import { isSeen, NAME_TAKEN, seeingAll, whoLooks } from './seen-store.ts';

const MAKE = 'POST /folders';
const COPY = 'POST /files/copy-item';
const MOVE = 'POST /items/move';
const RENAMED = 'POST /items/renamed';

/**
 * A new folder at the top of a shared workspace is its maker's alone when it is asked for so, or is a copy of such a one. Who moves
 * one there that others have seen since it was private is told that they still do.
 */
export function withScope(workspace: Workspace, files: RouteTable): RouteTable {
  const { store, kind } = workspace;
  /** Of two who make a folder of one name at the same moment, the second finds it as whose it is. */
  const making = new PathLocks();
  /** Makes a private folder at the top. With a style for names it gets the next free one. */
  async function makeOwn<Made>(
    person: string,
    wanted: string,
    style: UniqueStyle | null,
    make: (name: string) => Promise<Made>,
  ): Promise<Made> {
    for (;;) {
      const name = style ? await store.uniqueName('', wanted, style, 'folder') : wanted;
      try {
        // It is private before the first file is in it. What somebody else has just put there stays open.
        return await makePrivate(workspace, name, person, async () => {
          if (findInside(store.root, name).facts) throw new LocalPathError(NAME_TAKEN);
          return make(name);
        });
      } catch (error) {
        if (!style || !(error instanceof LocalPathError) || !(await store.exists(name))) throw error;
      }
    }
  }

  return {
    async [MAKE](call, rest) {
      const { parentPath, name, accessScope, ensureUnique, uniqueStyle } = call.json();
      const [parent, person] = [store.relOf(parentPath), whoLooks()];
      if (parent) return files[MAKE]!(call, rest);
      const isAsked = accessScope === 'PRIVATE' && kind === 'STANDARD';
      return making.run([''], async () => {
        if (!isAsked || !person) return files[MAKE]!(call, rest);
        const wanted = pathOf(name, store.rules);
        const isUnique = ensureUnique === true;
        if (!isUnique && (await store.exists(wanted))) {
          // One's own may have been asked for twice. Anybody else's isn't private to whoever would put something into it.
          if (privateFolderAt(workspace, wanted)?.by !== person) throw new LocalPathError(NAME_TAKEN);
          return files[MAKE]!(call, rest);
        }
        const style = uniqueStyle === 'paren' ? uniqueStyle : 'plain';
        return makeOwn(person, wanted, isUnique ? style : null, async (free) =>
          files[MAKE]!({ ...call, json: () => ({ parentPath, name: free }) }, rest),
        );
      });
    },
    async [COPY](call, rest) {
      const { sourcePath, destPath, mode, ensureUnique } = call.json();
      const [from, to, person] = [store.relOf(sourcePath), store.relOf(destPath), whoLooks()];
      if (mode === 'move') await mayClose(workspace, from, to);
      const isPrivate = mode !== 'move' && !to.includes('/') && privateFolderAt(workspace, from)?.rel === from;
      const isThere = !ensureUnique && (await store.exists(to));
      if (!isPrivate || !person || isThere) return files[COPY]!(call, rest);
      return makeOwn(person, to, ensureUnique ? 'paren' : null, async (name) => {
        const wish = { ...call.json(), destPath: store.keyOf(name), ensureUnique: false };
        return files[COPY]!({ ...call, json: () => wish }, rest);
      });
    },
    async [RENAMED](call, rest) {
      const { sourcePath, destPath } = call.json();
      await mayClose(workspace, store.relOf(sourcePath), store.relOf(destPath));
      return files[RENAMED]!(call, rest);
    },
    async [MOVE](call, rest) {
      const { sourcePath, destinationFolder } = call.json();
      await mayClose(workspace, store.relOf(sourcePath), store.relOf(destinationFolder));
      const isOpened = wasOpened(workspace, store.relOf(sourcePath));
      const answer = await files[MOVE]!(call, rest);
      if (!isOpened || answer?.status !== 200) return answer;
      const said = JSON.parse(String(answer.body));
      return store.relOf(said.newPath).includes('/') ? answer : json(200, { ...said, staysOpen: true });
    },
  };
}

/** Nobody puts answers that they may not read into a private folder, where those who may wouldn't find them any more. */
async function mayClose(workspace: Workspace, from: string, to: string): Promise<void> {
  const [before, now] = [from, to].map((rel) => privateFolderAt(workspace, rel));
  const person = whoLooks();
  if (!person || !now || now === before || (await readsAllAt(person, { workspace, rel: from }))) return;
  throw new LocalHttpError(403, HOLDS_CLOSED_ANSWERS);
}

/**
 * The small pictures of pages are known by ids that anybody can make of a path. That of a page which has left its path stays behind: nobody
 * gets it, nor does whoever makes another page there, as the first one may be private.
 */
export function withoutClosed(workspace: Workspace, picture: RouteTable[string]): RouteTable[string] {
  const { store } = workspace;
  let looking: Promise<void> | undefined;
  const lookForAll = async () => {
    for (const { rel } of await seeingAll(() => itemsBelow(store, ''))) pictureIdOf(store, rel);
  };
  return async (call, name) => {
    const id = leafOf(name).replace(/\.jpg$/, '');
    // Nobody was given it since the service began.
    if (pageOfPicture(store, id) === undefined) {
      looking ??= lookForAll().finally(() => {
        looking = undefined;
      });
      await looking;
    }
    const page = pageOfPicture(store, id);
    const isOfPage = page !== undefined && isSeen(store, page) && pictureOf(store, store.keyOf(page)) !== null;
    return isOfPage ? picture(call, name) : notFound();
  };
}

function pathOf(name: unknown, rules: KeyRules): string {
  return childRel('', name, rules);
}

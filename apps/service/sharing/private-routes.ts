// What the routes over a workspace's files know of private folders.
import { childRel, type KeyRules } from '#shared/files/local-key.ts';
import { notFound } from '../../desktop/main/local-api/answers.ts';
import type { RouteTable } from '../../desktop/main/local-api/api-call.ts';
import { thumbId } from '../../desktop/main/local-api/reading/listing.ts';
import { itemsBelow } from '../../desktop/main/workspace/items-below.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { closedFolders, keepPrivate, privateFolderAt } from './private-folders.ts';
import { isSeen, seeingAll, whoLooks } from './seen-store.ts';

const MAKE = 'POST /folders';
const COPY = 'POST /files/copy-item';

/** A new folder at the top of a shared workspace is its maker's alone when it is asked for so, or is a copy of such a one. */
export function withScope(workspace: Workspace, files: RouteTable): RouteTable {
  const { store, kind } = workspace;
  return {
    async [MAKE](call, rest) {
      const { parentPath, name, accessScope, ensureUnique } = call.json();
      const [parent, person] = [store.relOf(parentPath), whoLooks()];
      const isAsked = accessScope === 'PRIVATE' && kind === 'STANDARD' && !parent && person;
      const isNew = isAsked && (ensureUnique === true || !(await store.exists(pathOf(name, store.rules))));
      const answer = await files[MAKE]!(call, rest);
      if (isNew && answer?.status === 200)
        keepPrivate(workspace, store.relOf(JSON.parse(String(answer.body)).folderPath), person);
      return answer;
    },
    async [COPY](call, rest) {
      const { sourcePath, mode } = call.json();
      const [from, person] = [store.relOf(sourcePath), whoLooks()];
      const isPrivate = mode !== 'move' && privateFolderAt(workspace, from)?.rel === from;
      const answer = await files[COPY]!(call, rest);
      const copy = isPrivate && answer?.status === 200 && store.relOf(JSON.parse(String(answer.body)).destPath);
      if (copy && person && !copy.includes('/')) keepPrivate(workspace, copy, person);
      return answer;
    },
  };
}

/** The small pictures of pages are known by ids that anybody can make of a path. */
export function withoutClosed(workspace: Workspace, picture: RouteTable[string]): RouteTable[string] {
  const { store } = workspace;
  return async (call, name) => {
    const closed = closedFolders(workspace).filter((rel) => !isSeen(store, rel));
    const items = await seeingAll(() => Promise.all(closed.map((rel) => itemsBelow(store, rel))));
    const isClosed = items.flat().some(({ rel }) => name.endsWith(`/${thumbId(rel)}.jpg`));
    return isClosed ? notFound() : picture(call, name);
  };
}

function pathOf(name: unknown, rules: KeyRules): string {
  return childRel('', name, rules);
}

// Which files the scripts of a page get. They ask in the name of whoever looks at it: what is private, or lies in another workspace,
// comes only where all who may write in the page may read it. A page that somebody else has sent gets what belongs to it.
import { ASKING_PAGE_PARAM } from '#shared/documents/form-routes.ts';
import { isInside } from '#shared/files/drive-path.ts';
import { childRel, parentRel } from '#shared/files/local-key.ts';
import { digestOf } from '../../desktop/main/private-share/digests.ts';
import { findsFor, load, mayShow } from '../../desktop/main/private-share/shown-files.ts';
import {
  distantWriters,
  isTogether,
  isWrittenByOthers,
  seenByWriters,
  stillCounting,
} from '../../desktop/main/private-share/written-by-others.ts';
import { isReadByWriters } from '../publishing/seen-by-writers.ts';
import type { World } from '../serving/area.ts';
import type { Place } from '../workspaces/belongings.ts';
import { placeNow } from '../workspaces/renamed-items.ts';
import { hasOtherWriters } from './arrived-pages.ts';
import { privateFolderAt } from './private-folders.ts';
import { seeingAll } from './seen-store.ts';
import { roleAt } from './shared-folders.ts';

/** What somebody asks for, or a page in their name; null where that page may not have it. */
export async function asPersonAsks(
  request: Request,
  { workspaces, rooms }: Pick<World, 'workspaces' | 'rooms'>,
): Promise<Request | null> {
  const url = new URL(request.url);
  const [named, asking] = [FILE.exec(url.pathname)?.[1], url.searchParams.get(ASKING_PAGE_PARAM)];
  if (named === undefined || asking === null) return request;
  const placeOf = (path: string): Place | null => {
    const workspace = workspaces.find(({ slug }) => path.startsWith(`${slug}/`));
    return workspace ? { workspace, rel: workspace.store.relOf(path) } : null;
  };
  const [asked, file] = [placeOf(asking), placeOf(decodeURIComponent(named))];
  if (!asked || !file) return null;
  // Whoever has it open may not know its new name yet.
  const page = { ...asked, rel: await placeNow(asked.workspace, asked.rel) };
  if (page.workspace !== file.workspace || page.rel !== file.rel) {
    // What somebody has just put in is named in the page's room alone.
    await (await rooms.find(page.workspace, page.rel))?.stored();
    if (!(await seeingAll(() => isOpenToPage(page, file)))) return null;
  }
  url.searchParams.delete(ASKING_PAGE_PARAM);
  return new Request(url, request);
}

const FILE = /^\/api\/v1\/(?:preview|media\/raw)\/(.+)/;

async function isOpenToPage(page: Place, file: Place): Promise<boolean> {
  if (!isOpenToWriters(page, file)) return false;
  const { store } = page.workspace;
  // A window of its own stays open when it is deleted.
  if (!(await store.exists(page.rel))) return false;
  const isNear = page.workspace === file.workspace;
  const there = { store: file.workspace.store, rel: file.rel };
  const isOpen = isNear ? await mayShow(store, page.rel, file.rel) : await mayShowFrom(file, page);
  if (isOpen) await load({ store, rel: page.rel }, there, !isNear && hasOtherWriters(file, page));
  return isOpen;
}

/** Of a file in another workspace. */
async function mayShowFrom({ workspace, rel }: Place, page: Place): Promise<boolean> {
  const [{ store }, there] = [page.workspace, workspace.store];
  // What tells whose the page is may still be on its way to its new name.
  await store.followed(page.rel);
  const isRead = (id: string) => roleAt(workspace, there.keyOf(rel), { id }) !== undefined;
  const isOwn = !(await isWrittenByOthers(store, page.rel));
  if (isOwn && (await distantWriters(store, page.rel)).every(isRead)) return true;
  const origin = stillCounting(await store.versions.origin(page.rel));
  return (await isTogether(origin, { store: there, rel })) || origin.includes(await digestOf(there, rel));
}

/** What a page finds of its workspace, by the paths below it. */
export async function foundByPage({ workspace, rel: page }: Place): Promise<(file: string) => boolean> {
  if (!(await seeingAll(() => workspace.store.exists(page)))) return () => false;
  const isSeen = await seenByWriters(workspace.store, page);
  const isFound = await findsFor(workspace.store, page);
  return (file) =>
    isReadByAll({ workspace, rel: page }, { workspace, rel: file }) && isSeen(file) && isFound(file);
}

/** Whether all who may write in a page may read a file, as far as that isn't for everybody in its workspace. */
export function isOpenToWriters(page: Place, file: Place): boolean {
  // Whoever writes in a page reads the pictures that it names there. Nobody guesses what the others are called.
  const media = childRel(parentRel(page.rel), 'media');
  return (page.workspace === file.workspace && isInside(file.rel, media)) || isReadByAll(page, file);
}

function isReadByAll(page: Place, file: Place): boolean {
  const isNear = page.workspace === file.workspace;
  // What chats have made lies in a hidden folder, and is for one person.
  const isCommon = isNear && !file.rel.startsWith('.') && !privateFolderAt(file.workspace, file.rel);
  return isCommon || isReadByWriters(page, file);
}

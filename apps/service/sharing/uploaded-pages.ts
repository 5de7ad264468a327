// Pages that somebody has brought in as files, such as out of a mail. Anybody may have written their scripts, which ask in the name of
// whoever looks at them, so they count as somebody else's. People upload sites of their own, too: what is uploaded at once stays together.
import { isHtmlName } from '#shared/files/drive-path.ts';
import { digestOf } from '../../desktop/main/private-share/digests.ts';
import { isPageOrText } from '../../desktop/main/private-share/named-files.ts';
import { hasCome, noteUpload } from '../../desktop/main/private-share/written-by-others.ts';
import { itemsBelow } from '../../desktop/main/workspace/items-below.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { whoLooks } from './seen-store.ts';

/**
 * To be called once a file is there, before anything in it is written anew. `together` names what the person uploads at once, where there are
 * pages among it. Never fails.
 */
export async function noteUploaded(workspace: Workspace, rel: string, together?: string): Promise<void> {
  if (!together && !isPageOrText(rel)) return;
  const { store } = workspace;
  const placeNow = store.following(rel);
  const isOwn = isPageOrText(rel) && (await isFromHere(workspace, rel).catch(() => false));
  // Nobody joins what somebody else uploads by taking its name.
  const arrival = together && `${whoLooks()} ${together}`;
  await noteUpload(store, placeNow(), arrival, isOwn).catch(() => {});
}

/** Whether somebody brings back a page that lies in the workspace as they had saved it on their computer. */
async function isFromHere(workspace: Workspace, rel: string): Promise<boolean> {
  const { store } = workspace;
  const { size } = (await store.fileAt(rel)).facts;
  const alike = (await pagesBySize(workspace)).get(size)?.filter((page) => page !== rel) ?? [];
  const digest = alike.length > 0 && (await digestOf(store, rel));
  for (const page of alike) {
    if (!(await hasCome(store, page)) && (await digestOf(store, page).catch(() => null)) === digest)
      return true;
  }
  return false;
}

/** A whole site comes at once. */
const LISTED_FOR_MS = 10_000;
const listed = new WeakMap<Workspace, { at: number; pages: Promise<Map<number, string[]>> }>();

function pagesBySize(workspace: Workspace): Promise<Map<number, string[]>> {
  const known = listed.get(workspace);
  if (known && Date.now() - known.at < LISTED_FOR_MS) return known.pages;
  const pages = listPages(workspace);
  listed.set(workspace, { at: Date.now(), pages });
  return pages;
}

async function listPages({ store }: Workspace): Promise<Map<number, string[]>> {
  const pages = (await itemsBelow(store, '')).filter(({ rel }) => isHtmlName(rel));
  const bySize = Map.groupBy(pages, ({ size }) => size);
  return new Map([...bySize].map(([size, alike]) => [size, alike.map(({ rel }) => rel)]));
}

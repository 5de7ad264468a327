// Pages that somebody has brought in as files, such as out of a mail. Anybody may have written their scripts, which ask in the name of
// whoever looks at them: they don't find what lies elsewhere, nor get the answers to other pages' forms. People upload sites of their own,
// too, so these go on showing every picture that they name.
import { isHtmlName } from '#shared/files/drive-path.ts';
import { digestOf } from '../../desktop/main/private-share/digests.ts';
import { isPageOrText } from '../../desktop/main/private-share/named-files.ts';
import { AS_A_FILE } from '../../desktop/main/private-share/written-by-others.ts';
import { itemsBelow } from '../../desktop/main/workspace/items-below.ts';
import type { Place } from '../workspaces/belongings.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';

export async function isUploaded({ workspace, rel }: Place): Promise<boolean> {
  return (await workspace.store.versions.origin(rel)).includes(AS_A_FILE);
}

/** To be called once a file is there, before anything in it is written anew. Never fails. */
export async function noteUploaded(workspace: Workspace, rel: string): Promise<void> {
  if (!isPageOrText(rel)) return;
  const { store } = workspace;
  const placeNow = store.following(rel);
  if (await isFromHere(workspace, rel).catch(() => false)) return;
  await store.versions.noteOrigin(placeNow(), [AS_A_FILE]).catch(() => {});
}

/** Whether somebody brings back a page that lies in the workspace as they had saved it on their computer. */
async function isFromHere(workspace: Workspace, rel: string): Promise<boolean> {
  const { store } = workspace;
  const { length } = await store.readBytes(rel);
  const digest = await digestOf(store, rel);
  for (const page of (await pagesBySize(workspace)).get(length) ?? []) {
    const isOwn = page !== rel && !(await isUploaded({ workspace, rel: page }));
    if (isOwn && (await digestOf(store, page).catch(() => null)) === digest) return true;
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

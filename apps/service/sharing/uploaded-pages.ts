// Pages that somebody has brought in as files, such as out of a mail. Anybody may have written their scripts, which ask in the name of
// whoever looks at them: they don't find what lies elsewhere, nor get the answers to other pages' forms. People upload sites of their own,
// too, so these go on showing every picture that they name.
import { ASKING_PAGE_PARAM } from '#shared/documents/form-routes.ts';
import { afterMove, isHtmlName, isInside } from '#shared/files/drive-path.ts';
import type { ApiCall, RouteTable } from '../../desktop/main/local-api/api-call.ts';
import { digestOf } from '../../desktop/main/private-share/kept-copies.ts';
import { itemsBelow } from '../../desktop/main/workspace/items-below.ts';
import type { Place, WorkspaceBelonging } from '../workspaces/belongings.ts';
import { keepOnly, keptRecord } from '../workspaces/kept-record.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';

/** By where they are now. */
const uploaded = keptRecord<string[]>('uploaded-pages.json', () => []);

export function isUploaded({ workspace, rel }: Place): boolean {
  return uploaded.of(workspace).includes(rel);
}

function note(workspace: Workspace, rels: readonly string[]): void {
  const known = uploaded.of(workspace);
  const all = [...new Set([...known, ...rels])];
  if (all.length > known.length) keepOnly(uploaded, workspace, all);
}

/** To be called once a file is there, before anything in it is written anew. Never fails. */
export async function noteUploaded(workspace: Workspace, rel: string): Promise<void> {
  if (!isHtmlName(rel)) return;
  const placeNow = workspace.store.following(rel);
  if (!(await isFromHere(workspace, rel).catch(() => false))) note(workspace, [placeNow()]);
}

/** Whether somebody brings back a page that lies in the workspace as they had saved it on their computer. */
async function isFromHere(workspace: Workspace, rel: string): Promise<boolean> {
  const { store } = workspace;
  const { length } = await store.readBytes(rel);
  const digest = await digestOf(store, rel);
  for (const page of (await pagesBySize(workspace)).get(length) ?? []) {
    const isOwn = page !== rel && !isUploaded({ workspace, rel: page });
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

const WRITES = ['POST /files', 'POST /files/*'];

/** The routes of files: what the scripts of such a page write beside it is no more the person's own than the page. */
export function followingWriters(workspace: Workspace, routes: RouteTable): RouteTable {
  const { store } = workspace;
  const isAskedByUploaded = ({ query }: ApiCall): boolean => {
    const asking = query.get(ASKING_PAGE_PARAM);
    return (
      asking?.startsWith(`${workspace.slug}/`) === true && isUploaded({ workspace, rel: store.relOf(asking) })
    );
  };
  const following = (route: string): [string, RouteTable[string]] => [
    route,
    async (call, key) => {
      const isTheirs = isAskedByUploaded(call);
      const answer = await routes[route]!(call, key);
      if (!isTheirs || answer?.status !== 200) return answer;
      const { created, filePath, newPath = filePath } = JSON.parse(String(answer.body));
      const rel = store.relOf(newPath ?? key);
      if (created !== false && isHtmlName(rel)) note(workspace, [rel]);
      return answer;
    },
  ];
  return { ...routes, ...Object.fromEntries(WRITES.map(following)) };
}

export function followedUploads(workspace: Workspace): WorkspaceBelonging {
  const inside = (place: string) => uploaded.of(workspace).filter((rel) => isInside(rel, place));
  return {
    name: 'uploaded pages',
    turn: 'first',
    moved(from, to) {
      if (inside(from).length === 0) return;
      const now = uploaded.of(workspace).map((rel) => afterMove(rel, from, to));
      keepOnly(uploaded, workspace, now);
    },
    carried(from, to) {
      note(
        to.workspace,
        inside(from).map((rel) => afterMove(rel, from, to.rel)),
      );
    },
    dropped(place) {
      const gone = inside(place);
      if (gone.length === 0) return;
      const left = uploaded.of(workspace).filter((rel) => !gone.includes(rel));
      keepOnly(uploaded, workspace, left);
    },
  };
}

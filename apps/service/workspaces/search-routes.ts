// The two questions of the folder tree's search: which pages hold some words, and which guide a person is after.
import { isHtmlName, leafOf } from '#shared/files/drive-path.ts';
import { fold } from '#shared/text/fold.ts';
import { itemsBelow } from '../../desktop/main/workspace/items-below.ts';
import type { Person } from '../accounts/people.ts';
import { refusal } from '../accounts/refusal.ts';
import type { Workspace } from './sample-workspaces.ts';

const MOST_RESULTS = 20;
/** There is no index: so many pages are read for one search. */
const MOST_PAGES = 500;

/** Null for a route that is about something else. */
export async function searchRoutes(
  workspaces: readonly Workspace[],
  route: string,
  request: Request,
  person: Person,
): Promise<Response | null> {
  if (route === 'POST /ai/search-intent') return guess((await request.json()) as Guess);
  if (route !== 'GET /search') return null;
  const wish = new URL(request.url).searchParams;
  const workspace = workspaces.find(({ slug, roles }) => slug === wish.get('wsSlug') && roles[person.id]);
  return workspace ? search(workspace, fold(wish.get('q') ?? '')) : refusal(404, 'Not Found');
}

async function search({ store }: Workspace, wanted: string): Promise<Response> {
  const pages = (await itemsBelow(store, '')).filter(({ rel, isFolder }) => !isFolder && isHtmlName(rel));
  const results: object[] = [];
  for (const { rel } of pages.slice(0, MOST_PAGES)) {
    const page = await store.read(rel).catch(() => '');
    const text = page.replace(/<(script|style)\b[\s\S]*?<\/\1>|<[^>]*>/gi, ' ');
    if (!fold(text).includes(wanted)) continue;
    const name = leafOf(rel);
    const found = { path: store.keyOf(rel), name, label: name.replace(/\.html?$/i, ''), thumbnailUrl: null };
    if (results.push(found) === MOST_RESULTS) break;
  }
  return Response.json({ results });
}

interface Guess {
  query: string;
  actions: { id: string; title: string }[];
}

/** The guides whose titles hold a longer word of the question. */
function guess({ query, actions }: Guess): Response {
  const words = fold(query).match(/\p{L}{6,}/gu) ?? [];
  const meant = actions.filter(({ title }) => words.some((word) => fold(title).includes(word)));
  return Response.json({ actionIds: meant.map(({ id }) => id), answer: '' });
}

// The two questions of the drive's search: which pages hold some words, and which guide a person is after.
import { decodeHTML } from 'entities';
import { isHtmlName, leafOf } from '#shared/files/drive-path.ts';
import { fold } from '#shared/text/fold.ts';
import { itemsBelow } from '../../desktop/main/workspace/items-below.ts';
import { type Area, signedIn, type World } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';

const MOST_RESULTS = 20;
/** There is no index: so many pages are read for one search. */
const MOST_PAGES = 500;

export function searchArea({ workspaces }: World): Area {
  return {
    routes: {
      'POST /ai/search-intent': signedIn(async ({ json }) => guess((await json()) as unknown as Guess)),
      'GET /search': signedIn(async ({ person, query }) => {
        const asked = query.get('wsSlug');
        const own = workspaces.filter(
          ({ slug, roles }) => roles[person.id] && (asked === null || slug === asked),
        );
        if (own.length === 0) return refusal(404, 'Not Found');
        const wanted = fold(query.get('q') ?? '');
        const found = await Promise.all(own.map((workspace) => search(workspace, wanted)));
        return { results: found.flat().slice(0, MOST_RESULTS) };
      }),
    },
  };
}

async function search({ store }: Workspace, wanted: string): Promise<object[]> {
  const pages = (await itemsBelow(store, '')).filter(({ rel, isFolder }) => !isFolder && isHtmlName(rel));
  const results: object[] = [];
  for (const { rel } of pages.slice(0, MOST_PAGES)) {
    const page = await store.read(rel).catch(() => '');
    const text = decodeHTML(page.replace(/<(script|style)\b[\s\S]*?<\/\1>|<[^>]*>/gi, ' ')).replace(
      /\s+/g,
      ' ',
    );
    const at = fold(text).indexOf(wanted);
    if (at === -1) continue;
    const name = leafOf(rel);
    const label = name.replace(/\.html?$/i, '');
    const snippet = snippetOf(text, at, at + wanted.length);
    const found = { path: store.keyOf(rel), name, label, thumbnailUrl: null, snippet };
    if (results.push(found) === MOST_RESULTS) break;
  }
  return results;
}

/** The found words between their two marks, with some text around them. None where folding has moved the letters. */
function snippetOf(text: string, start: number, end: number): string | null {
  if (fold(text.slice(0, end)).length !== end) return null;
  return `${text.slice(Math.max(0, start - 80), start)}\u0002${text.slice(start, end)}\u0003${text.slice(end, end + 80)}`;
}

interface Guess {
  query: string;
  actions: { id: string; title: string }[];
}

/** The guides whose titles hold a longer word of the question. */
function guess({ query, actions }: Guess): object {
  const words = fold(query).match(/\p{L}{6,}/gu) ?? [];
  const meant = actions.filter(({ title }) => words.some((word) => fold(title).includes(word)));
  return { actionIds: meant.map(({ id }) => id), answer: '' };
}

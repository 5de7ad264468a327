// The two questions of the drive's search: which pages hold some words, and which guide a person is after.
import { fold } from '#shared/text/fold.ts';
import { searchPages } from '../../desktop/main/local-api/routes/search.ts';
import { type Area, signedIn, type World } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';

const MOST_RESULTS = 20;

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
        const words = query.get('q') ?? '';
        const found = await Promise.all(own.map(({ store }) => searchPages(store, words)));
        return { results: found.flat().slice(0, MOST_RESULTS) };
      }),
    },
  };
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

// The two questions of the drive's search: which pages hold some words, and which guide a person is after.
import { isHtmlName } from '#shared/files/drive-path.ts';
import { fold } from '#shared/text/fold.ts';
import { searchPages } from '../../desktop/main/local-api/routes/search.ts';
import type { Person } from '../accounts/people.ts';
import { type Area, signedIn, type World } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { textIn } from '../serving/text-in.ts';
import { givenTo } from '../sharing/shared-folders.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';

const MOST_RESULTS = 20;
/** Of what others share, among all. */
const MOST_SHARED = 8;

export function searchArea({ workspaces }: World): Area {
  return {
    routes: {
      'POST /ai/search-intent': signedIn(async ({ json }) => guess(await json())),
      'GET /search': signedIn(async ({ person, query }) => {
        const asked = query.get('wsSlug');
        const own = workspaces.filter(
          ({ slug, roles }) => roles[person.id] && (asked === null || slug === asked),
        );
        if (own.length === 0) return refusal(404, 'Not Found');
        const words = query.get('q') ?? '';
        const found = await Promise.all(own.map(({ store }) => searchPages(store, words)));
        const others = workspaces.filter((workspace) => !own.includes(workspace));
        const given = await Promise.all(others.map((workspace) => searchGiven(person, workspace, words)));
        const shared = given.flat().slice(0, MOST_SHARED);
        // The first of each workspace before the second ones: whoever looks for something in one of them has no room taken by the others.
        const inTurn = found.flatMap((pages) => pages.map((page, rank) => ({ page, rank })));
        const best = inTurn.sort((one, other) => one.rank - other.rank).map(({ page }) => page);
        return { results: [...best.slice(0, MOST_RESULTS - shared.length), ...shared] };
      }),
    },
  };
}

/** In the folders that another workspace shares with somebody. */
async function searchGiven(person: Person, workspace: Workspace, words: string): Promise<object[]> {
  const { store, name } = workspace;
  const folders = givenTo(person, workspace).filter(({ rel }) => !isHtmlName(rel));
  const found = await Promise.all(folders.map(({ rel }) => searchPages(store, words, rel).catch(() => [])));
  const pages = new Map(found.flat().map((page) => [page.path, page]));
  return [...pages.values()].map((page) => ({ ...page, isExternal: true, workspaceName: name }));
}

/** Nobody asks longer questions, and there are fewer guides: each word is looked for in each title. */
const LONGEST_QUESTION = 500;
const MOST_GUIDES = 1000;

/** The guides whose titles hold a longer word of the question. */
function guess({ query, actions }: Record<string, unknown>): object {
  const words = fold(textIn(query, LONGEST_QUESTION)).match(/\p{L}{6,}/gu) ?? [];
  const guides = (Array.isArray(actions) ? actions : []).slice(0, MOST_GUIDES).map((guide) => Object(guide));
  const meant = guides.filter(({ title }) => {
    const said = fold(textIn(title, LONGEST_QUESTION));
    return words.some((word) => said.includes(word));
  });
  return { actionIds: meant.map(({ id }) => id), answer: '' };
}

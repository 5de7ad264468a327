// What is asked about the page that somebody has open: proposals, a name, and whether anything in it is broken.
import { fileURLToPath } from 'node:url';
import { PAGE_INTEL_JOB_IDS } from '#shared/documents/intelligence/items.ts';
import { isBlankPageText } from '#shared/documents/intelligence/outline-text.ts';
import type {
  NameAnswer,
  PageIntelligenceRoutes,
  SuggestionsAnswer,
} from '#shared/documents/intelligence/routes.ts';
import { TagReader } from '#shared/page/markup-tags.ts';
import { resolvePageRef } from '#shared/page/media-references.ts';
import { attributeOf } from '#shared/page/patch/element-range.ts';
import { cleanReading } from '../../../desktop/main/page-writing/intelligence/page-reading.ts';
import type { Person } from '../../accounts/people.ts';
import { type Area, type RoutesFor, signedIn, type World } from '../../serving/area.ts';
import { nameFor, suggestionsFor } from './suggestions.ts';

export function pageIntelligenceArea({ workspaces }: World): Area {
  // The first part of a path names the workspace: `quay/Trip/index.html` belongs to `quay`. Any
  // role in it is enough, since these routes only read.
  const workspaceOf = (path: unknown, person: Person) =>
    workspaces.find(({ slug, roles }) => String(path).split('/')[0] === slug && roles[person.id]);

  return {
    sample: fileURLToPath(new URL('sample', import.meta.url)),
    routes: {
      'POST /ai/page-intelligence/suggestions': signedIn(
        async ({ person, json }): Promise<SuggestionsAnswer> => {
          const asked = await json();
          const reading = cleanReading(asked);
          // Only the first job asked for is answered. Searching the known ids for it also makes
          // sure that `suggestionsFor` has a function for it.
          const job = PAGE_INTEL_JOB_IDS.find((id) => Array.isArray(asked.jobs) && id === asked.jobs[0]);
          if (!job || !workspaceOf(reading.pagePath, person)) return { suggestions: [], reason: 'denied' };
          // `start` is for a blank page and the other jobs for one with text. A blank page asked
          // for `look` is answered with `empty`, and so is a written one asked for `start`.
          if (isBlankPageText(reading.text) !== (job === 'start')) return { suggestions: [], reason: 'empty' };
          return { suggestions: suggestionsFor(job, reading), jobs: { [job]: 'ok' } };
        },
      ),
      'POST /ai/page-intelligence/name': signedIn(async ({ person, json }): Promise<NameAnswer> => {
        const asked = await json();
        const reading = cleanReading(asked);
        if (!workspaceOf(reading.pagePath, person)) return { reason: 'denied' };
        return nameFor(reading, asked.target === 'folder' ? '' : '.html');
      }),
      'GET /verify': signedIn(async ({ person, query }) => {
        const path = query.get('filePath') ?? '';
        const store = workspaceOf(path, person)?.store;
        const rel = store?.relOf(path);
        // Somebody without a role gets the same answer as for a page that doesn't exist.
        if (!store || !rel || !(await store.stat(rel))) return { status: null };
        const html = await store.read(rel);
        const isThere = async (src: string) => {
          try {
            // The address is resolved from where the page lies, so `../media/a.png` in
            // `Trip/index.html` leads to the `media` folder next to `Trip`.
            return Boolean(await store.stat(store.relOf(resolvePageRef(store.keyOf(rel), src))));
          } catch {
            // An address that can't be resolved counts as a missing picture and doesn't fail the
            // whole check.
            return false;
          }
        };
        const found = await Promise.all(picturesBeside(html).map(isThere));
        // One missing picture is enough for the class, and several don't repeat it. A page without
        // pictures gets an empty list.
        const classes = found.includes(false) ? ['missing-image'] : [];
        // The check is over when the answer goes out, so the status is `done` at once.
        return { status: 'done', jobId: `check-${html.length}`, classes };
      }),
    } satisfies RoutesFor<PageIntelligenceRoutes>,
  };
}

/** The addresses of those that are named relative to the page. */
function picturesBeside(html: string): string[] {
  const pictures: string[] = [];
  const tags = new TagReader(html);
  while (tags.next()) {
    const src = tags.kind === 'open' && tags.name === 'img' ? attributeOf(tags, 'src') : null;
    // Takes `a.png` and `../media/a.png`. Leaves out `/a.png`, addresses with a scheme, those with
    // a query or fragment, and names without an ending.
    if (src && /^[^/:?#][^:?#]*\.\w+$/.test(src)) pictures.push(src);
  }
  return pictures;
}

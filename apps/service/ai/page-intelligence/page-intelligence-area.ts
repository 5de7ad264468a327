// What is asked about the page that somebody has open: proposals, a name, and whether anything in it is broken.
import { fileURLToPath } from 'node:url';
import { PAGE_INTEL_JOB_IDS } from '#shared/documents/intelligence/items.ts';
import { isBlankPageText } from '#shared/documents/intelligence/outline-text.ts';
import type {
  NameAnswer,
  NameRequest,
  PageIntelligenceRoutes,
  PageReading,
  SuggestionsAnswer,
} from '#shared/documents/intelligence/routes.ts';
import { parentRel } from '#shared/files/local-key.ts';
import type { Person } from '../../accounts/people.ts';
import { type Area, type RoutesFor, signedIn, type World } from '../../serving/area.ts';
import { nameFor, suggestionsFor } from './suggestions.ts';

export function pageIntelligenceArea({ workspaces }: World): Area {
  const workspaceOf = (path: unknown, person: Person) =>
    workspaces.find(({ slug, roles }) => String(path).split('/')[0] === slug && roles[person.id]);

  return {
    sample: fileURLToPath(new URL('sample', import.meta.url)),
    routes: {
      'POST /ai/page-intelligence/suggestions': signedIn(
        async ({ person, json }): Promise<SuggestionsAnswer> => {
          const reading = (await json()) as Partial<PageReading> & { jobs?: unknown[] };
          const job = PAGE_INTEL_JOB_IDS.find((id) => id === reading.jobs?.[0]);
          if (!job || !workspaceOf(reading.pagePath, person)) return { suggestions: [], reason: 'denied' };
          const text = String(reading.text ?? '');
          if (isBlankPageText(text) !== (job === 'start')) return { suggestions: [], reason: 'empty' };
          const read = { title: '', kind: 'page', locale: 'en', ...reading, text } as PageReading;
          return { suggestions: suggestionsFor(job, read), jobs: { [job]: 'ok' } };
        },
      ),
      'POST /ai/page-intelligence/name': signedIn(async ({ person, json }): Promise<NameAnswer> => {
        const asked = (await json()) as Partial<NameRequest>;
        if (!workspaceOf(asked.pagePath, person)) return { reason: 'denied' };
        const reading = { ...asked, title: String(asked.title ?? ''), text: String(asked.text ?? '') };
        return nameFor(reading as PageReading, asked.target === 'folder' ? '' : '.html');
      }),
      'GET /verify': signedIn(async ({ person, query }) => {
        const path = query.get('filePath') ?? '';
        const store = workspaceOf(path, person)?.store;
        const rel = store?.relOf(path);
        if (!store || !rel || !(await store.stat(rel))) return { status: null };
        const html = await store.read(rel);
        const isThere = (src: string) =>
          store.stat([parentRel(rel), src].filter(Boolean).join('/')).catch(() => null);
        const pictures = [...html.matchAll(/<img\b[^>]*\ssrc="([^":?#]+\.\w+)"/gi)].map(([, src]) => src!);
        const found = await Promise.all(pictures.filter((src) => !src.startsWith('/')).map(isThere));
        const classes = found.includes(null) ? ['missing-image'] : [];
        return { status: 'done', jobId: `check-${html.length}`, classes };
      }),
    } satisfies RoutesFor<PageIntelligenceRoutes>,
  };
}

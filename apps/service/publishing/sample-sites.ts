// The samples that are on the web from the first day, and what the public feed knows of them.
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { TEMPLATES_ROOT, templateText } from '../../desktop/main/design-kits/shipped-templates.ts';
import { datasetsOf } from '../forms/form-datasets.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { sitesOf } from './published-sites.ts';
import type { FeedFacts } from './site.ts';

interface SampleSite extends FeedFacts {
  /** The program's own template that it was made of; without one, its files are among the samples. */
  template?: string;
}

/** What people only publish lies in this folder of theirs. */
const SHOWN = 'For everybody';

/** By the workspace's id and the folder, in the order in which they were published. */
const SAMPLE_SITES: Readonly<Record<string, Readonly<Record<string, SampleSite>>>> = {
  'ws-ada': {
    'Reading list': { category: 'living', likedBy: ['ben'] },
    'Book evening': { category: 'events', likedBy: ['chiara', 'dana'] },
  },
  'ws-ben': {
    'Class 7b/Life on the coast': { category: 'teaching', likedBy: ['ada', 'emil'] },
    [`${SHOWN}/Why the moon changes`]: {
      template: 'lesson',
      category: 'teaching',
      isCurated: true,
      likedBy: ['ada', 'chiara', 'dana', 'emil'],
    },
    [`${SHOWN}/Bread for beginners`]: { category: 'living', isCurated: true, likedBy: ['ada', 'dana'] },
    [`${SHOWN}/Birds at the window`]: { category: 'teaching', isCurated: true, likedBy: ['emil'] },
  },
  'ws-harbour': { 'Open day': { category: 'business', likedBy: ['emil'] } },
  'ws-chiara': {
    [`${SHOWN}/A good year in the garden`]: { template: 'annual-report', category: 'teams', likedBy: ['ada'] },
    [`${SHOWN}/Lunch without the litter`]: {
      template: 'pitch-deck',
      category: 'business',
      isCurated: true,
      likedBy: ['ada', 'ben', 'emil'],
    },
    [`${SHOWN}/The price list`]: { category: 'business', likedBy: ['dana'] },
    [`${SHOWN}/Wine after dark`]: { category: 'events', mature: true, likedBy: ['ada'] },
  },
  'ws-dana': {
    [`${SHOWN}/Learn to swim`]: { template: 'sign-up', category: 'events', likedBy: ['ben'] },
    [`${SHOWN}/Budget for the fair`]: { template: 'budget', category: 'teams', likedBy: ['chiara'] },
    [`${SHOWN}/How we meet`]: { category: 'teams', isCurated: true, likedBy: ['ada', 'ben'] },
    [`${SHOWN}/Lantern night`]: {
      slug: 'lantern-night',
      template: 'event-page',
      category: 'events',
      isCurated: true,
      likedBy: ['ada', 'ben', 'chiara', 'emil'],
    },
  },
  'ws-emil': {
    [`${SHOWN}/In praise of the second draft`]: {
      template: 'talk',
      category: 'culture',
      likedBy: ['ada', 'ben'],
    },
    [`${SHOWN}/Noor Lindqvist`]: { template: 'cv', category: 'business' },
    [`${SHOWN}/Night trains`]: { category: 'culture', isCurated: true, likedBy: ['ben', 'chiara', 'dana'] },
    [`${SHOWN}/Six small poems`]: { category: 'culture', likedBy: ['chiara'] },
    [`${SHOWN}/The repair café`]: { category: 'living', isCurated: true, likedBy: ['ada', 'dana'] },
  },
};
const FIRST_DAY = Date.parse('2026-03-02T09:00:00.000Z');
const A_DAY = 24 * 60 * 60_000;

/** To be called once the workspaces have their files. What people publish or take back later stays as they left it. */
export async function publishSamples(workspaces: readonly Workspace[]): Promise<void> {
  await Promise.all(
    workspaces.map(async (workspace) => {
      const sites = sitesOf(workspace);
      const samples = sites.isNew ? Object.entries(SAMPLE_SITES[workspace.id] ?? {}) : [];
      for (const [index, [folder, { template, ...feed }]] of samples.entries()) {
        if (template) await layOut(workspace, folder, template);
        if (!existsSync(join(workspace.store.root, folder))) continue;
        const publishedAt = new Date(FIRST_DAY + index * A_DAY).toISOString();
        await sites.publishFolder(folder, { visibility: 'public', feedListed: true, publishedAt, feed });
      }
    }),
  );
}

async function layOut(workspace: Workspace, folder: string, template: string): Promise<void> {
  const content = await templateText(template, 'en', TEMPLATES_ROOT);
  if (!content) return;
  // Its form collects, as that of any page made of a template does.
  const { html } = await datasetsOf(workspace).wire(content, `${folder}/index.html`);
  await workspace.store.createFile(folder, 'index.html', { content: html });
}

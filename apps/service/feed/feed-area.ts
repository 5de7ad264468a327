// The public feed, as a stand-in: one site that anybody may look at and make their own.
import { TEMPLATES_ROOT, templateText } from '../../desktop/main/design-kits/shipped-templates.ts';
import type { Person } from '../accounts/people.ts';
import { type Area, everybody, signedIn, type World } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { mayWrite } from '../sharing/transfers.ts';

const SITES: Readonly<Record<string, { title: string; template: string }>> = {
  'lantern-night': { title: 'Lantern night', template: 'event-page' },
};

export function feedArea({ workspaces, changed }: World): Area {
  const targetOf = (person: Person, id: unknown) =>
    workspaces.find((one) =>
      id === undefined ? one.kind === 'PERSONAL' && one.roles[person.id] === 'OWNER' : one.id === id,
    );
  return {
    routes: {
      'GET /feed/:site': everybody(({ param }) => {
        const site = siteAt(param('site'));
        return site ? { slug: param('site'), title: site.title } : refusal(404, 'There is no such site');
      }),
      'POST /feed/:site/clone': signedIn(async ({ person, param, json }) => {
        const site = siteAt(param('site'));
        const page = site && (await templateText(site.template, 'en', TEMPLATES_ROOT));
        const target = targetOf(person, (await json()).targetWorkspaceId);
        if (!page || !target) return refusal(404, 'There is no such site');
        if (!mayWrite(person, target)) return refusal(403, 'You can only read there');
        const { store, slug } = target;
        const folder = await store.createFolder('', site.title, { ensureUnique: true });
        await store.createFile(folder, 'index.html', { content: page });
        changed(target, { type: 'created', filePath: store.keyOf(folder) });
        const editorPath = `/app/${slug}/${encodeURIComponent(folder)}/index.html`;
        return { workspaceSlug: slug, folderSlug: folder, editorPath };
      }),
    },
  };
}

function siteAt(slug: string) {
  return Object.hasOwn(SITES, slug) ? SITES[slug] : undefined;
}

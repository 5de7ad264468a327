// What the scripts of galleries and live data in pages ask, and what these can be made of.
import { leafOf } from '#shared/files/drive-path.ts';
import type { LiveDataSources } from '#shared/service/live-data.ts';
import type { GalleryFolder, GalleryFolders, ListedSite, SiteGallery } from '#shared/service/site-gallery.ts';
import { sitesOf } from '../publishing/published-sites.ts';
import { addressOf } from '../publishing/publishing-area.ts';
import type { Site } from '../publishing/site.ts';
import { type Area, type Call, everybody, members, signedIn, type World } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { LIVE_SOURCES } from './live-sources.ts';

export function blocksArea({ workspaces }: World): Area {
  return {
    routes: {
      'GET /site-gallery/:workspace': everybody((call): SiteGallery | Response => {
        const workspace = workspaces.find(({ slug }) => slug === call.param('workspace'));
        if (!workspace) return refusal(404, 'There is no such workspace.');
        const sites = listedSites(workspace).map((site) => listingOf(site, workspace, call));
        return { sites: sites.sort((a, b) => b.publishedAt.localeCompare(a.publishedAt)) };
      }),
      'GET /workspaces/:workspace/gallery-folders': members('VIEWER', async (call): Promise<GalleryFolders> => {
        const { workspace } = call;
        const listed = listedSites(workspace);
        const nodes = await workspace.store.list('');
        const names = nodes.flatMap(({ type, name }) =>
          type === 'folder' && !name.startsWith('.') ? name : [],
        );
        const slugs = new Set([...listed.map(({ folder }) => folder), ...names]);
        const folders = [...slugs].filter(Boolean).map((slug): GalleryFolder => {
          const site = listed.find(({ folder }) => folder === slug);
          if (!site) return { slug };
          return { slug, publishedUrl: addressOf(call, null, slug), cardTargetFile: site.file ?? 'index.html' };
        });
        return { folders };
      }),

      'GET /live-data': signedIn(
        (): LiveDataSources => ({ sources: LIVE_SOURCES.map(({ answer, ...source }) => source) }),
      ),
      'GET /live-data/:source': everybody(({ param, query }) => {
        const source = LIVE_SOURCES.find(({ id }) => id === param('source'));
        const missing = source?.parameters.find(
          ({ name, isRequired }) => isRequired && !query.get(name)?.trim(),
        );
        if (missing) return Response.json({ error: `${missing.label} is missing.` }, { status: 400 });
        if (!source) return Response.json({ error: 'There is no such live data.' }, { status: 404 });
        return { data: source.answer(query) };
      }),
    },
  };
}

/** Those that everybody can find, one for each folder; an unlisted one is for those who have its link. */
function listedSites(workspace: Workspace): Site[] {
  const sites = sitesOf(workspace);
  const siteOf = sites.sitesNow();
  const found = [...sites.folders(), ...sites.pages()].flatMap((rel) => siteOf(rel) ?? []);
  const byFolder = new Map<string, Site>();
  for (const site of found)
    if (site.visibility === 'public' && site.folder && !byFolder.has(site.folder))
      byFolder.set(site.folder, site);
  return [...byFolder.values()];
}

function listingOf(
  { folder, file, firstPublishedAt, publishedAt }: Site,
  workspace: Workspace,
  call: Call,
): ListedSite {
  const url = addressOf({ workspace, request: call.request }, null, file ? `${folder}/${file}` : folder);
  return { slug: folder, title: leafOf(folder), url, publishedAt: firstPublishedAt ?? publishedAt };
}

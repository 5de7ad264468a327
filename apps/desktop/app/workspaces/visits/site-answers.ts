// What is on the web of a workspace, and how many answers came in there: by folder where the service sums them up, else
// page by page.
import type { DatasetSummary, HubDatasets } from '#shared/responses/dataset-summary.ts';
import type { ResponsesForms } from '#shared/responses/routes.ts';
import type { RankedRow } from '#shared/service/activity.ts';
import { createLogger } from '../../core/log/logger.ts';
import { apiFetch } from '../../core/service/api-client.ts';
import { statusOf } from '../../core/service/network-error.ts';
import { type InternedList, rehydrateInterned } from '../../drive/model/interned-list.ts';
import { isSystemFolder } from '../../drive/model/visible-files.ts';

export interface SiteSubmissions {
  total: number;
  /** The page with the most answers. */
  target: { pageId: string; publicId: string } | null;
}

export interface PublishedFolder {
  id: string;
  name: string;
  slug: string;
  path?: string;
  lastPublishedAt: string;
}

export interface FolderResponses {
  count: number;
  /** So many of its forms have been answered. */
  forms: number;
  /** The form with the most answers, and how many these are. */
  top: { pageId: string; datasetId: string } | null;
  best: number;
}

/** Larger workspaces show the folders that come first. */
export const MAX_TREE_PAGES = 10;

const log = createLogger('analytics');

/** Of pages, by their public ids. A page that can't be read counts as without answers. Never rejects. */
export async function sumSiteSubmissions(pages: readonly Pick<RankedRow, 'key'>[]): Promise<SiteSubmissions> {
  const sum: SiteSubmissions = { total: 0, target: null };
  let best = 0;
  await Promise.all(
    pages.map(async ({ key: publicId }) => {
      try {
        const page = await read<{ id?: string } | null>(`/pages/by-public-id/${encodeURIComponent(publicId)}`);
        if (!page?.id) return;
        const route = `/pages/${encodeURIComponent(page.id)}/responses/forms`;
        const { forms = [] } = await read<Partial<ResponsesForms>>(route);
        const count = forms.reduce((all, form) => all + (Number(form.count) || 0), 0);
        sum.total += count;
        if (count <= best) return;
        best = count;
        sum.target = { pageId: page.id, publicId };
      } catch {
        // The other pages still count.
      }
    }),
  );
  return sum;
}

/** The one that was published last comes first. Rejects when they can't be read. */
export async function listPublishedFolders(workspaceId: string): Promise<PublishedFolder[]> {
  const found = new Map<string, PublishedFolder>();
  let cursor: string | null | undefined;
  for (let page = 0; page < MAX_TREE_PAGES; page++) {
    const from = cursor ? `&cursor=${encodeURIComponent(cursor)}` : '';
    const route = `/workspaces/${encodeURIComponent(workspaceId)}/folders?intern=1&limit=500${from}`;
    const answer = await read<FoldersAnswer>(route);
    for (const list of [answer.myDrive, answer.public, answer.sharedWithMe]) {
      for (const folder of rehydrateInterned<PublishedFolder>(list, answer.dict)) {
        if (folder.id && !found.has(folder.id)) found.set(folder.id, folder);
      }
    }
    cursor = answer.nextCursor;
    if (!cursor) break;
  }
  return [...found.values()]
    .filter((folder) => folder.lastPublishedAt && !isSystemFolder(folder))
    .sort((a, b) => b.lastPublishedAt.localeCompare(a.lastPublishedAt));
}

/** By the folders' ids; null when the service doesn't sum them up. Never rejects. */
export async function responsesByFolder(workspaceId: string): Promise<Map<string, FolderResponses> | null> {
  try {
    const answer = await read<HubDatasets>(`/datasets/hub?workspaceId=${encodeURIComponent(workspaceId)}`);
    const records = rehydrateInterned<DatasetSummary>(answer.datasets, answer.dict);
    return sumByFolder(new Map(records.map((record) => [record.id, record])), answer.active ?? []);
  } catch (error) {
    if (statusOf(error) !== 404)
      log.warn('responses rollup failed; using the per-page reading', statusOf(error));
    return null;
  }
}

interface FoldersAnswer {
  myDrive?: unknown;
  public?: unknown;
  sharedWithMe?: unknown;
  dict?: InternedList<PublishedFolder>['dict'];
  nextCursor?: string | null;
}

function sumByFolder(
  records: ReadonlyMap<string, DatasetSummary>,
  active: readonly string[],
): Map<string, FolderResponses> {
  const folders = new Map<string, FolderResponses>();
  for (const datasetId of active) {
    const { realCount, _count, sourcePage, createdFromPageId: pageId } = records.get(datasetId) ?? {};
    const folderId = sourcePage?.folder?.id;
    const count = typeof realCount === 'number' ? realCount : (_count?.rows ?? 0);
    if (!folderId || count <= 0) continue;
    const sum = folders.get(folderId) ?? { count: 0, forms: 0, top: null, best: 0 };
    folders.set(folderId, sum);
    sum.count += count;
    sum.forms++;
    if (count > sum.best && pageId) Object.assign(sum, { best: count, top: { pageId, datasetId } });
  }
  return folders;
}

function read<Answer>(route: string): Promise<Answer> {
  return apiFetch<Answer>('GET', route, undefined, { silent: true });
}

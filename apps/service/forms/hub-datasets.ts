// The forms and quizzes of a workspace as its home screen lists them: those with answers, the latest first, and those that
// wait for the first one.
import { parentOf, segmentsOf } from '#shared/files/drive-path.ts';
import type { DatasetSummary, HubDatasets } from '#shared/responses/dataset-summary.ts';
import { fold } from '#shared/text/fold.ts';
import { sitesOf } from '../publishing/published-sites.ts';
import { folderIdOf } from '../workspaces/folder-ids.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { datasetsOf } from './form-datasets.ts';

const MOST_SHOWN = 50;

/** `owner` is sent once for all of them. */
export async function hubDatasets(
  workspace: Workspace,
  summaries: readonly DatasetSummary[],
  { query, owner }: { query: string; owner: string | null },
): Promise<HubDatasets> {
  const all = await Promise.all(summaries.map((summary) => withPage(workspace, summary)));
  const wanted = fold(query);
  const matches = ({ name, sourcePage }: DatasetSummary): boolean =>
    fold([name, sourcePage?.title, sourcePage?.filePath, owner].join(' ')).includes(wanted);
  const answered = all.filter(({ realCount }) => realCount! > 0);
  const waiting = all.filter(({ realCount }) => realCount === 0);
  const active = answered.filter(matches);
  const empty = waiting.filter(matches);
  const answersOf = (some: DatasetSummary[]) => some.reduce((sum, { realCount }) => sum + realCount!, 0);
  const idsOf = (some: DatasetSummary[]) => some.slice(0, MOST_SHOWN).map(({ id }) => id);
  return {
    datasets: [...active, ...empty].map((one) => ({ ...one, ownerRef: 0 })),
    dict: { owner: [owner && { name: owner }] },
    active: idsOf(active),
    empty: idsOf(empty),
    counts: {
      activeCount: answered.length,
      emptyCount: waiting.length,
      responses: answersOf(answered),
      matchedActive: active.length,
      matchedEmpty: empty.length,
      matchedResponses: answersOf(active),
      liveWaiting: waiting.filter(({ sourcePage }) => sourcePage?.publishStatus === 'PUBLISHED_PUBLIC').length,
    },
  };
}

async function withPage(workspace: Workspace, summary: DatasetSummary): Promise<DatasetSummary> {
  const { store } = workspace;
  const page = summary.sourcePage!;
  const [, folder] = segmentsOf(page.filePath);
  const isInFolder = parentOf(page.filePath).includes('/');
  // Whoever asks for a key names the page, which may be a folder.
  const html = page.deleted ? '' : await datasetsOf(workspace).pageText(store.relOf(page.filePath));
  return {
    ...summary,
    sourcePage: {
      ...page,
      title: /<title>([^<]*)/i.exec(html)?.[1] ?? null,
      folder: isInFolder ? { id: folderIdOf(workspace, folder!) } : null,
      // Another page may have its place by now.
      publishStatus: page.deleted ? 'DRAFT' : publishStatusOf(workspace, store.relOf(page.filePath)),
    },
  };
}

function publishStatusOf(workspace: Workspace, rel: string): string {
  const visibility = sitesOf(workspace).siteOf(rel)?.visibility;
  return visibility ? `PUBLISHED_${visibility.toUpperCase()}` : 'DRAFT';
}

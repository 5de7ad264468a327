// One row for each form or quiz of the workspace: what it is called, where its page lies, and how many have answered.

import { segmentsOf } from '#shared/files/drive-path.ts';
import type { DatasetSummary } from '#shared/responses/dataset-summary.ts';
import { decoded } from '#shared/text/decoded.ts';
import { searchedName } from '#shared/text/searched-name.ts';
import type { Translate } from '../../core/words/translate.ts';
import type { HubFile } from '../home/hub-files.ts';
import { fileStemOf, nameDashboard, named, resolveQualifiers } from './naming.ts';

export interface SubmissionRow {
  datasetId: string;
  pageId: string;
  title: string;
  /** Tells it from others of the same title. */
  qualifier: string;
  /** Test answers are told apart. */
  hasSplit: boolean;
  realCount: number;
  testCount: number;
  /** In milliseconds. */
  lastRealAt: number | null;
  createdAt: number;
  location: string;
  owner: DatasetSummary['owner'];
  filePath: string;
  pageDeleted: boolean;
  publishStatus: string | null;
  thumbnailUrl: string | null;
  /** What a search looks through. */
  haystack: string;
}

/** The hub's pages by their drive paths. */
export type HubIndex = ReadonlyMap<string, HubFile>;

export type BuildRows = (records: readonly DatasetSummary[]) => SubmissionRow[];

const LIVE = ['PUBLISHED_PUBLIC', 'PUBLISHED_PRIVATE'];

/** The page is on the web, and its form can be answered there. */
export function isLiveRow({ pageDeleted, publishStatus }: SubmissionRow): boolean {
  return !pageDeleted && LIVE.includes(publishStatus ?? '');
}

export function buildRows(records: readonly DatasetSummary[], index: HubIndex, t: Translate): SubmissionRow[] {
  const known = records.map((record) => {
    const file = fileOf(record, index);
    const location = resolveLocation(record, file);
    return { record, file, location, naming: nameDashboard(record, location, t) };
  });
  const qualifiers = resolveQualifiers(known.map(({ naming }) => naming));
  return known.map(({ record, file, location, naming }, at): SubmissionRow => {
    const { sourcePage: page, realCount, owner = null } = record;
    const hasSplit = typeof realCount === 'number';
    const rows = record._count?.rows ?? 0;
    const filePath = page?.filePath ?? '';
    const qualifier = qualifiers[at]!;
    const searched = [naming.base, qualifier, location, owner?.name?.trim(), named(record.name)];
    return {
      datasetId: record.id,
      pageId: record.createdFromPageId ?? '',
      title: naming.base,
      qualifier,
      hasSplit,
      realCount: hasSplit ? realCount : rows,
      testCount: hasSplit ? (record.testCount ?? Math.max(0, rows - realCount)) : 0,
      lastRealAt: timeOf(hasSplit ? record.lastRealResponseAt : record.lastResponseAt),
      createdAt: timeOf(record.createdAt) ?? 0,
      location,
      owner,
      filePath,
      pageDeleted: page?.deleted === true,
      publishStatus: page?.publishStatus ?? null,
      thumbnailUrl: file?.node.thumbnailUrl || null,
      haystack: searchedName(
        [...searched, named(page?.title), named(fileStemOf(filePath))].map((text) => text ?? '').join(' '),
      ),
    };
  });
}

/** Some paths are stored as they stand in addresses. */
function fileOf({ sourcePage }: DatasetSummary, index: HubIndex): HubFile | undefined {
  const path = sourcePage?.filePath ?? '';
  return index.get(path) ?? (path ? index.get(decoded(path)) : undefined);
}

/** The folder that holds the page; empty at the workspace's top. */
function resolveLocation({ sourcePage }: DatasetSummary, file: HubFile | undefined): string {
  if (file) return file.folderName ?? '';
  return decoded(
    segmentsOf(sourcePage?.filePath ?? '')
      .slice(1, -1)
      .at(-1) ?? '',
  );
}

function timeOf(text: string | null | undefined): number | null {
  const time = Date.parse(text ?? '');
  return Number.isNaN(time) ? null : time;
}

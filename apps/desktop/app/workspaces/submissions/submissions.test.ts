import { expect, test } from 'vitest';
import type { DatasetSummary } from '#shared/responses/dataset-summary.ts';
import { nameDashboard, resolveQualifiers } from './naming.ts';
import { type BuildRows, buildRows, isLiveRow } from './rows.ts';
import { groupEmptyShelf, shelfBudget, shelvesFrom, shelvesFromListing } from './shelves.ts';

const t = (key: string): string => `<${key}>`;
const form = (id: string, filePath: string, more: Partial<DatasetSummary> = {}): DatasetSummary => ({
  id,
  name: 'Feedback',
  createdFromPageId: `p-${id}`,
  sourcePage: { filePath, fileName: filePath.split('/').at(-1)!, deleted: false },
  ...more,
});
const build: BuildRows = (records) => buildRows(records, new Map(), t);
const labels = (...records: DatasetSummary[]) =>
  build(records).map(({ title, qualifier }) => [title, qualifier].filter(Boolean).join(' | '));

test('equal titles are told apart by as little as it takes', () => {
  expect(labels(form('a', 'w/Fair/x.html'), form('b', 'w/Loft/x.html'))).toEqual([
    ...['Feedback | Fair', 'Feedback | Loft'],
  ]);
  expect(labels(form('a', 'w/Fair/x-ray.html'), form('b', 'w/Fair/zoo-day.html'))).toEqual([
    ...['Feedback | X ray', 'Feedback | Zoo day'],
  ]);
  expect(labels(form('abcdefgh', 'w/Fair/x.html'), form('zyxwvuts', 'w/Fair/x.html'))).toEqual([
    ...['Feedback | #abcdef', 'Feedback | #zyxwvu'],
  ]);
  expect(labels(form('a', 'w/Fair/x.html'), form('b', 'w/Fair/x.html', { name: 'Menu' }))).toEqual([
    ...['Feedback', 'Menu'],
  ]);
});

test('a form without a name is called after its page, then its place', () => {
  const nameOf = (filePath: string, title?: string) => {
    const record = form('a', filePath, { name: '' });
    return nameDashboard({ ...record, sourcePage: { ...record.sourcePage!, title } }, '', t).base;
  };
  expect([nameOf('w/Fair/x.html', 'The fair'), nameOf('w/Fair/index.html'), nameOf('w/index.html')]).toEqual([
    ...['The fair', 'Fair', '<workspaceHub.submissions.untitled>'],
  ]);
  expect(resolveQualifiers([])).toEqual([]);
});

test('test answers don’t count where they are told apart', () => {
  const [split, whole] = build([
    form('a', 'w/a.html', { realCount: 3, _count: { rows: 5 }, lastRealResponseAt: '2026-01-02' }),
    form('b', 'w/b.html', { _count: { rows: 5 }, lastResponseAt: 'soon' }),
  ]);
  expect(split).toMatchObject({ realCount: 3, testCount: 2, lastRealAt: Date.UTC(2026, 0, 2) });
  expect(whole).toMatchObject({ realCount: 5, testCount: 0, lastRealAt: null });
});

test('a page stored as its address still finds its picture', () => {
  const node = { type: 'file', name: 'x.html', path: 'w/Spring fair/x.html', thumbnailUrl: '/t.jpg' } as const;
  const index = new Map([[node.path, { node, folderName: 'Spring fair' }]]);
  const [row] = buildRows([form('a', 'w/Spring%20fair/x.html')], index, t);
  expect(row).toMatchObject({ thumbnailUrl: '/t.jpg', location: 'Spring fair' });
});

test('a plain listing is found, sorted and counted here', () => {
  const live = (id: string, publishStatus: string, more?: Partial<DatasetSummary>) => {
    const record = form(id, `w/${id}.html`, more);
    return { ...record, sourcePage: { ...record.sourcePage!, publishStatus } };
  };
  const records = [
    form('old', 'w/old.html', { _count: { rows: 2 }, lastResponseAt: '2026-01-01' }),
    form('new', 'w/new.html', { _count: { rows: 7 }, lastResponseAt: '2026-02-01', owner: { name: 'Ada' } }),
    live('one', 'PUBLISHED_PRIVATE'),
    live('two', 'DRAFT'),
    form('upload', 'w/u.html', { kind: 'upload' }),
    form('lost', 'w/l.html', { createdFromPageId: undefined }),
  ];
  const all = shelvesFromListing(build, records, '');
  expect(all.active.map(({ datasetId }) => datasetId)).toEqual(['new', 'old']);
  expect(all.counts).toMatchObject({ activeCount: 2, emptyCount: 2, responses: 9, liveWaiting: 1 });
  const found = shelvesFromListing(build, records, 'ADA');
  expect([found.active.length, found.empty.length, found.counts.liveWaiting]).toEqual([1, 0, 1]);
  expect(found.counts).toMatchObject({ responses: 9, matchedResponses: 7 });
  const told = shelvesFrom(build, records, { active: ['old', 'gone'], empty: ['two'] }, { activeCount: 1 });
  expect(told.active.map(({ datasetId }) => datasetId)).toEqual(['old']);
  expect(told.counts.emptyCount).toBe(0);
});

test('the empty shelf says which forms are on the web, as far as that is known', () => {
  const rows = build(['a', 'b', 'c', 'd', 'e'].map((id) => form(id, `w/${id}.html`)));
  const groups = (total: number, liveTotal?: number) =>
    groupEmptyShelf(rows, isLiveRow, { total, liveTotal }).map(({ key, count }) => `${key} ${count}`);
  expect([groups(7, 3), groups(7), groups(5), groups(0), groups(2, 9)]).toEqual([
    ...[['live 3', 'draft 4'], ['all 7'], ['draft 5'], [], ['live 2']],
  ]);
});

test.each([
  [[10, 10], 6, [3, 3]],
  [[10, 1], 6, [5, 1]],
  [[2, 10], 6, [2, 4]],
  [[10, 10], 7, [4, 3]],
  [[10, 10, 10], 6, [3, 3, 0]],
  [[10], 6, [6]],
])('shelves of %j rows share %d', (sizes, cap, shown) => {
  expect(shelfBudget(sizes, cap, false)).toEqual(shown);
  expect(shelfBudget(sizes, cap, true, 8)).toEqual(sizes.map((size) => Math.min(size, 8)));
});

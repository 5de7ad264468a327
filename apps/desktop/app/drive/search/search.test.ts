/*
 * Checks the search of names and guides from the collected list to the ranked result, without a
 * screen or a service. Small trees go through the collector, which `atOnce` runs to its end, and
 * the items then go to the ranking. Scores and marked positions are held exactly, so a change of
 * the weights shows up here even where the order stays.
 */
import { expect, test } from 'vitest';
import type { TreeNode } from '#shared/files/tree-node.ts';
import { atOnce } from '../model/in-slices.ts';
import { fuzzyScore, rankItems } from './fuzzy-score.ts';
import { matchGuides } from './guide-match.ts';
import { collectSearchableItems } from './searchable-items.ts';

/**
 * Answers the key itself, so no expectation depends on a language.
 */
const t = (key: string): string => key;

/**
 * A list of children, even an empty one, makes the node a folder.
 */
function node(path: string, children?: TreeNode[]): TreeNode {
  return { name: path.split('/').at(-1)!, path, type: children ? 'folder' : 'file', children };
}

/**
 * Holds what the collector has to leave out: a dotted file, a stylesheet, and a trash both inside
 * a folder and at the top.
 */
const FOLDERS = [
  {
    name: 'Trips',
    path: 'ws/Trips',
    readOnly: true,
    tree: [
      node('ws/Trips/Japan', [node('ws/Trips/Japan/index.html'), node('ws/Trips/Japan/.notes')]),
      node('ws/Trips/.trash', [node('ws/Trips/.trash/gone.html')]),
      node('ws/Trips/my-report.html'),
      node('ws/Trips/look.css'),
    ],
  },
  { name: '.trash', path: 'ws/.trash', tree: [node('ws/.trash/old.html')] },
];
/**
 * The same path twice, which must give one row.
 */
const ROOT = [node('ws/report.html'), node('ws/report.html')];

test('the workspace is searched as people see it', () => {
  const rows = (showAll: boolean) =>
    atOnce(collectSearchableItems(FOLDERS, ROOT, showAll, t)).map(
      (item) => `${item.type} ${item.label} (${item.folderLabel}) ${item.depth} ${item.readOnly}`,
    );
  // The root's file comes first, then each folder before its contents. The main page is called
  // Japan after its folder, so its trail is "Trips" and not "Trips / Japan".
  expect(rows(false)).toEqual([
    'file report () 1 false',
    'folder Japan (Trips) 1 true',
    'file Japan (Trips) 2 true',
    'file My report (Trips) 1 true',
  ]);
  // The four rows from above, `.notes` and `look.css`. Trash and the repeated path stay out even
  // when all is shown.
  expect(rows(true)).toHaveLength(6);
});

// For "rep", the whole name gives 1000, its beginning 894 and the start of a later word 688.
// Positions belong to the text as written, even where folding changes its length, as with "İ".
test.each([
  ['', 'report', 0, []],
  ['Rep', 'rep', 1000, [0, 1, 2]],
  ['rep', 'report', 894, [0, 1, 2]],
  ['rep', 'my report', 688, [3, 4, 5]],
  ['port', 'report', 542, [2, 3, 4, 5]],
  ['rpo', 'report', 215, [0, 2, 3]],
  ['mr', 'my-report', 215.5, [0, 3]],
  ['my long', 'my_long-name', 888, [0, 1, 2, 3, 4, 5, 6]],
  ['lodz', 'Łódź', 1000, [0, 1, 2, 3]],
  ["o'b", 'O’Brien', 893, [0, 1, 2]],
  ['resume', 'Résumé.html', 889, [0, 1, 2, 3, 4, 5]],
  ['ist', 'İstanbul', 892, [0, 1, 2]],
] as const)('"%s" in "%s" scores %d', (query, text, score, indices) => {
  expect(fuzzyScore(query, text)).toEqual({ score, indices });
});

test('names come before folders and trails', () => {
  const items = atOnce(collectSearchableItems(FOLDERS, ROOT, false, t));
  const found = (query: string, limit?: number) => rankItems(items, query, limit).map(({ path }) => path);
  expect(found(' rep ')).toEqual(['ws/report.html', 'ws/Trips/my-report.html']);
  expect(found('japan')).toEqual(['ws/Trips/Japan/index.html', 'ws/Trips/Japan']);
  expect(found('rep', 1)).toHaveLength(1);
  expect(found('xyz')).toEqual([]);
  // "trips" is only in the trails, so there are no letters of a label to mark.
  expect(rankItems(items, 'trips').every(({ matchIndices }) => matchIndices.length === 0)).toBe(true);
});

test.each([
  ['fair', 'name'],
  ['harbour report', 'name'],
  ['hrep', 'letters'],
])('"%s" finds "Harbour fair report" by its %s', (query, by) => {
  const tree = [node('ws/Harbour fair report.html')];
  const items = atOnce(collectSearchableItems([{ name: 'ws', path: 'ws', tree }], ROOT, false, t));
  expect(rankItems(items, query).find(({ type }) => type === 'file')?.foundBy).toBe(by);
});

// "star" merely begins a keyword, which gives 3 of the 10 points needed. The question needs 6 and
// gets 17: 10 for "restore" and 7 for its length.
test.each([
  ['t', []],
  ['star', []],
  ['how do I restore a page?', ['trash']],
  ['bookmark', ['starred']],
  ['quarterly figures', []],
])('"%s" asks for the guides %j', (query, places) => {
  expect(matchGuides(query).map(({ place }) => place)).toEqual(places);
});

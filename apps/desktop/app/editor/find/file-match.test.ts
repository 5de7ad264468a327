/*
 * Checks the search for files by name on small trees: which files are listed, how each kind of
 * match scores, which letters are marked and what is offered first. The trees go through
 * flattenFiles, so the scores rest on the paths that it builds.
 */
import { expect, test } from 'vitest';
import type { TreeNode } from '#shared/files/tree-node.ts';
import { bestFiles, flattenFiles, highlightMatch, scoreMatch } from './file-match.ts';

const file = (path: string): TreeNode => ({ type: 'file', name: path.split('/').at(-1)!, path });
const folder = (name: string, ...children: TreeNode[]): TreeNode => ({ type: 'folder', name, children });

/**
 * An empty folder and a file without a path are in it to be left out.
 */
const FILES = flattenFiles([
  {
    name: 'Clients',
    tree: [
      folder('Acme', folder('Offers', file('ws/Clients/Acme/Offers/Budget.html'))),
      file('ws/Clients/plan.html'),
      folder('Empty'),
      { type: 'file', name: 'no-path.html' },
    ],
  },
]);

test('every file that can be opened is listed with its way down from the top folder', () => {
  expect(FILES.map(({ folderName, relativePath }) => [folderName, relativePath])).toEqual([
    ['Clients', 'Acme/Offers/Budget.html'],
    ['Clients', 'plan.html'],
  ]);
});

// One row for each rank, against Acme/Offers/Budget.html. "bgt" fits the name with gaps, while
// "acbud" needs the whole path: "ac" from Acme, "bud" from Budget.
test.each([
  ['budget.HTML', 100],
  ['bud', 80],
  ['get', 60],
  ['client', 50],
  ['offers', 45],
  ['bgt', 40],
  ['acbud', 30],
  ['büdgét', 100],
  ['xyz', -1],
])('%s scores %i', (query, score) => {
  expect(scoreMatch(FILES[0]!, query)).toBe(score);
});

test.each([
  ['ws/Plans/budget-plan-2026.html', 'Budget plan 2026', 100],
  ['ws/Plans/Q3_report.html', 'q3 rep', 80],
  ['ws/Plans/summer-party/notes.txt', 'summer party', 45],
  ['ws/Plans/summer-party/index.html', 'Summer party', 100],
  ['ws/Plans/Über uns.html', 'uber-uns', 100],
  ['ws/Plans/Anna’s wedding.html', "Anna's wedding", 100],
  ['ws/Plans/2025–2026.html', '2025 - 2026', 100],
  ['ws/Plans/Straßenfest-im-Mai.html', 'strassenfest im', 80],
  ['ws/Plans/Łódź.html', 'lodz', 100],
  ['ws/Plans/预算_2026.html', '预算 2026', 100],
  ['ws/Plans/summer-party/guest-list.html', 'summer party guest', 45],
])('%s is found by the name that people read: "%s"', (path, query, score) => {
  // Drops the first two parts and turns the rest round, so that the folders are wrapped about the
  // file from the innermost outwards.
  const [name, ...above] = path.split('/').slice(2).reverse();
  const tree = above.reduce<TreeNode>((inner, folderName) => folder(folderName, inner), {
    ...file(path),
    name: name!,
  });
  expect(scoreMatch(flattenFiles([{ name: 'Plans', tree: [tree] }])[0]!, query)).toBe(score);
});

// A letter that is not found holds up those after it: "xb" waits for x and marks nothing, while
// "abc" has marked a and b before c is missing.
test.each([
  ['Budget', 'bgt', '[B]ud[g]e[t]'],
  ['Budget', '', 'Budget'],
  ['ab', 'abc', '[a][b]'],
  ['ab', 'xb', 'ab'],
])('%s with "%s" shows as %s', (text, query, shown) => {
  const runs = highlightMatch(text, query).map((run) => (run.isMatch ? `[${run.text}]` : run.text));
  expect(runs.join('')).toBe(shown);
});

test('the better match stands first', () => {
  expect(bestFiles(FILES, 'pl', 5).map(({ name }) => name)).toEqual(['plan.html']);
  // Blanks count as no query, so the order of the tree stands.
  expect(bestFiles(FILES, '  ', 1).map(({ name }) => name)).toEqual(['Budget.html']);
});

// A folder of 20,000 pages: how long it takes until it is listed, and until it is listed again after a look elsewhere.
// The reference is the parsing of the folder as the workspace answers it.
import type { TreeNode } from '#shared/files/tree-node.ts';
import { folderRowToImported } from '../model/folder-entry.ts';
import { type DriveTreeInput, sortItems } from '../model/listings.ts';
import { destinationItems } from './destination-listing.ts';

const COUNT = 20_000;

function pages(): TreeNode[] {
  const permissions = { read: true, write: true, create: true, move: true, delete: true };
  return Array.from({ length: COUNT }, (_, place) => ({
    name: `Letter ${place}.html`,
    type: 'file',
    path: `ws/Archive/Letter ${place}.html`,
    size: place,
    updatedAt: 1.7e12 + ((place * 7919) % COUNT) * 60_000,
    permissions,
  }));
}

function listed(tree: TreeNode[]): number {
  const folder = { ...folderRowToImported({ name: 'Archive', slug: 'Archive' }, 'ws'), tree };
  const input: DriveTreeInput = {
    wsSlug: 'ws',
    folders: [folder],
    rootFiles: [],
    showAll: false,
    sharedRoots: [],
    sharedTrees: new Map(),
  };
  const query = { dest: 'files', folderPath: 'ws/Archive', input, recentPaths: [], starredPaths: [] };
  return sortItems(destinationItems(query), 'updated', -1).length;
}

/** The middle of several runs, in milliseconds. */
function timeOf(run: () => unknown): number {
  const times = Array.from({ length: 9 }, () => {
    const began = performance.now();
    run();
    return performance.now() - began;
  });
  return times.sort((a, b) => a - b)[4]!;
}

const answer = JSON.stringify(pages());

export const measures = [
  {
    name: 'a folder of 20,000 pages is listed, all slices together, ms',
    async run() {
      const trees = Array.from({ length: 9 }, pages);
      return {
        ours: timeOf(() => listed(trees.pop()!)),
        reference: timeOf(() => JSON.parse(answer)),
        aim: { under: 100 },
      };
    },
  },
  {
    name: 'the same folder once more, ms',
    async run() {
      const tree = pages();
      return {
        ours: timeOf(() => listed(tree)),
        reference: timeOf(() => JSON.parse(answer)),
        aim: { under: 50 },
      };
    },
  },
];

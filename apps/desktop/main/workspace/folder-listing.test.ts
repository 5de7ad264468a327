/*
 * Builds small real folders in the system's temporary directory and checks what a listing leaves
 * out: names that are refused, and entries beyond its limit. Trees are compared as one line of
 * text, so each case shows order, nesting and unlisted folders together.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { expect, test } from 'vitest';
import { LOCAL_KEY_RULES } from '#shared/files/local-key.ts';
import type { TreeNode } from '#shared/files/tree-node.ts';
import { countUnshown, listFolder } from './folder-listing.ts';

// Windows allows neither "?" nor ":" in a file name, so these files couldn't be made there.
test.skipIf(process.platform === 'win32')(
  'files that no list can show are counted, hidden ones aren’t',
  async () => {
    const folder = mkdtempSync(join(tmpdir(), 'lx-unshown-'));
    for (const name of ['Plan.html', 'Why us?.html', 'Standup 10:30.html', '.hidden?'])
      writeFileSync(join(folder, name), '');
    // The name with the leading dot is dropped before names are judged, so its "?" doesn't count.
    expect(await countUnshown(folder, LOCAL_KEY_RULES)).toEqual({ unshown: 2, beyond: 0 });
    expect(await countUnshown(join(folder, 'none'), LOCAL_KEY_RULES)).toEqual({ unshown: 0, beyond: 0 });
    rmSync(folder, { recursive: true });
  },
);

// With room for 9, the top takes 3 and the next level 4. The 2 left are too few for the three
// files in "2019", but hold "2020".
test.each([
  // Upper levels first, and a folder that doesn't fit leaves its room to smaller ones.
  [99, 'Archive[2019[index.html x y] 2020[a b]] Plan[media[1] index.html] z'],
  [9, 'Archive[2019 2020[a b]] Plan[media index.html] z'],
  [7, 'Archive[2019 2020] Plan[media index.html] z'],
  [5, 'Archive[2019 2020] Plan z'],
  // With its first file alone, "Plan" would pass for that page.
  [4, 'Archive Plan z'],
  [2, 'Archive Plan'],
  [2, 'Archive Plan z', { isWhole: true }],
  [7, 'Archive[2019 2020] Plan[media index.html] z', { isWhole: true }],
])(
  'with room for %i entries, each folder is listed whole or not at all: %s',
  async (most, expected, wish?: { isWhole: boolean }) => {
    const root = mkdtempSync(join(tmpdir(), 'lx-levels-'));
    const files = ['z', 'Plan/index.html', 'Plan/media/1', 'Archive/2019/index.html', 'Archive/2019/x'];
    for (const file of [...files, 'Archive/2019/y', 'Archive/2020/a', 'Archive/2020/b']) {
      mkdirSync(dirname(join(root, file)), { recursive: true });
      writeFileSync(join(root, file), '');
    }
    // Brackets appear wherever `children` is set, so an empty listed folder would differ from an
    // unlisted one.
    const told = (nodes: readonly TreeNode[]): string =>
      nodes.map(({ name, children }) => name + (children ? `[${told(children)}]` : '')).join(' ');
    // Depth 9 exceeds the three levels here, so only `most` limits the result.
    expect(told(await listFolder(root, '', 9, most, LOCAL_KEY_RULES, wish))).toBe(expected);
    rmSync(root, { recursive: true });
  },
);

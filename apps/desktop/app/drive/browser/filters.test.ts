/*
 * Runs one list of fourteen file names through each type filter and compares what is left, joined
 * in list order, so that a missing, extra or displaced name fails the case.
 */
import { expect, test } from 'vitest';
import { kindOf } from '#shared/files/file-kind.ts';
import type { DriveItem } from '../model/drive-item.ts';
import type { DriveTreeInput } from '../model/listings.ts';
import { filtered, NO_FILTERS, type TypeFilter } from './filters.ts';

const NAMES =
  'Plan.html Notes.html a.docx b.doc c.odt d.rtf e.pptx f.odp g.xlsx h.csv i.png j.heic k.pdf l.txt'.split(' ');
const items = NAMES.map((name) => ({ name, path: `ws/${name}`, type: 'file', kind: kindOf({ name }) }));
/**
 * Only Notes.html has a pageKind here, so it counts as a doc; Plan.html is not in the tree and
 * falls back to page.
 */
const tree = { folders: [], sharedTrees: new Map(), rootFiles: [{ path: 'ws/Notes.html', pageKind: 'doc' }] };

test.each<[TypeFilter, string]>([
  ['doc', 'Notes.html a.docx b.doc c.odt d.rtf'],
  ['slides', 'e.pptx f.odp'],
  ['sheet', 'g.xlsx h.csv'],
  ['image', 'i.png j.heic'],
  ['page', 'Plan.html'],
  ['other', 'k.pdf l.txt'],
])('the filter “%s” has %s, whichever program wrote them', (type, names) => {
  const shown = filtered(
    items as unknown as DriveItem[],
    { ...NO_FILTERS, type },
    tree as unknown as DriveTreeInput,
  );
  expect(shown.map(({ name }) => name).join(' ')).toBe(names);
});

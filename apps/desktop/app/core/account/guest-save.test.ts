/*
 * Checks by tables when a guest has work worth keeping, which files count as pages, and which
 * signals bring up the offer. A row gives only the fields that differ, spread over a base state in
 * the test's body. The functions take times and states as arguments, so no clock or browser is
 * needed.
 */
import { expect, test } from 'vitest';
import type { TreeNode } from '#shared/files/tree-node.ts';
import {
  type GuestOffer,
  type GuestSignal,
  type GuestWork,
  guestHasWork,
  guestPageCount,
  MIN_AWAY_MS,
  SETTLE_MS,
  shouldOffer,
} from './guest-save.ts';

const stream = { streamOpen: true, fileOpen: true };

// The order of the rules shows in two cancelled rows: an earlier page wins over the cancelled
// build, while an open page doesn't, because `fileOpen` counts only when no stream is open.
test.each<[string, boolean, Partial<GuestWork>]>([
  ['somebody with an account', false, { isGuest: false, pagesMade: 3 }],
  ['a page made earlier', true, { pagesMade: 1, ...stream, streamDone: { failCode: 'cancelled' } }],
  ['an open page', true, { fileOpen: true }],
  ['nothing', false, {}],
  ['a build that runs', true, { ...stream, streamBuilding: true }],
  ['a choice of designs', false, { ...stream, streamBuilding: true, choosingDesign: true }],
  ['a cancelled build over an open page', false, { ...stream, streamDone: { failCode: 'cancelled' } }],
  ['a build that failed', false, { ...stream, streamDone: { failed: true } }],
  ['a build that failed and left a page', true, { ...stream, streamDone: { failed: true, openPath: 'a/b' } }],
  ['a finished build', true, { ...stream, streamDone: {} }],
])('%s: work is %s', (_what, hasWork, state) => {
  expect(guestHasWork({ isGuest: true, streamOpen: false, fileOpen: false, ...state })).toBe(hasWork);
});

test('counts the pages that hold something, outside the system folders', () => {
  const page = (name: string, size?: number) => ({ name, type: 'file', size }) as TreeNode;
  const folder = (name: string, ...children: TreeNode[]) => ({ name, type: 'folder', children }) as TreeNode;
  // Two pages count: "B.HTM", as the ending may be in capitals, and "d.html", whose unknown size
  // isn't taken for 0. The empty "index.html", the picture and whatever has a dotted name at any
  // level drop out.
  const trees = [
    {
      name: 'a',
      tree: [page('index.html', 0), page('B.HTM', 10), folder('c', page('d.html')), page('e.png', 9)],
    },
    { name: 'b', tree: [folder('.trash', page('x.html', 5)), page('.y.html', 5)] },
    { name: '.data', tree: [page('z.html', 5)] },
  ];
  expect(guestPageCount(trees)).toBe(2);
});

test.each<[GuestSignal, Partial<GuestOffer>, boolean]>([
  ['stay', { offered: true }, true],
  ['stay', { armed: false }, false],
  ['stay', { busy: true }, false],
  ['intent', { armedForMs: SETTLE_MS - 1 }, false],
  ['intent', { armedForMs: SETTLE_MS }, true],
  ['intent', { offered: true }, false],
  ['intent', { device: 'touch' }, false],
  ['return', { device: 'touch', awayMs: MIN_AWAY_MS }, true],
  ['return', { device: 'touch' }, false],
  ['return', { awayMs: MIN_AWAY_MS }, false],
])('"%s" with %j offers: %s', (signal, state, isOffered) => {
  // Ready for "intent" as it stands, so a row that expects false for that signal shows the one
  // field that blocks it.
  const ready: GuestOffer = {
    armed: true,
    busy: false,
    device: 'pointer',
    offered: false,
    armedForMs: SETTLE_MS,
  };
  expect(shouldOffer(signal, { ...ready, ...state })).toBe(isOffered);
});

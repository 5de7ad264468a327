/*
 * Runs block commands, undo, redo and a colleague's incoming version over a text of several
 * hundred blocks, and checks both the outcome and the cost. Each test opens a page, starts
 * counting removals just before the step under test, and then compares text and count. The count
 * has to be 0: no block may go while an end of the selection stands directly in their parent.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { CommandName } from '#shared/frame/toolbar-action.ts';
import { applyToolbarAction } from '../../editing/toolbar/dispatcher.ts';
import { openPage } from '../../editing/written-page.ts';
import { installNewContent } from '../collaboration/new-content.ts';
import { performRedo, performUndo } from '../history/undo-history.ts';

/**
 * More than the 300 children from which settleChildren puts the selection aside; with fewer, that
 * path would not run.
 */
const LINES = 400;
const lines = (tag: string, write = (i: number) => `line ${i}`) =>
  Array.from({ length: LINES }, (_, i) => `<${tag} data-lumivex-ele-id="e${i}">${write(i)}</${tag}>`).join('');

// The spy sits on the shared prototype and would otherwise count on into the next test.
afterEach(() => vi.restoreAllMocks());

/** How many of an element's children went while the selection ended between them: each takes as long as there are others. */
function countSlow(parent: Element): () => number {
  const remove = Element.prototype.remove;
  let slow = 0;
  vi.spyOn(Element.prototype, 'remove').mockImplementation(function (this: Element) {
    const { anchorNode, focusNode } = getSelection()!;
    // Asked before the removal, since afterwards the element has no parent. An end inside a text
    // has that text as its node and does not count.
    if (this.parentElement === parent && [anchorNode, focusNode].includes(parent)) slow++;
    remove.call(this);
  });
  return () => slow;
}

test.each([
  ['setBlockType', 'h2'],
  ['insertUnorderedList', ''],
  ['justifyCenter', ''],
])('%s on a long text is undone and redone at one go, and all stays selected', (command, value) => {
  const marked = (i: number) => (i ? (i < LINES - 1 ? `line ${i}` : `line ${i}^`) : `^line ${i}`);
  const page = openPage(lines('p', marked));
  const before = page.shown();
  applyToolbarAction({ command: command as CommandName, value });
  const after = page.shown();
  expect(after).not.toBe(before);
  const slow = countSlow(page.tab);
  performUndo();
  expect(page.shown()).toBe(before);
  performRedo();
  expect([page.shown(), slow()]).toEqual([after, 0]);
});

test('whoever writes in a long text goes on at their letter when a colleague makes headings of all of it', async () => {
  installNewContent();
  const page = openPage(lines('p', (i) => (i === 200 ? 'li^ne 200' : `line ${i}`)));
  const [before, after] = page.tab.parentElement!.outerHTML.split(page.tab.innerHTML);
  const slow = countSlow(page.tab);
  // The ids stay the same but p becomes h2, so settleNode refuses each pair and every block is
  // exchanged.
  page.hear('set-content', `<body>${before}${lines('h2')}${after}</body>`, { seq: 1 });
  await userEvent.keyboard('x');
  expect([page.tab.querySelectorAll('h2').length, slow()]).toEqual([LINES, 0]);
  expect(page.tab.children[200]!.textContent).toBe('lixne 200');
});

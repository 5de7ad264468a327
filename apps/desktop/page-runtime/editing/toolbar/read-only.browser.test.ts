/*
 * Checks toolbar commands on a paragraph that is selected but not open for writing, once while the
 * page is read-only and once while it may be changed. Both tests start from the same helper, which
 * empties the list of posted messages, so what is found there later comes from the commands. The
 * read-only state and the undo stack are shared by the whole module graph and outlive a single
 * test.
 */
import { expect, onTestFinished, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { CommandName } from '#shared/frame/toolbar-action.ts';
import { setReadOnlyState } from '../../core/frame/frame-state.ts';
import { performUndo, undoManager } from '../../core/history/undo-history.ts';
import { selectElementForEdit } from '../../core/selection/element-selection.ts';
import { stopTextEditing } from '../session/text-session.ts';
import { openPage, type WrittenPage } from '../written-page.ts';
import { applyToolbarAction } from './dispatcher.ts';

/** A page in which nobody writes, with its paragraph selected. */
function openSelected(): WrittenPage {
  const page = openPage('<p>^one^</p><p>two</p>');
  stopTextEditing();
  selectElementForEdit(page.tab.querySelector('p')!);
  // Opening and selecting may post messages of their own, which would spoil the check for
  // operations.
  page.posted.length = 0;
  return page;
}

test('a page that can only be read keeps its look, whatever the bars and keys ask for', async () => {
  const page = openSelected();
  const first = page.shown();
  setReadOnlyState(true, 'offline');
  // The state is taken back even when an expectation fails, or the next test would start on a
  // locked page.
  onTestFinished(() => setReadOnlyState(false, 'offline'));
  const commands = [
    ...['bold', 'insertUnorderedList', 'insertOrderedList', 'indent', 'outdent', 'justifyRight'],
    ...['insertHorizontalRule', 'removeFormat'],
  ];
  for (const command of commands) applyToolbarAction({ command: command as CommandName });
  applyToolbarAction({ command: 'foreColor', value: '#cc0000' });
  applyToolbarAction({ command: 'docWatermark', value: 'Draft' });
  await userEvent.keyboard('{Control>}b{/Control}');
  expect(page.shown()).toBe(first);
  // The watermark is looked for on the parent of the tab, which the markup compared above does not
  // include.
  expect(page.tab.parentElement!.hasAttribute('data-lx-watermark')).toBe(false);
  expect(page.posted.filter(({ channel }) => channel === 'operation')).toEqual([]);
});

test('a line that is put below a selected paragraph is told and can be taken back', () => {
  const page = openSelected();
  applyToolbarAction({ command: 'insertHorizontalRule' });
  expect(page.tab.querySelectorAll('hr')).toHaveLength(1);
  // One entry on the stack means that a single undo must remove the line again.
  expect(undoManager.undoStack).toHaveLength(1);
  performUndo();
  expect(page.tab.querySelectorAll('hr')).toHaveLength(0);
});

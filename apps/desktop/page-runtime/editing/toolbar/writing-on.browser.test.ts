// On a web page, whoever puts something in or chooses a format while they write goes on writing where they were.
import { beforeEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { CommandName } from '#shared/frame/toolbar-action.ts';
import { performUndo } from '../../core/history/undo-history.ts';
import { assignIdsToDescendants } from '../../core/identity/element-ids.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';
import { openFrame, type TestFrame } from '../../core/test-frame.ts';
import { handleMediaCommand } from '../../documents/media/media-commands.ts';
import { startTextEditing, stopTextEditing } from '../session/text-session.ts';
import { insertPageBlock, insertRule } from '../tables/page-block.ts';
import { openPage } from '../written-page.ts';
import { applyToolbarAction } from './dispatcher.ts';

/**
 * Opened anew before each test, so no test sees the page of another.
 */
let frame: TestFrame;

beforeEach(() => {
  openPage('');
  stopTextEditing();
  frame = openFrame('<main><p>onetwo</p><p>three</p></main>');
  assignIdsToDescendants(document.body);
  const line = frame.at('p') as HTMLElement;
  startTextEditing(line);
  // Offset 3 puts the caret between "one" and "two", where later letters show whether writing went
  // on in the same place.
  getSelection()!.collapse(line.firstChild, 3);
});

/**
 * Shows each child of the main part as its tag and its words, so order and text are compared
 * together.
 */
const lines = () => [...frame.at('main').children].map((el) => `${el.localName}: ${el.textContent}`);

test.each([
  ['insertHorizontalRule', 'hr', insertRule],
  ['insertImage', 'img', handleMediaCommand],
  ['insertVideo', 'video', handleMediaCommand],
])('%s', async (command, tag, run) => {
  run({ command: command as CommandName, value: 'a.mp4' });
  // The element may be put in after the call has returned, so typing waits until it is selected.
  await expect.poll(() => selectedElement?.localName).toBe(tag);
  // One letter: several that come slowly are taken back one by one.
  await userEvent.keyboard('+');
  // The letter goes to the old caret although the new element is selected, and the paragraph is
  // not split: the element stands behind it.
  expect(lines()).toEqual(['p: one+two', `${tag}: `, 'p: three']);
  stopTextEditing();
  // Two steps are taken back, the letter and then the element.
  performUndo();
  performUndo();
  expect(lines()).toEqual(['p: onetwo', 'p: three']);
});

test.each([
  ['bold', ''],
  ['fontSize', '20px'],
  ['foreColor', '#ff0000'],
  ['removeFormat', ''],
  ['justifyRight', ''],
  ['createLink', 'https://a.test'],
])('%s at a bare caret leaves no words chosen, which the next letter would replace', async (command, value) => {
  // The typed words begin and end with a space. Had the command left "onetwo" chosen, the first
  // space would have replaced it.
  applyToolbarAction({ command: command as CommandName, value });
  await userEvent.keyboard(' and ');
  expect(lines()).toEqual(['p: one and two', 'p: three']);
});

test('a table begins with its first cell, and a press on what was put in is no wish to write elsewhere', async () => {
  insertPageBlock({ command: 'insertTable', value: '1x2' });
  // The letters go into the first cell and not back to the paragraph, unlike with a rule or a
  // picture.
  await userEvent.keyboard('and');
  expect(lines()).toEqual(['p: onetwo', 'table: and', 'p: three']);
  insertRule({ command: 'insertHorizontalRule' });
  // After the press, the x may not appear in the cell where the caret was, nor anywhere else.
  dispatchEvent(new PointerEvent('pointerdown'));
  await userEvent.keyboard('x');
  expect(lines()).toEqual(['p: onetwo', 'table: and', 'hr: ', 'p: three']);
});

/*
 * Drives the insert commands and picture tools against a page opened from markup in a real
 * browser, where `^` stands for the caret. Each test hands an action to `handleMediaCommand` or to
 * an entry of `PICTURE_COMMANDS`, then reads the page's DOM. Insertions are awaited before
 * anything is typed, because the typed letters show where the caret or the focus has landed. Tests
 * that undo compare the markup with its start, leaving out the caret mark.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { CommandName } from '#shared/frame/toolbar-action.ts';
import { performUndo, undoManager } from '../../core/history/undo-history.ts';
import { selectElementForEdit } from '../../core/selection/element-selection.ts';
import { h, tkRoot } from '../../core/tool-kit/tool-elements.ts';
import { openPage } from '../../editing/written-page.ts';
import { handleMediaCommand } from './media-commands.ts';
import { PICTURE_COMMANDS } from './picture-tools.ts';

/** Where the line with the caret stands, the command, and what is in the document when two words have been typed. */
test.each([
  ['an empty line', '<p>^<br></p><h2>Next</h2>', 'insertImage', 'a.png', ['', 'on', 'Next']],
  ['a line', '<p>one^</p><p>two</p>', 'insertVideo', 'a.mp4', ['one', '', 'on', 'two']],
  [
    'a line before an empty one',
    '<p>one^</p><p><br></p><p>two</p>',
    'insertAudio',
    'a.mp3',
    ['one', '', 'on', 'two'],
  ],
])('behind %s, what was put in is followed by a line to write in', async (_, start, command, value, lines) => {
  const page = openPage(start);
  handleMediaCommand({ command: command as CommandName, value });
  await vi.waitFor(() => expect(page.tab.querySelector('img, video, audio')).not.toBeNull());
  await userEvent.keyboard('on');
  // Media has no text, so its block shows up as ''. In the third row the empty line that was
  // already there receives the typing: three paragraphs become four blocks, not five.
  expect([...page.tab.children].map((el) => el.textContent)).toEqual(lines);
  // One step takes back the typed letters, the other the insertion.
  performUndo();
  performUndo();
  expect(page.shown().replace('^', '')).toBe(start.replace('^', ''));
});

const CODE = JSON.stringify({
  url: 'https://a.example/',
  html: '<div data-lx-qr contenteditable="false">code</div>',
});

test.each([
  ['insertImage', 'a.png', 'b^', 'b<img>on'],
  ['insertImage', 'a.png', '^<br>', '<img>on'],
  ['insertQrCode', CODE, '^<br>', '<div>code</div>on'],
  ['insertQrCode', CODE, '<p>b^</p>', '<p>b</p><div>code</div>on'],
])(
  '%s of %s puts it into the cell of a table in which the person writes: %s',
  async (command, value, cell, filled) => {
    const page = openPage(`<table><tbody><tr><td>a</td><td>${cell}</td></tr></tbody></table><p>c</p>`);
    const before = page.shown().replace('^', '');
    handleMediaCommand({ command: command as CommandName, value });
    await vi.waitFor(() => expect(page.tab.querySelector('img, [data-lx-qr]')).not.toBeNull());
    await userEvent.keyboard('on');
    const [, written] = page.tab.querySelectorAll('td');
    // Attributes are stripped, so only tags, text and their order count: `<div data-lx-qr …>` is
    // compared as `<div>`.
    expect(written!.innerHTML.replace(/<(\w+)[^>]*>/g, '<$1>')).toBe(filled);
    // Still the table and the paragraph behind it: nothing was put beside the table.
    expect(page.tab.children).toHaveLength(2);
    performUndo();
    performUndo();
    expect(page.shown().replace('^', '')).toBe(before);
  },
);

test.each(['svg', 'figure'])(
  'with a drawn sign selected (%s), a picture comes right behind it',
  async (selected) => {
    const page = openPage(
      '<p>one</p><figure><svg viewBox="0 0 9 9"><circle r="9"/></svg></figure><p>Dear all,</p><p>Yours^</p>',
    );
    // The caret stands in the last paragraph, so a picture behind the figure shows that the
    // selection decides the place.
    selectElementForEdit(page.tab.querySelector<HTMLElement>(selected)!);
    handleMediaCommand({ command: 'insertImage', value: 'a.png' });
    await vi.waitFor(() => expect(page.tab.querySelector('img')).not.toBeNull());
    expect(page.tab.querySelector('figure + p > img')).not.toBeNull();
    expect(page.tab.querySelector('figure > svg')).not.toBeNull();
  },
);

test('a film that arrives while somebody writes a comment leaves them there', async () => {
  const page = openPage('<p>one^</p>');
  const comment = tkRoot('lxk-pop', 'comment-popover');
  const field = comment.appendChild(h('textarea'));
  document.body.append(comment);
  field.focus();
  await userEvent.keyboard('Wh');
  handleMediaCommand({ command: 'insertVideo', value: 'a.mp4' });
  await vi.waitFor(() => expect(page.tab.querySelector('video')).not.toBeNull());
  // The keys go wherever the focus is. "Why?" is complete only if the insertion gave the focus
  // back to the field.
  await userEvent.keyboard('y?');
  expect([field.value, page.tab.textContent]).toEqual(['Why?', 'one']);
  comment.remove();
});

test('a picture is swapped only while it is the one that was meant', () => {
  const page = openPage('<p>a^<img id="x" alt="" src="../old.png"></p>');
  const picture = page.tab.querySelector('img')!;
  const swap = (was: string, src: string) =>
    PICTURE_COMMANDS.imageSwapSrc!({
      command: 'imageSwapSrc',
      value: JSON.stringify({ selector: '#x', was, src, label: 'Draw' }),
    });
  swap('other.png', 'late.png');
  expect(picture.getAttribute('src')).toBe('../old.png');
  // The same file as `../old.png`, written as a whole address: the two are compared after
  // resolving, so the swap goes ahead.
  swap(new URL('../old.png', document.baseURI).href, 'new.png');
  expect(picture.getAttribute('src')).toContain('new.png');
});

test('looking at what can be adjusted changes nothing of a picture', () => {
  const page = openPage('<p>a^<img id="x" alt="" src="a.png" style="filter: grayscale(1); opacity: .8"></p>');
  const before = page.shown();
  PICTURE_COMMANDS.imageAdjust!({ command: 'imageAdjust', target: '#x' });
  const card = document.querySelector<HTMLElement>('.ap-card')!;
  const slider = card.querySelector('input')!;
  // The first slider is the opacity. It ends at the value it began with, so closing must put back
  // the handwritten filter and opacity and leave no undo step.
  for (const value of ['50', '100']) {
    slider.value = value;
    slider.dispatchEvent(new InputEvent('input'));
  }
  card.querySelector<HTMLElement>('.lxk-primary')!.click();
  expect(page.shown().replace('^', '')).toBe(before.replace('^', ''));
  expect(undoManager.undoStack).toEqual([]);
});

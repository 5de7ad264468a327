/*
 * Checks in a real browser where the insert caret stands and what is written there. Each test
 * starts from the same two paragraphs or puts its own markup into body, sets the caret by a click
 * or by `setInsertCaret`, then types or runs a command and compares the resulting page. Caret,
 * text session and insert spaces are module state that outlives a test, so the setup clears the
 * first two and the slide test gives back the third.
 */
import { beforeEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { CommandName } from '#shared/frame/toolbar-action.ts';
import { setDocShellOn } from '../../core/frame/frame-state.ts';
import { undoManager } from '../../core/history/undo-history.ts';
import { selectElementForEdit } from '../../core/selection/element-selection.ts';
import { editingElement } from '../session/editing-state.ts';
import { stopTextEditing } from '../session/text-session.ts';
import { applyToolbarAction } from '../toolbar/dispatcher.ts';
import { openPage, type WrittenPage } from '../written-page.ts';
import { clearInsertCaret, gapInsertTarget, insertCaretRange, setInsertCaret } from './insert-caret.ts';
import { bestInsertCaretRange } from './insert-caret-place.ts';
import { normalizeCanvasInsert, provideInsertSpaces } from './inserted-blocks.ts';

let page: WrittenPage;
const bar = () => document.querySelector<HTMLElement>('[data-veskarune-overlay="insert-caret"]');
const main = () => document.querySelector('main')!;
/**
 * Drops only these four attributes; others, such as `data-lx-list`, stay and are compared.
 */
const bare = () => main().innerHTML.replace(/ (data-lumivex-ele-id|style|class|contenteditable)="[^"]*"/g, '');

/** Two paragraphs with 40 px between them, 300 px wide; the second is followed by nothing. */
beforeEach(() => {
  page = openPage('');
  stopTextEditing();
  setDocShellOn(false);
  // The first paragraph covers y 0 to 20, the second 60 to 80, both x 50 to 350.
  document.body.innerHTML =
    '<main style="position: absolute; left: 50px; top: 0; width: 300px; height: 300px"><p style="margin: 0; height: 20px">one</p><p style="margin: 40px 0 0; height: 20px">two</p></main>';
  page.posted.length = 0;
  clearInsertCaret();
});

test('a point has a gap only between blocks', () => {
  const [one, two] = main().children as unknown as [Element, Element];
  const at = (x: number, y: number) => gapInsertTarget(x, y);
  expect(at(100, 10)).toBe(null);
  // The nearest centre decides: y 30 is 20 px from the first centre (10) and 40 from the second
  // (70). At y 50 it is the other way round.
  expect(at(100, 30)).toEqual({ ref: one, after: true });
  expect(at(100, 50)).toEqual({ ref: two, after: false });
  expect(at(100, 200)).toEqual({ ref: two, after: true });
  // With one block left there is no gap to choose, whatever the point.
  two.remove();
  expect(at(100, 50)).toBe(null);
});

test('who clicks between two blocks and types begins a paragraph there', async () => {
  await userEvent.click(main(), { position: { x: 100, y: 40 } });
  // The click handler sets the caret in a timer of its own; this later one lets it run first.
  await new Promise((done) => setTimeout(done));
  const { top, bottom } = bar()!.getBoundingClientRect();
  // The bar is 18 px high around the middle of 20 and 60, so it reaches from 31 to 49.
  expect(top).toBeGreaterThan(20);
  expect(bottom).toBeLessThan(60);
  expect(bestInsertCaretRange()).toBe(insertCaretRange);
  await userEvent.keyboard('Hi');
  expect(bare()).toBe('<p>one</p><p>Hi</p><p>two</p>');
  expect(bar()!.style.display).toBe('none');
  const inserted = page.posted.filter(({ payload }) => payload?.type === 'elementInsert');
  expect(inserted.map(({ payload }) => payload.childIndex)).toEqual([1]);
});

test('loose words with code among them stay together', async () => {
  document.body.innerHTML = 'Some bare words with <tt>code</tt> and more.<p>two</p>';
  setInsertCaret(20, 15, document.body);
  await userEvent.keyboard('Hi');
  const text = document.body.textContent;
  expect(text).toContain('Some bare words with code and more.');
  expect(text).toContain('Hi');
});

test('who clicks on an empty page and types has written its first paragraph', async () => {
  // Blank text and scripts count as nothing, so the paragraph is prepended to body without a gap.
  document.body.innerHTML = '\n<script></script>';
  await userEvent.click(document.documentElement, { position: { x: 100, y: 100 } });
  await new Promise((done) => setTimeout(done));
  expect(bar()!.style.display).toBe('block');
  await userEvent.keyboard('Hi');
  expect(document.body.querySelector('p')!.textContent).toBe('Hi');
});

test('a paragraph in which nothing was written never was', async () => {
  setInsertCaret(100, 200);
  await userEvent.keyboard('{Enter}');
  expect(editingElement?.localName).toBe('p');
  expect(main().children).toHaveLength(3);
  stopTextEditing();
  // The empty paragraph is undone in a timer after blur, hence the poll. The redo entry is dropped
  // too, so redo can't bring it back.
  await expect.poll(bare).toBe('<p>one</p><p>two</p>');
  expect([undoManager.undoStack, undoManager.redoStack]).toEqual([[], []]);
});

test('the bar is hidden while its place is out of sight', () => {
  main().style.height = '5000px';
  setInsertCaret(100, 30);
  expect(bar()!.style.display).toBe('block');
  main().style.top = '-500px';
  // A changed style fires neither scroll nor resize, so the event has to be sent. The bar's place
  // is then about y -460, above the window.
  window.dispatchEvent(new Event('resize'));
  expect(bar()!.style.display).toBe('none');
});

test('a new object on a slide gets a place, unless it has one', () => {
  document.body.innerHTML = '<section data-lumivex-slide></section>';
  const slide = document.querySelector('section')!;
  const free = provideInsertSpaces({
    canvasInsertTarget: () => slide,
    canvasBoxPlacement: (_canvas, kind) => `position: absolute; left: ${kind === 'text' ? 30 : 40}%`,
  });
  try {
    // The first keeps its colour and gains a place, joined by a semicolon; the second already has
    // an absolute percentage and is left alone; the `figure` is asked for as a shape, hence 40%.
    const places = ['color: red', 'position: absolute; left: 5%', ''].map((style, i) => {
      const box = document.createElement(i < 2 ? 'div' : 'figure');
      if (style) box.setAttribute('style', style);
      document.body.append(box);
      normalizeCanvasInsert(box);
      return [
        box.parentElement === slide,
        box.hasAttribute('data-lumivex-box'),
        box.style.left,
        box.style.color,
      ];
    });
    expect(places).toEqual([
      [true, true, '30%', 'red'],
      [true, true, '5%', ''],
      [true, true, '40%', ''],
    ]);
  } finally {
    free();
  }
});

test.each<[CommandName, string, string]>([
  ['insertText', '–', '<p>–x</p>'],
  ['insertUnorderedList', '', '<ul><li>x</li></ul>'],
  ['insertChecklist', '', '<ul data-lx-list="check"><li>x</li></ul>'],
  ['setBlockType', 'h2', '<h2>x</h2>'],
])('%s goes where the bar stands', async (command, value, written) => {
  // Both centres are 30 px away; the sort keeps page order, so the gap is behind the first
  // paragraph.
  setInsertCaret(100, 40);
  applyToolbarAction({ command, value });
  await userEvent.keyboard('x');
  expect(bare()).toBe(`<p>one</p>${written}<p>two</p>`);
});

test('a special character is written in the box of a slide that is selected', () => {
  document.body.innerHTML = '<section data-lumivex-slide><div data-lumivex-box><p>one</p></div></section>';
  selectElementForEdit(document.querySelector('[data-lumivex-box]')!);
  applyToolbarAction({ command: 'insertText', value: '–' });
  expect(document.querySelector('section')!.textContent).toBe('one–');
});

/*
 * Runs selection in a real browser page. Cases put markup up with `openFrame`, call the selection
 * functions directly or through a host message, then compare what was posted to the shell with the
 * state and chrome left in the page. The selected element, the overlay container and the set of
 * held chrome are module state, so they are shared between cases. Tracking works in animation
 * frames, which is why the cases about movement or removal wait some frames before they measure.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { setDeckShellOn, setDocShellOn, setReadOnlyState } from '../frame/frame-state.ts';
import {
  clearMultiSelection,
  setMultiSelectedElements,
  toggleMultiSelectedElement,
} from '../multi-selection/multi-selection.ts';
import { multiSelectedElements } from '../multi-selection/selected-elements.ts';
import { aiPartner } from '../neighbours/ai-partner.ts';
import { canvas } from '../neighbours/canvas.ts';
import { openFrame } from '../test-frame.ts';
import { clearDeckPlaceholder, installPlaceholderRelease } from './deck-placeholder.ts';
import {
  deselectElement,
  installSelectionMessages,
  selectElementForEdit,
  selectMediaForEdit,
} from './element-selection.ts';
import { selectedElement } from './selected-element.ts';
import {
  __shiftSelectionChrome,
  clearOverlay,
  ensureOverlayContainer,
  HELD_ATTR,
  held,
  overlayContainer,
} from './selection-chrome.ts';
import { __sendMultiAIEditMenu } from './selection-description.ts';

// Installed once for the whole module. It also makes `deselectElement` the end of a selection
// whose element has left the page; without it only the overlay would be cleared and
// `selectedElement` would stay set.
installSelectionMessages();
// The listener sits on `document` for every case, but acts only while `deckShellOn` is true.
installPlaceholderRelease();

/**
 * Resolves inside the last of `count` nested animation frames: `frames(3)` counts 3, 2, 1 and
 * finishes in the third callback.
 */
const frames = (count: number) =>
  new Promise<void>((done) => {
    const next = (left: number) => (left ? requestAnimationFrame(() => next(left - 1)) : done());
    next(count);
  });

test('a selection is described, then placed; its end is told once', () => {
  const { posted, channels, at } = openFrame('<h1 class="big" data-lxp-x="1">Harvest</h1>');
  selectElementForEdit(at('h1'));
  expect(channels()).toEqual(['element-selected', 'cursor-position']);
  const [told] = posted('element-selected');
  expect(told).toMatchObject({ tagName: 'h1', cssSelector: 'body > h1', isStatic: true, zOrderable: false });
  // `data-lxp-x` is missing because attributes with a runtime or editor prefix are not told. The
  // id is there because it is assigned before the description reads the attributes.
  expect(told!.attributes).toEqual({ class: 'big', 'data-lumivex-ele-id': told!.veskaruneId });
  // The key itself must be absent, not just undefined: `withoutGaps` drops fields without a value.
  expect(told).not.toHaveProperty('docObject');
  expect(posted('cursor-position')).toEqual([{ elementId: told!.veskaruneId }]);
  deselectElement();
  deselectElement();
  // The second call finds nothing selected and returns before it posts.
  expect(posted('element-deselected')).toHaveLength(1);
  expect(overlayContainer!.childElementCount).toBe(0);
});

test('long markup is cut to what a description holds', () => {
  const { posted, at } = openFrame(`<p data-lumivex-ele-id="a">${'x'.repeat(20_000)}</p>`);
  selectElementForEdit(at('p'));
  // The markup is a little over 20,000 characters, below the generous first cut of four times the
  // maximum (40,960), so only the final cut to 10,240 shows here.
  expect(posted('element-selected')[0]!.outerHTML).toBe(at('p').outerHTML.slice(0, 10_240));
});

test('a slide is never selected, but its press is heard by the AI partner and takes old chrome away', () => {
  const { channels, at } = openFrame('<p>x</p><section data-lx-visual="presentation@v1"></section>');
  selectElementForEdit(at('p'));
  const before = channels().length;
  const target = vi.spyOn(aiPartner, 'scheduleAiTarget');
  selectElementForEdit(at('section'));
  expect(target).toHaveBeenCalledOnce();
  expect(channels()).toHaveLength(before);
  // The refusal comes before `setSelectedElement`, so the paragraph stays selected although its
  // chrome is gone, and no deselection is posted.
  expect(selectedElement).toBe(at('p'));
  expect(overlayContainer!.childElementCount).toBe(0);
  target.mockRestore();
});

test('a read-only frame selects nothing', () => {
  const { channels, at } = openFrame('<p>x</p>');
  setReadOnlyState(true, 'offline');
  selectElementForEdit(at('p'));
  expect(selectedElement).toBeNull();
  expect(channels()).toEqual([]);
});

test('media is selected by its wrapper; related media leaves a multi-selection alone, other media ends it', () => {
  const { posted, at } = openFrame(
    `<article><div data-veskarune-audio><audio src="a.mp3"></audio></div></article><video></video><p>x</p>`,
  );
  const wrapper = at('[data-veskarune-audio]');
  // The article contains the wrapper, and one related element is enough to keep the whole
  // multi-selection, though the paragraph is unrelated.
  setMultiSelectedElements([at('article'), at('p')]);
  expect(selectMediaForEdit(at('audio'))).toBe(wrapper);
  expect(multiSelectedElements).toHaveLength(2);
  // The wrapper has no `src` of its own; the description takes it from the `audio` inside.
  expect(posted('element-selected')[0]!.attributes.src).toBe('a.mp3');
  expect(selectMediaForEdit(at('audio'))).toBe(wrapper);
  // Selecting the same wrapper again returns early, so nothing new is reported.
  expect(posted('element-selected')).toHaveLength(1);
  selectMediaForEdit(at('video'));
  expect(multiSelectedElements).toHaveLength(0);
  expect(posted('element-deselected')).toHaveLength(1);
});

test('what lies in a document object is told apart from what sits on it', () => {
  const { posted, at } = openFrame(
    '<section data-lx-doc-tab><figure data-lx-object data-lx-element="chart" data-lx-flow="wrap"><b>x</b></figure></section>',
  );
  // Without the document shell, `docInElementOf` answers undefined for everything.
  setDocShellOn(true);
  selectElementForEdit(at('figure'));
  selectElementForEdit(at('b'));
  const [object, inside] = posted('element-selected');
  expect(object!.docObject).toMatchObject({ flow: 'wrap', inColumns: false });
  expect(object).not.toHaveProperty('docInElement');
  expect(inside).not.toHaveProperty('docObject');
  expect(inside!.docInElement).toMatchObject({ kind: 'chart' });
});

test('the shell clears what it has forgotten, and asks again for what it needs', () => {
  const { hear, posted, at } = openFrame('<p>one</p><p>two</p>');
  selectElementForEdit(at('p'));
  hear('selection:clear');
  expect(selectedElement).toBeNull();
  hear('get-fresh-context', { selector: 'p:nth-of-type(2)', requestId: 'r1' });
  hear('get-fresh-context', { selector: 'video', requestId: 'r2' });
  // `((` is not a valid selector. `elementAt` turns a throw into null, so the request is still
  // answered under its own id.
  hear('get-fresh-context', { selector: '((', requestId: 'r3' });
  const answers = posted('fresh-context');
  expect(answers.map(({ requestId }) => requestId)).toEqual(['r1', 'r2', 'r3']);
  expect(answers[0]!.context!.outerHTML).toContain('two');
  expect(answers[1]!.context).toBeNull();
});

test('the chrome follows an element that moves, is drawn anew when its size changes, and goes with it', async () => {
  const { posted, at } = openFrame(
    '<div style="position:absolute;left:10px;top:10px;width:100px;height:40px">x</div>',
  );
  selectElementForEdit(at('div'));
  // Lets the tracker record a first box. A change before that would lead to a redraw, not a shift.
  await frames(2);
  const frameLeft = () =>
    Math.round(
      document.querySelector('[data-veskarune-overlay="selection-frame"]')!.getBoundingClientRect().left,
    );
  const drawn = document.querySelector('[data-veskarune-overlay="selection-frame"]');
  at('div').style.left = '60px';
  await frames(3);
  expect(frameLeft()).toBe(60);
  // The same node proves a shift by transform, here 50px. Three frames are too few for the redraw
  // at rest, which needs `SETTLE_FRAMES` (6) still ones.
  expect(document.querySelector('[data-veskarune-overlay="selection-frame"]')).toBe(drawn);
  at('div').style.width = '200px';
  await frames(3);
  expect(
    document.querySelector('[data-veskarune-overlay="selection-frame"]')!.getBoundingClientRect().width,
  ).toBeCloseTo(200, 0);
  at('div').remove();
  await frames(3);
  expect(selectedElement).toBeNull();
  expect(posted('element-deselected')).toHaveLength(1);
});

test('the chrome is around what was selected and scrolled into sight at once', async () => {
  const { at } = openFrame('<div style="height:3000px"></div><p>words</p><div style="height:3000px"></div>');
  selectElementForEdit(at('p'));
  // Scrolls after the chrome is drawn but before the first tracking frame. That frame has no
  // earlier box to compare with, so it must check against the place where the chrome was drawn.
  at('p').scrollIntoView();
  await frames(3);
  const drawn = overlayContainer!.querySelector('[data-veskarune-overlay="selection-frame"]')!;
  expect(Math.abs(drawn.getBoundingClientRect().top - at('p').getBoundingClientRect().top)).toBeLessThan(8);
});

test('drawn chrome is shifted for half a pixel of difference in size, and no more', () => {
  const { at } = openFrame('<div style="width:100px;height:40px">x</div>');
  selectElementForEdit(at('div'));
  const { x, y } = at('div').getBoundingClientRect();
  // A difference of exactly 0.5 still passes, since only more than 0.5 forces a redraw; 0.6 does.
  // The move of 5px does not matter.
  expect(__shiftSelectionChrome({ x: x + 5, y, w: 100.5, h: 40 })).toBe(true);
  expect(__shiftSelectionChrome({ x, y, w: 100.6, h: 40 })).toBe(false);
});

test('held chrome is hidden and stays; stray selection chrome goes, other chrome is left alone', () => {
  openFrame('<i data-veskarune-overlay="selection-frame"></i><i data-veskarune-overlay="toast"></i>');
  const warned = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const container = ensureOverlayContainer();
  const kept = document.createElement('b');
  container.append(kept, document.createElement('u'));
  held.add(kept);
  clearOverlay();
  // The set outlives the case, so it is emptied here; otherwise later clearings would go on
  // keeping this node.
  held.clear();
  expect([...container.children]).toEqual([kept]);
  expect(kept.hasAttribute(HELD_ATTR)).toBe(true);
  expect(document.querySelectorAll('i')).toHaveLength(1);
  expect(warned).toHaveBeenCalledWith(expect.stringContaining('stray chrome'), { count: 1 });
  warned.mockRestore();
});

test.each([
  ['Click to add a title', 'Click to add a title', ''],
  ['Mein Titel hier', 'Mein Titel hier', ''],
  ['Harvest', 'Click to add a title', 'Harvest'],
])('a slide box that shows "%s" over the prompt "%s" holds "%s" afterwards', (shown, was, left) => {
  const { at } = openFrame(
    `<div data-lxp-ph="title" data-lxp-was="${was}"><h1 data-lxp-ph-t>${shown}</h1></div>`,
  );
  // This is the `h1` itself, so the line equals `el` and no break is added.
  clearDeckPlaceholder(at('h1').firstChild!.parentElement!);
  expect(at('h1').textContent).toBe(left);
  expect(document.querySelector('[data-lxp-ph], [data-lxp-ph-t]')).toBeNull();
});

test('writing into a slide box takes its prompt away first', async () => {
  const { at } = openFrame(
    '<div data-lxp-ph="title" data-lxp-was="Click"><h1 data-lxp-ph-t contenteditable="true">Click</h1></div>',
  );
  setDeckShellOn(true);
  at('h1').focus();
  // The caret stands inside the prompt, after "Cl". The first key empties the line before its
  // letter goes in; later keys find no mark on the box and leave the words alone.
  getSelection()!.collapse(at('h1').firstChild, 2);
  await userEvent.keyboard('Harvest');
  expect(at('h1').textContent).toBe('Harvest');
  expect(at('div').hasAttribute('data-lxp-ph')).toBe(false);
});

test('several elements: the single selection joins first, a second click takes one out, the menu is about all', async () => {
  const { posted, at } = openFrame('<p>one</p><h2>two</h2><h3>three</h3>');
  selectElementForEdit(at('p'));
  toggleMultiSelectedElement(at('h2'));
  toggleMultiSelectedElement(at('h3'));
  expect(multiSelectedElements).toEqual([at('p'), at('h2'), at('h3')]);
  expect(document.querySelectorAll('[data-veskarune-overlay="multi-highlight"]')).toHaveLength(3);
  toggleMultiSelectedElement(at('p'));
  at('h3').remove();
  const group = vi.spyOn(canvas, 'canGroup');
  __sendMultiAIEditMenu(new DOMRect(10.4, 20, 30, 40));
  // The removed `h3` still counts among the two selected, but only connected elements are offered
  // for grouping.
  expect(group).toHaveBeenCalledWith([at('h2')]);
  // `mouseX` is 10.4 rounded; `mouseY` is the anchor's bottom, 20 + 40, plus 4.
  expect(posted('context-menu')).toMatchObject([{ multi: true, count: 2, mouseX: 10, mouseY: 64 }]);
  clearMultiSelection();
  await Promise.resolve();
  expect(posted('elements-selected').at(-1)).toEqual([]);
  group.mockRestore();
});

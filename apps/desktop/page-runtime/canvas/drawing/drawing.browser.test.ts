/*
 * Runs the drawing mode in a real browser, on a page with two drawings between two paragraphs. The
 * tests open a drawing by a call or a double click, act on it through keys, pointer events, strip
 * buttons or direct calls, and read the outcome from the DOM, from the shared `drawing` state and
 * from the messages the page has posted. `page` and `drawing` outlive a single test, so whatever
 * is open is closed and the page is written anew before each one.
 */
import { beforeAll, beforeEach, expect, onTestFinished, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { completeDrawMarkup } from '#shared/draw/complete-markup.ts';
import type { FrameDocMeta } from '#shared/frame/report-stamp.ts';
import { applyNewContent } from '../../core/collaboration/new-content.ts';
import { setReadOnlyState } from '../../core/frame/frame-state.ts';
import { performUndo } from '../../core/history/undo-history.ts';
import { provideAiPartner } from '../../core/neighbours/ai-partner.ts';
import { innerPieces, joinPieces } from '../../core/operations/inner-markup.ts';
import { applyToolbarAction } from '../../editing/toolbar/dispatcher.ts';
import { openPage, type WrittenPage } from '../../editing/written-page.ts';
import { enterDrawEdit } from './drawing-mode.ts';
import { drawing } from './open-drawing.ts';
import { drawPick } from './picking.ts';
import { drawPlaceImage } from './pictures.ts';
import { takeKeyboard } from './pointer.ts';
import { leaveDrawEdit } from './reporting.ts';
import { installDrawings } from './start-drawing.ts';

/**
 * The canvas measures 1000 by 500 pixels, so one percent is 10 pixels across and 5 down; `pointer`
 * and the double clicks count on this.
 */
const figure = (id: string, inside: string) =>
  completeDrawMarkup(
    `<figure data-lx-object data-lumivex-ele-id="f-${id}"><div data-lx-draw data-lumivex-ele-id="${id}" style="width:1000px;height:500px;min-height:0;aspect-ratio:auto">${inside}</div></figure>`,
    { idPrefix: id },
  );
/**
 * Only the left edge varies. With a height of 20 from 40, the middle lies at 50 percent, and the
 * right edge is `left` plus 10. The key is also the label's text.
 */
const shape = (key: string, left: number) =>
  `<div data-lx-shape="rectangle" data-lx-key="${key}" style="left:${left}%;top:40%;width:10%;height:20%"><div data-lx-shape-text>${key}</div></div>`;
/**
 * The line names its shapes but no coordinates; A ends at 20 percent and B begins at 40.
 */
const FIRST = figure(
  'one',
  `${shape('A', 10)}${shape('B', 40)}<div data-lx-line data-lx-line-from-el="A" data-lx-line-to-el="B"></div>`,
);
const SECOND = figure('two', shape('C', 10));

let page: WrittenPage;
/**
 * Looked up afresh on every call, because undo or new content may put another element in its
 * place.
 */
const canvas = (id = 'one') => document.querySelector<HTMLElement>(`[data-lumivex-ele-id="${id}"]`)!;
/**
 * Gives null for a shape that is gone, whatever the type says; the test of deleting compares with
 * that.
 */
const named = (key: string) => document.querySelector<HTMLElement>(`[data-lx-key="${key}"]`)!;
const strip = () => document.querySelector<HTMLElement>('#lx-draw-strip')!;
const tool = (id: string) => strip().querySelector<HTMLElement>(`[data-lx-draw-tool="${id}"]`)!;
const sent = (channel: string) => page.posted.filter((message) => message.channel === channel);
const reported = () => String(sent('content-changed').at(-1)?.payload.html);
/**
 * The drawing's markup without what editing lays over it, such as the ghost of a suggestion.
 */
const written = () => joinPieces(innerPieces(canvas()));

/**
 * Takes the place in percent of the canvas: 90, 80 becomes 900 pixels from its left and 400 from
 * its top.
 */
function pointer(type: string, x: number, y: number, target: Element = canvas()): void {
  const { left, top } = canvas().getBoundingClientRect();
  const at = { clientX: left + x * 10, clientY: top + y * 5, bubbles: true, cancelable: true, isPrimary: true };
  target.dispatchEvent(new PointerEvent(type, { ...at, buttons: type === 'pointerup' ? 0 : 1 }));
}

beforeAll(() => {
  openPage('');
  installDrawings();
});
beforeEach(() => {
  // Must come before the new page, or `drawing` would still hold a canvas of the page that is
  // being replaced.
  leaveDrawEdit();
  // The caret starts at the `^`, so words typed at once stand in front of "Before".
  page = openPage(`<p>^Before</p>${FIRST}${SECOND}<p>After</p>`);
});

test('one drawing is open at a time, and closing it leaves no trace', async () => {
  // The canvases are locked a little after the page opens; a copy taken earlier would differ from
  // the closed state for that reason alone.
  await expect.poll(() => canvas('two').getAttribute('contenteditable')).toBe('false');
  const before = document.body.querySelector('article')!.innerHTML;
  // This point is bare canvas: the shapes reach only to 500 pixels across and 300 down.
  await userEvent.dblClick(canvas(), { position: { x: 700, y: 400 } });
  expect([strip().isConnected, canvas().hasAttribute('data-lx-draw-edit')]).toEqual([true, true]);
  // Opened while the first is still open, which has to close that one: hence true, false, true,
  // false below.
  enterDrawEdit(canvas('two'));
  leaveDrawEdit();
  expect(sent('doc:draw-mode').map(({ payload }) => payload.editing)).toEqual([true, false, true, false]);
  // Drops the three attributes that may differ after editing; everything else,
  // `contenteditable="false"` included, must be as before.
  const closed = (html: string) =>
    html.replace(/ (?:contenteditable="true"|class="editing-active"|data-lumivex-ele-id="\w+")/g, '');
  expect(closed(document.body.querySelector('article')!.innerHTML)).toBe(closed(before));
});

test('a click with a shape in hand leaves one of a usual size', () => {
  enterDrawEdit(canvas());
  tool('ellipse').click();
  pointer('pointerdown', 90, 80);
  pointer('pointerup', 90, 80);
  const { left, top, width, height } = drawing.picked!.style;
  // A width of 24 from 76 ends exactly at 100, so the shape stays on the canvas although the click
  // was at 90. The tool falls back to selecting after one shape.
  expect([left, top, width, height, drawing.tool]).toEqual(['76%', '70%', '24%', '26%', 'select']);
  expect(reported()).not.toMatch(/draw-edit|prev-style|contenteditable|overlay|gradient|outline: /);
});

// The last column is A's right edge, where its line starts: a step of 1 gives 10 + 1 = 11 and 11 +
// 10 = 21, a step of 5 with Shift gives 15 and 25.
test.each([
  ['{ArrowRight}', '11%', '21'],
  ['{Shift>}{ArrowRight}{/Shift}', '15%', '25'],
  ['{ArrowLeft}', '9%', '19'],
])('%s moves a shape with the ends of its lines', async (keys, left, end) => {
  enterDrawEdit(canvas());
  drawPick(named('A'));
  await userEvent.keyboard(keys);
  expect(named('A').style.left).toBe(left);
  expect(canvas().querySelector('[data-lx-line]')!.getAttribute('data-lx-line-from')).toBe(`${end} 50`);
});

test('what is typed while a shape is picked goes into its label', async () => {
  enterDrawEdit(canvas());
  drawPick(named('A'));
  // The first letter moves the caret into the label and is written there too, so none is lost and
  // the paragraph that had the caret stays as it was.
  await userEvent.keyboard('pples');
  expect([named('A').textContent, page.tab.querySelector('p')!.textContent]).toEqual(['Apples', 'Before']);
});

test('undo stays in the drawing, whoever asks for it', async () => {
  await userEvent.keyboard('Words');
  enterDrawEdit(canvas());
  // Copied after opening, so that the grid, the frame and the other marks of editing are on both
  // sides of the comparison.
  const before = canvas().cloneNode(true);
  drawPick(named('A'));
  await userEvent.keyboard('{Delete}');
  // The line goes with the shape it hangs on.
  expect([named('A'), canvas().querySelector('[data-lx-line-from-el]')]).toEqual([null, null]);
  performUndo();
  // The frame around a picked shape is a child of the canvas and would make the two unequal.
  drawPick(null);
  expect(canvas().isEqualNode(before)).toBe(true);
  // The drawing has no earlier step left, yet the words typed before it was opened must not be
  // taken back.
  performUndo();
  expect(page.tab.textContent).toContain('WordsBefore');
});

test('what the bar has put into the page since the drawing was opened is taken back behind the drawing’s own steps', async () => {
  enterDrawEdit(canvas());
  // Lets the clock move on, so that the rule is later than the opening of the drawing and not of
  // the same millisecond.
  await new Promise((later) => setTimeout(later, 2));
  applyToolbarAction({ command: 'insertHorizontalRule' });
  takeKeyboard();
  drawPick(named('A'));
  // The first undo brings A back and leaves the rule, though both came after the opening.
  await userEvent.keyboard('{Delete}{Control>}z{/Control}');
  expect([named('A').isConnected, page.tab.querySelector('hr') !== null]).toEqual([true, true]);
  // With the drawing's own steps used up, the next undo reaches the rule and closes the drawing as
  // well.
  await userEvent.keyboard('{Control>}z{/Control}');
  expect([drawing.canvas, page.tab.querySelector('hr')]).toEqual([null, null]);
});

test('the strip shows the colours of what is picked', () => {
  enterDrawEdit(canvas());
  const shown = () =>
    ['fill', 'line', 'text'].filter((kind) => !(tool(`menu:${kind}`) as HTMLButtonElement).hidden).join();
  expect([shown(), strip().getAttribute('data-lx-draw-format')]).toEqual(['', '{}']);
  // A line has one colour to offer, a shape has three.
  drawPick(canvas().querySelector<HTMLElement>('[data-lx-line]'), true);
  expect(shown()).toBe('line');
  drawPick(named('A'));
  expect(shown()).toBe('fill,line,text');
  const panel = strip().querySelector('.lxk-draw-sw')!;
  tool('menu:fill').click();
  // Both menus share one panel, so the second click turns it to the other kind and doesn't close
  // it.
  tool('menu:line').click();
  expect([panel.hasAttribute('data-open'), panel.getAttribute('data-for')]).toEqual([true, 'line']);
  tool('set:line:none').click();
  const chip = tool('menu:line').querySelector<HTMLElement>('.lxk-draw-chip')!;
  // Choosing no colour marks the chip but keeps the last colour in `--chip`.
  expect([chip.hasAttribute('data-none'), chip.style.getPropertyValue('--chip')]).toEqual([true, '#5f6368']);
  expect(panel.hasAttribute('data-open')).toBe(false);
});

test('a picture keeps its form and lies below everything else', async () => {
  const paper = document.createElement('canvas');
  [paper.width, paper.height] = [800, 400];
  // No drawing is open yet, so there is nowhere to put it and the call says so.
  expect(drawPlaceImage(paper.toDataURL(), '')).toBe(false);
  enterDrawEdit(canvas());
  expect(drawPlaceImage(paper.toDataURL(), 'Harbour')).toBe(true);
  await expect.poll(() => canvas().firstElementChild?.getAttribute('aria-label')).toBe('Harbour');
  const { left, top, width, height } = (canvas().firstElementChild as HTMLElement).style;
  // 40 percent each way is 400 by 200 pixels, the 2 to 1 of the picture, and 30 percent on either
  // side centres it.
  expect([left, top, width, height]).toEqual(['30%', '30%', '40%', '40%']);
  // Not awaited on purpose: the other drawing opens while this picture is still being prepared.
  drawPlaceImage(paper.toDataURL(), 'Late');
  enterDrawEdit(canvas('two'));
  drawPlaceImage(paper.toDataURL(), 'Here');
  await expect.poll(() => canvas('two').querySelectorAll('[aria-label="Here"]').length).toBe(1);
  // What was on its way when its drawing was closed still comes into that one.
  await expect.poll(() => canvas().querySelectorAll('[aria-label="Late"]').length).toBe(1);
  expect(canvas('two').querySelector('[aria-label="Late"]')).toBeNull();
  // Coming into a closed drawing, the picture is sent as an insert of its own, which the page's
  // undo can take back.
  expect(sent('operation').at(-1)?.payload).toMatchObject({ type: 'elementInsert', elementId: 'one' });
  leaveDrawEdit();
  performUndo();
  expect(document.querySelector('[aria-label="Late"]')).toBeNull();

  enterDrawEdit(canvas());
  drawPlaceImage(paper.toDataURL(), 'Too late');
  leaveDrawEdit();
  setReadOnlyState(true, 'offline');
  // Registered before the checks, so a failing one doesn't leave later tests with a read-only
  // page.
  onTestFinished(() => setReadOnlyState(false, 'offline'));
  const refused = () => sent('offline-edit-blocked').length;
  await expect.poll(refused).toBe(1);
  expect(document.querySelector('[aria-label="Too late"]')).toBeNull();
});

test("a colleague's shape comes into the open drawing, and the picked one stays picked", () => {
  enterDrawEdit(canvas());
  drawPick(named('B'));
  // The closing pair occurs once in the markup, so D becomes the last child of the canvas.
  const theirs = FIRST.replace('</div></figure>', `${shape('D', 70)}</div></figure>`);
  const html = `<body><article data-lx-visual="doc@v1" data-lx-doc><section data-lx-doc-tab data-lumivex-ele-id="tab"><p>Before</p>${theirs}</section></article></body>`;
  applyNewContent(html, { seq: 1 } as FrameDocMeta);
  expect([named('D')?.closest('[data-lx-draw-edit]'), drawing.picked]).toEqual([canvas(), named('B')]);
  // The new content carries the author's style without an outline; an open drawing has to get it
  // back.
  expect(canvas().style.outlineStyle).toBe('solid');
  leaveDrawEdit();
  expect(canvas().getAttribute('style')).not.toContain('outline');
});

test('what could come next is taken with Tab, but not while a label is written', async () => {
  // "cloudy" is no shape the drawing knows; the one that is taken becomes a rounded rectangle.
  provideAiPartner({ canAskDiagram: () => true, askDiagram: async () => ({ label: 'Next', shape: 'cloudy' }) });
  try {
    enterDrawEdit(canvas());
    drawPick(named('B'));
    await expect
      .poll(() => canvas().querySelector('[data-veskarune-overlay="draw-ghost"]')?.textContent)
      .toBe('Next');
    expect(written()).not.toContain('Next');
    await userEvent.keyboard('{Tab}');
    expect([drawing.picked!.getAttribute('data-lx-shape'), drawing.picked!.textContent]).toEqual([
      'round-rectangle',
      'Next',
    ]);
    expect(reported()).toMatch(/>Next<.*data-lx-line="elbow"/s);
  } finally {
    // The partner is shared by the whole page runtime and would go on suggesting in later tests.
    provideAiPartner({ canAskDiagram: () => false });
  }
});

test('whoever closes a drawing goes on where they wrote, which may be the line that has just come in behind it', async () => {
  // The selection may sit in a text or in an element; both are brought down to the element.
  const caret = () => {
    const { anchorNode } = getSelection()!;
    return (anchorNode instanceof Text ? anchorNode.parentElement : anchorNode) as Element;
  };
  const last = page.tab.lastElementChild!;
  getSelection()!.collapse(last.firstChild, 5);
  enterDrawEdit(canvas());
  // The words of a shape have the caret meanwhile.
  getSelection()!.selectAllChildren(named('A').querySelector('[data-lx-shape-text]')!);
  leaveDrawEdit();
  expect(caret()).toBe(last);
  // The presses that open it leave the caret among its words for a moment.
  await userEvent.dblClick(canvas(), { position: { x: 700, y: 400 } });
  drawPick(named('A'));
  await userEvent.keyboard('x');
  for (const [seq, words] of ['Before it', 'Before its'].entries()) {
    // The pattern also covers the words of the round before, so "Before it" is replaced whole by
    // "Before its".
    const html = document.documentElement.outerHTML.replace(/Before[ its]*/, words);
    applyNewContent(html, { seq: seq + 1 } as FrameDocMeta);
  }
  expect(page.tab.isContentEditable).toBe(false);
  leaveDrawEdit();
  expect(caret()).toBe(last);

  // A document opens with the caret in front of its first words: nobody has written there.
  const next = openPage(`<h1>Title</h1><p>One</p>${SECOND}<p>After</p>`);
  // Offset 0 in the first element counts as not having written, so closing puts the caret into
  // "One", right in front of the drawing, and not back into the title.
  getSelection()!.collapse(next.tab.firstElementChild, 0);
  enterDrawEdit(canvas('two'));
  leaveDrawEdit();
  expect(caret().textContent).toBe('One');
});

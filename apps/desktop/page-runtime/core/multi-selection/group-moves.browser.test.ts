/*
 * Drives the moving of a multi-selection with made-up mouse, pointer and key events, and reads the
 * outcome from the inline transforms, the boxes on screen, the posted operations and the undo
 * stack. Every test starts with a newly opened frame in which the first two paragraphs are
 * selected; some then select other elements. Tests that count undo steps compare with the length
 * the stack had when they began. The last test calls the snapping arithmetic directly, with the
 * numbers at its limits.
 */
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { performUndo, undoManager } from '../history/undo-history.ts';
import { assignIdsToDescendants } from '../identity/element-ids.ts';
import { installPointerAndKeys } from '../input/pointer-and-keys.ts';
import { canvas, provideCanvas } from '../neighbours/canvas.ts';
import { provideTextEditing, textEditing } from '../neighbours/text-editing.ts';
import { openFrame, type TestFrame } from '../test-frame.ts';
import { beginGroupDragFromHandle } from './group-drag.ts';
import { computeGroupSnap, gatherGroupSnapTargets, nearestGroupSnap } from './group-snap.ts';
import { setMultiSelectedElements } from './multi-selection.ts';
import { multiSelectedElements } from './selected-elements.ts';

/**
 * With the body's margin at 0 the paragraphs stand at 0 to 20, 30 to 50 and 60 to 80 from the top
 * and are 100 wide, so the selected pair fills 0 to 100 by 0 to 50. The heading starts 300 from
 * the left. The coordinates in the tests rest on these numbers. The second paragraph brings a
 * transform of its own, which a move must keep.
 */
const PAGE = `<style>p{margin:0;height:20px;width:100px} p+p{margin-top:10px}</style>
  <p>one</p><p style="transform: scale(1);">two</p><p>three <a href="#x">x</a></p><h1 style="position:absolute;left:300px;top:0;width:50px;height:50px">x</h1>`;

/**
 * Copied when the module loads, before a test puts in its own functions, so that afterEach can
 * hand the first ones back.
 */
const neutral = { canvas: { ...canvas }, text: { ...textEditing } };

beforeAll(installPointerAndKeys);

let frame: TestFrame;
let ps: HTMLElement[];
beforeEach(() => {
  frame = openFrame(PAGE);
  document.body.style.margin = '0';
  assignIdsToDescendants(document.body);
  ps = [...document.querySelectorAll('p')];
  setMultiSelectedElements(ps.slice(0, 2));
});
afterEach(() => {
  provideCanvas(neutral.canvas);
  provideTextEditing(neutral.text);
});

/**
 * The event goes to the first paragraph unless `on` names another element, whatever the
 * coordinates say. `more` is spread last and so overrides the defaults.
 */
const mouse = (type: string, x: number, y: number, more: MouseEventInit = {}, on: Element = ps[0]!) =>
  on.dispatchEvent(
    new MouseEvent(type, {
      bubbles: true,
      cancelable: true,
      clientX: x,
      clientY: y,
      buttons: 1,
      detail: 1,
      ...more,
    }),
  );
const transforms = () => ps.map((p) => p.style.transform);
/** How far the first paragraph is shown from where it stands. */
const shown = () => ps[0]!.getBoundingClientRect().left;

test('a group moves with the pointer and comes back with one undo', () => {
  const steps = undoManager.undoStack.length;
  mouse('mousedown', 10, 10);
  mouse('mousemove', 13, 10);
  expect(transforms()[0]).toBe('');
  mouse('mousemove', 40, 25);
  expect(shown()).toBe(30);
  // While the pointer is down the paragraph is shown 30 pixels further on, yet its style attribute
  // is untouched; only the release writes the transform.
  expect(ps[0]!.hasAttribute('style')).toBe(false);
  // The release counts with its own place: 50 - 10 and 30 - 10 give 40 and 20, not the 30 and 15
  // of the last move.
  mouse('mouseup', 50, 30);
  // The translate stands before the existing scale, so the distance is not scaled with it. The
  // third paragraph is not selected and stays.
  expect(transforms()).toEqual(['translate(40px, 20px)', 'translate(40px, 20px) scale(1)', '']);
  expect(frame.posted('operation').map((op) => 'property' in op && op.property)).toEqual([
    'transform',
    'transform',
  ]);
  expect(undoManager.undoStack.at(-1)).toMatchObject({ type: 'composite', label: 'move-group' });
  // Two operations are posted, one for each member, but they make up a single undo step.
  expect(undoManager.undoStack).toHaveLength(steps + 1);
  expect(document.body.style.cursor).toBe('');
  performUndo();
  expect(transforms()).toEqual(['', 'scale(1)', '']);
  expect(ps[0]!.hasAttribute('style')).toBe(false);
});

// The first click ends a drag and must leave both elements selected. The second press has no move
// between, so its click drops the group and selects the paragraph.
test('the click after a move is nobody’s, a click without one picks the element', () => {
  mouse('mousedown', 10, 10);
  mouse('mousemove', 40, 25);
  mouse('mouseup', 40, 25);
  mouse('click', 40, 25);
  expect(multiSelectedElements).toHaveLength(2);
  mouse('mousedown', 50, 30);
  mouse('mouseup', 50, 30);
  mouse('click', 50, 30);
  expect(multiSelectedElements).toHaveLength(0);
  expect(frame.posted('element-selected').at(-1)).toMatchObject({ tagName: 'p' });
});

// The group ends at 100, so a press at 101 misses it by one pixel, although the event is still
// sent to the first paragraph: the coordinates decide.
test.each([
  ['with Shift', () => mouse('mousedown', 10, 10, { shiftKey: true })],
  ['a pixel beside the group', () => mouse('mousedown', 101, 10)],
  [
    'while a text is written',
    () => {
      provideTextEditing({ editingElement: () => ps[2]! });
      mouse('mousedown', 10, 10);
    },
  ],
])('a press %s moves nothing', (_, press) => {
  press();
  mouse('mousemove', 60, 60);
  mouse('mouseup', 60, 60);
  expect(transforms()).toEqual(['', 'scale(1)', '']);
  expect(frame.posted('operation')).toEqual([]);
});

test('Escape puts everything back; the release that follows records nothing', () => {
  // The bottom right corner of the group, at 100 and 50, still counts as a place to take hold of
  // it.
  mouse('mousedown', 100, 50);
  mouse('mousemove', 140, 50);
  const event = new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true });
  document.body.dispatchEvent(event);
  expect(event.defaultPrevented).toBe(true);
  mouse('mouseup', 140, 50);
  mouse('click', 140, 50);
  expect(transforms()).toEqual(['', 'scale(1)', '']);
  expect(frame.posted('operation')).toEqual([]);
  expect(multiSelectedElements).toHaveLength(2);
});

// A transform has no effect on an inline box, so the link has to become another kind of box to
// move. Undo must take that style away again along with the transform.
test('a link in a line moves too, as a box of its own', () => {
  const link = document.querySelector('a')!;
  setMultiSelectedElements([ps[0]!, link]);
  const before = link.getBoundingClientRect().left;
  mouse('mousedown', 10, 10);
  mouse('mousemove', 40, 10);
  mouse('mouseup', 40, 10);
  expect(link.getBoundingClientRect().left).toBeCloseTo(before + 30, 0);
  performUndo();
  expect(link.hasAttribute('style')).toBe(false);
});

// The link lies in the third paragraph. If both were moved by 30 the link would end up 60 further
// on; 30 shows that only the outer one carries it.
test('what stands inside another member moves with it, not twice', () => {
  const link = document.querySelector('a')!;
  setMultiSelectedElements([ps[2]!, link]);
  const before = link.getBoundingClientRect().left;
  mouse('mousedown', 10, 70);
  mouse('mousemove', 40, 70);
  mouse('mouseup', 40, 70);
  expect(link.getBoundingClientRect().left).toBeCloseTo(before + 30, 0);
});

test('the marks lie on their elements also where the page has moved and placed its body', () => {
  document.body.style.cssText = 'position:relative;margin:40px 60px;border:3px solid';
  setMultiSelectedElements([ps[0]!]);
  const mark = document.querySelector('[data-veskarune-overlay="multi-highlight"]')!.getBoundingClientRect();
  const { left, top } = ps[0]!.getBoundingClientRect();
  // The rectangles were read before this and do not change with the page, so the style can go
  // before the comparison.
  document.body.removeAttribute('style');
  expect([mark.left, mark.top]).toEqual([left - 2, top - 2]);
});

test('a placed box gets coordinates from the layer that placed it', () => {
  const move = vi.fn((..._: unknown[]) => []);
  provideCanvas({ commitAbsoluteMove: move });
  const box = frame.at('h1');
  setMultiSelectedElements([box]);
  mouse('mousedown', 310, 40, {}, box);
  mouse('mousemove', 330, 40, {}, box);
  mouse('mouseup', 330, 45, {}, box);
  // The distance runs from the press to the release, 330 - 310 and 45 - 40. The canvas function
  // receives it, and no transform is written on the box.
  expect(move).toHaveBeenCalledWith(box, { dx: 20, dy: 5 }, '');
  expect(box.style.transform).toBe('');
});

test('the handle follows its own pointer only, and gives way to a cancel', () => {
  const handle = document.querySelector('[data-lx-move]')!;
  const pointer = (type: string, pointerId: number, clientX: number) =>
    dispatchEvent(new PointerEvent(type, { pointerId, clientX, clientY: 10, cancelable: true }));
  beginGroupDragFromHandle(handle, 0, 10, 7);
  // The drag belongs to pointer 7, so a move of pointer 8 to 90 shifts nothing.
  pointer('pointermove', 8, 90);
  expect(shown()).toBe(0);
  pointer('pointermove', 7, 30);
  expect(shown()).toBe(30);
  pointer('pointercancel', 7, 30);
  expect(shown()).toBe(0);
  // A cancelled drag leaves nothing behind: a new one starts from 0, and its release at 25 counts
  // over the last move to 20.
  beginGroupDragFromHandle(handle, 0, 10, 7);
  pointer('pointermove', 7, 20);
  pointer('pointerup', 7, 25);
  expect(transforms()[0]).toBe('translate(25px, 0px)');
});

test('the arrow keys move the group by the handle, a held key in one step', () => {
  const handle = document.querySelector('[data-lx-move]')!;
  const steps = undoManager.undoStack.length;
  const key = (type: string, name: string, shiftKey = false) =>
    handle.dispatchEvent(new KeyboardEvent(type, { key: name, shiftKey, bubbles: true, cancelable: true }));
  // Three steps of 1 to the right and one of 10 down add up to 3 and 10. Only the keyup closes the
  // run, hence one undo step.
  for (let i = 0; i < 3; i++) key('keydown', 'ArrowRight');
  key('keydown', 'ArrowDown', true);
  key('keyup', 'ArrowDown');
  expect(transforms()[0]).toBe('translate(3px, 10px)');
  expect(undoManager.undoStack).toHaveLength(steps + 1);
});

test('with Alt held the group is drawn to what stands near it, without it follows the pointer', () => {
  const guides = vi.fn();
  provideCanvas({ renderGroupSnapGuides: guides });
  mouse('mousedown', 10, 10);
  // The group's right edge comes to 296, the heading begins at 300.
  mouse('mousemove', 206, 10, { altKey: true });
  // The pointer asks for 196, and the right edge at 296 is 4 short of the line at 300, so the
  // group goes to 200.
  expect(shown()).toBe(200);
  expect(guides.mock.lastCall?.[0]).toBe(300);
  // The same place without Alt lets go of the line at once and clears the guides.
  mouse('mousemove', 206, 10);
  expect(shown()).toBe(196);
  expect(guides).toHaveBeenLastCalledWith(null, null);
  mouse('mouseup', 206, 10);
});

test('among equally near lines the first pair wins, and nothing snaps from further away', () => {
  expect(nearestGroupSnap([0, 50, 100], [53, 3])).toEqual({ adjust: 3, line: 3 });
  expect(nearestGroupSnap([0], [6.9])).toEqual({ adjust: 6.9, line: 6.9 });
  // The reach ends just below SNAP_THRESHOLD + 1, so 6.9 is drawn and 7 is not.
  expect(nearestGroupSnap([0], [7])).toBeNull();
  // Without a starting box the move comes back as asked, even though the page's own lines have
  // been gathered.
  gatherGroupSnapTargets([], null);
  expect(computeGroupSnap(5, 6)).toEqual({ dx: 5, dy: 6, guideX: null, guideY: null });
});

/*
 * Drives the arranging of boxes on a slide in a real browser, through the same keys, mouse events
 * and toolbar commands that an editor uses. The handlers are installed once, while each test opens
 * a fresh slide with three boxes and an empty undo history. A test reads the styles and attributes
 * that were written, and usually ends by undoing everything and comparing the markup with what it
 * was at first. The later tests also cover neighbouring features that touch arranged boxes:
 * entering a group, cropping a picture and lines that join shapes.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { performUndo, undoManager } from '../../core/history/undo-history.ts';
import { assignIdsToDescendants, getOrAssignElementId } from '../../core/identity/element-ids.ts';
import { installPointerAndKeys } from '../../core/input/pointer-and-keys.ts';
import { clearMultiSelection, setMultiSelectedElements } from '../../core/multi-selection/multi-selection.ts';
import { multiSelectedElements } from '../../core/multi-selection/selected-elements.ts';
import { stripTransientEditorChrome } from '../../core/operations/clean-markup.ts';
import { selectElementForEdit } from '../../core/selection/element-selection.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';
import { openFrame, type TestFrame } from '../../core/test-frame.ts';
import { openImageCropper } from '../../editing/pictures/image-cropper.ts';
import { applyToolbarAction, registerToolbarCommands } from '../../editing/toolbar/dispatcher.ts';
import { LOOK_COMMANDS } from '../../editing/toolbar/element-look.ts';
import { startConnector } from '../lines/draw-connector.ts';
import { installLines } from '../lines/start-lines.ts';
import { installBoxKeys } from '../placing/box-keys.ts';
import { provideLayout } from '../start-canvas.ts';
import { installArrangeCommands } from './arrange-commands.ts';
import { installGroupMembers } from './group-members.ts';
import { canGroup, canUngroup, groupElements, groupMembersOf, ungroupElements } from './groups.ts';
import { zOrderState } from './stacking.ts';

/**
 * The slide measures 1000 by 500, so one percent is 10 pixels across but 5 down. Box "a" covers x
 * 100 to 200 and y 50 to 100, "b" x 300 to 400 and y 100 to 150, "c" x 800 to 900 and y 250 to
 * 300.
 */
const SLIDE = `<style>section{position:relative;width:1000px;height:500px} section>*{position:absolute;box-sizing:border-box}</style>
  <main data-lx-visual="presentation@v1"><section data-lumivex-slide data-lumivex-canvas>
  <div data-lumivex-box id="a" style="left:10%;top:10%;width:10%;height:10%"></div>
  <div data-lumivex-box id="b" style="left:30%;top:20%;width:10%;height:10%"></div>
  <div data-lumivex-box id="c" style="left:80%;top:50%;width:10%;height:10%"><img alt="" style="width:100%"></div>
  <aside data-lumivex-notes hidden>notes</aside></section></main>`;

beforeAll(() => {
  provideLayout();
  installPointerAndKeys();
  installBoxKeys();
  installArrangeCommands();
  registerToolbarCommands(LOOK_COMMANDS);
  installGroupMembers();
  installLines();
});

let frame: TestFrame;
let a: HTMLElement;
let b: HTMLElement;
let c: HTMLElement;
let before: string;
beforeEach(() => {
  frame = openFrame(SLIDE);
  document.body.style.margin = '0';
  // Ids are given before the markup is noted in `before`; given later, they would look like a
  // change that undo failed to take back.
  assignIdsToDescendants(document.body);
  [a, b, c] = ['#a', '#b', '#c'].map((id) => frame.at(id)) as [HTMLElement, HTMLElement, HTMLElement];
  before = frame.at('section').innerHTML;
  // The history is shared by all tests. Steps left over from an earlier one would be undone on the
  // wrong slide and spoil the counts.
  undoManager.undoStack.length = 0;
});

const undoAll = () => {
  while (undoManager.undoStack.length) performUndo();
  return frame.at('section').innerHTML;
};
const key = (name: string, more: KeyboardEventInit = {}) =>
  document.body.dispatchEvent(
    new KeyboardEvent('keydown', { key: name, bubbles: true, cancelable: true, ...more }),
  );
/**
 * Joins the ids in the order given, so a comparison with "abc" checks the order as well as the
 * members.
 */
const ids = (members: readonly Element[]) => members.map(({ id }) => id).join('');

test('a group can hold a group, which comes back when the outer one is taken apart', () => {
  expect([canGroup([a]), canGroup([a, b]), canUngroup(a)]).toEqual([false, true, false]);
  // The answer is the first box in the document, not the first in the list.
  expect(groupElements([b, a])).toBe(a);
  const inner = a.getAttribute('data-lx-group');
  expect(inner).toMatch(/^g_[0-9a-z]{7}$/);
  // Boxes that already form exactly one group can't be grouped once more.
  expect(canGroup([a, b])).toBe(false);
  // Only "b" and "c" are named, but "a" comes along because it shares a group with "b".
  groupElements([b, c]);
  expect(ids(groupMembersOf(c))).toBe('abc');
  // The attribute lists the groups from the outermost to the innermost, with a space between them.
  expect(b.getAttribute('data-lx-group')).toMatch(new RegExp(`^g_\\w{7} ${inner}$`));
  expect(ids(ungroupElements(b))).toBe('abc');
  expect(ids(groupMembersOf(a))).toBe('ab');
  // "c" was in the outer group only, so nothing is left for its attribute to say.
  expect(c.hasAttribute('data-lx-group')).toBe(false);
  expect(undoAll()).toBe(before);
});

test('the first restacking writes the order of all boxes, and the notes are none of them', () => {
  selectElementForEdit(b);
  const heights = () => [a, b, c].map((el) => el.style.zIndex);
  // Brings "b" to the front. None of the boxes had a `z-index` before, so all three get one, with
  // "c" moving down to 2.
  key('}', { ctrlKey: true, shiftKey: true });
  expect(heights()).toEqual(['1', '3', '2']);
  // The index counts from zero, so 2 of 3 is the top. A count of 3 shows that the notes are left
  // out.
  expect(zOrderState(b)).toEqual({ index: 2, count: 3 });
  const steps = undoManager.undoStack.length;
  // "b" is in front already; a move that changes nothing must not leave an empty step in the
  // history.
  key(']', { ctrlKey: true });
  expect(undoManager.undoStack).toHaveLength(steps);
  key('[', { metaKey: true });
  expect(heights()).toEqual(['1', '2', '3']);
  expect(undoAll()).toBe(before);
});

// The digits are the heights of "a", "b" and "c" in turn: "231" puts "c" at the bottom, then "a",
// then "b".
test.each([
  ['front', 'ab', '231'],
  ['forward', 'ab', '231'],
  ['back', 'ac', '132'],
  ['backward', 'ac', '132'],
])('several boxes that are brought to the %s keep their order', (move, chosen, heights) => {
  // The boxes are selected in reverse, to show that their order comes from the stack and not from
  // the selection.
  setMultiSelectedElements([...chosen].reverse().map((id) => frame.at(`#${id}`)));
  applyToolbarAction({ command: 'zOrder', value: move });
  expect([a, b, c].map((el) => el.style.zIndex).join('')).toBe(heights);
  expect(undoAll()).toBe(before);
});

test('boxes are lined up, spread and mirrored, each in one step', () => {
  setMultiSelectedElements([a, b, c]);
  applyToolbarAction({ command: 'alignObjects', value: 'top' });
  applyToolbarAction({ command: 'distributeObjects', value: 'h' });
  applyToolbarAction({ command: 'flipObject', value: 'h' });
  // The highest top is that of "a", at 10%. Across, 800 pixels less 300 of boxes leave two gaps of
  // 250, so "b" begins at 100 + 100 + 250 = 450, which is 45%.
  expect([a, b, c].map((el) => [el.style.left, el.style.top])).toEqual([
    ['10%', '10%'],
    ['45%', '10%'],
    ['80%', '10%'],
  ]);
  // Only "c" holds a picture; the empty boxes have no part to mirror and are passed over.
  expect(frame.at('img').style.scale).toBe('-1 1');
  expect(undoManager.undoStack).toHaveLength(3);
  expect(undoAll()).toBe(before);
});

test('a group that is dragged past the edge stays together, and its members in their places', () => {
  groupElements([a, b]);
  setMultiSelectedElements([a, b]);
  const mouse = (type: string, x: number, y: number) =>
    a.dispatchEvent(new MouseEvent(type, { bubbles: true, clientX: x, clientY: y, buttons: 1, detail: 1 }));
  mouse('mousedown', 150, 70);
  mouse('mousemove', 100, 90);
  mouse('mousemove', -300, 90);
  mouse('mouseup', -300, 90);
  // The mouse goes 450 to the left, but "a" has only 100 pixels to the edge. Both boxes stop after
  // 100, so "b" lands at 20% and keeps its distance. The 20 pixels down are 4% for both.
  expect([a, b].map((el) => [el.style.left, el.style.top])).toEqual([
    ['0%', '14%'],
    ['20%', '24%'],
  ]);
  expect(undoAll()).toBe(before);
});

test('the arrows move what is selected, and Ctrl with G groups it', () => {
  selectElementForEdit(a);
  key('ArrowRight');
  key('ArrowDown', { shiftKey: true });
  // An arrow key moves by 1 pixel, which is 0.1% across; with Shift it is 10 pixels, which is 2%
  // down.
  expect([a.style.left, a.style.top]).toEqual(['10.1%', '12%']);
  setMultiSelectedElements([a, b]);
  key('g', { ctrlKey: true });
  expect(ids(multiSelectedElements)).toBe('ab');
  key('ArrowLeft');
  key('ArrowLeft');
  // Releasing the key closes the step. The two presses before it count as one, which makes four in
  // all: right, down, group, left.
  document.body.dispatchEvent(new KeyboardEvent('keyup', { key: 'ArrowLeft', bubbles: true }));
  expect([a.style.left, b.style.left]).toEqual(['9.9%', '29.8%']);
  expect(undoManager.undoStack).toHaveLength(4);
  key('G', { ctrlKey: true, shiftKey: true });
  expect(canUngroup(a)).toBe(false);
  expect(undoAll()).toBe(before);
});

test('a double click goes into a group of the page, whose members then move alone', () => {
  // This group is one element around its members, unlike the boxes above that share an id. It has
  // no height of its own: its two pictures of 30 pixels make it 60 high.
  frame.at('section').innerHTML =
    '<div id="g" data-lumivex-box data-lx-group="" style="left:10%;top:10%;width:20%"><img id="i" alt="" style="display:block;width:50px;height:30px"><img id="j" alt="" style="display:block;width:50px;height:30px"></div>';
  // The new markup has no ids yet, and they must be there before it is noted for the comparison.
  assignIdsToDescendants(document.body);
  const whole = frame.at('section').innerHTML;
  const [group, member] = [frame.at('#g'), frame.at('#i')];
  const on = (type: string, x: number, y: number, target: Element = frame.at('#i')) =>
    target.dispatchEvent(
      new MouseEvent(type, { bubbles: true, cancelable: true, clientX: x, clientY: y, buttons: 1, detail: 1 }),
    );
  selectElementForEdit(group);
  // The point lies on the first picture, which covers x 100 to 150 and y 50 to 80.
  on('dblclick', 110, 60);
  expect(selectedElement).toBe(member);
  for (const [type, x] of [
    ['mousedown', 110],
    ['mousemove', 150],
    ['mouseup', 150],
  ] as const)
    on(type, x, 60);
  // Two hundred pixels wide, and as high as the pictures were.
  expect(frame.at('#i').getAttribute('style')).toBe(
    'display:block;width:25.000%;height:50.000%;left:20.000%;top:0.000%;position:absolute;margin:0',
  );
  // Escape goes one level up, from the member to its group, and adds nothing to the history.
  // Leaving the flow and moving were a single step.
  document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true }));
  expect(selectedElement?.id).toBe('g');
  expect(undoManager.undoStack).toHaveLength(1);
  expect(undoAll()).toBe(whole);
});

test('round corners of a box cut off those of the picture in it', () => {
  // The box is named as the target, so nothing needs to be selected. Hiding what overflows comes
  // in the same command, and is undone with it.
  applyToolbarAction({ command: 'borderRadius', target: '#c', value: '12px' });
  expect([c.style.borderRadius, c.style.overflow]).toEqual(['12px', 'hidden']);
  expect(undoAll()).toBe(before);
});

/** In the box "c", as large as it is. */
async function pictureToCrop(): Promise<HTMLImageElement> {
  const paper = document.createElement('canvas');
  // Twice as wide as high, like the box of 100 by 50 pixels, so the picture fills it exactly.
  [paper.width, paper.height] = [200, 100];
  const img = c.querySelector('img')!;
  img.src = paper.toDataURL();
  // The size of the picture is known only once it is decoded, and cropping needs it.
  await img.decode();
  return img;
}

/**
 * The pointer goes down at 0, 0, so the coordinates given are the distance dragged. Enter then
 * applies the crop.
 */
function dragCropEdge(mode: string, clientX: number, clientY: number): void {
  const handle = document.querySelector(`.lxk-crop-layer [data-mode="${mode}"]`)!;
  for (const [type, x, y] of [
    ['pointerdown', 0, 0],
    ['pointermove', clientX, clientY],
    ['pointerup', clientX, clientY],
  ] as const)
    handle.dispatchEvent(new PointerEvent(type, { clientX: x, clientY: y, bubbles: true, button: 0 }));
  window.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', cancelable: true }));
}

test('a turned picture is cropped along its own edges, and fills its frame in whatever form that gets', async () => {
  const img = await pictureToCrop();
  // Turned by a quarter, the box of 100 by 50 is seen as 50 by 100.
  c.style.transform = 'rotate(90deg)';
  const seen = c.getBoundingClientRect();
  selectElementForEdit(c);
  openImageCropper(img);
  // Its right edge lies below.
  dragCropEdge('e', 0, -50);
  const left = frame.at('#c').getBoundingClientRect();
  // Only the cropped edge may move: the other sides stay where they were seen, to within half a
  // pixel.
  for (const side of ['x', 'y', 'width'] as const) expect(left[side]).toBeCloseTo(seen[side], 0);
  expect(left.height).toBeCloseTo(seen.height - 50, 0);

  Object.assign(frame.at('#c').style, { transform: '', height: '30%' });
  const [outer, inner] = ['#c', '#c [data-lx-crop]'].map((at) => frame.at(at));
  expect(inner!.offsetHeight).toBe(outer!.offsetHeight);
  // What is left of the picture is 50 by 50, a ratio of 1, and it keeps that form although the
  // frame is now 150 high.
  expect(inner!.offsetWidth / inner!.offsetHeight).toBeCloseTo((seen.height - 50) / seen.width, 1);
});

test('a picture is cropped together with its frame, and shown whole again', async () => {
  const img = await pictureToCrop();
  const whole = frame.at('section').innerHTML;
  const place = () =>
    ['left', 'top', 'width', 'height'].map((side) =>
      Number.parseFloat(frame.at('#c').style.getPropertyValue(side)),
    );
  selectElementForEdit(c);
  openImageCropper(img);
  dragCropEdge('w', 50, 0);
  // The left edge goes 50 pixels inwards, from 800 to 850: the box begins at 85% and is 5% wide,
  // while its right edge stays at 900.
  expect(place()).toEqual([85, 50, 5, 10]);
  const [outer, inner] = ['#c', '#c [data-lx-crop]'].map((at) => frame.at(at).getBoundingClientRect());
  expect(inner).toEqual(outer);
  openImageCropper(frame.at('#c img') as HTMLImageElement);
  // The first button of the cropper shows the picture whole, which also gives the frame its old
  // place and size.
  document.querySelectorAll<HTMLElement>('[class*="crop"] button')[0]!.click();
  expect(place()).toEqual([80, 50, 10, 10]);
  expect(frame.at('#c').querySelector('[data-lx-crop]')).toBeNull();
  expect(undoAll()).toBe(whole);
});

test('a line that is moved with its shapes goes on joining them; moved alone it lets go', () => {
  for (const el of [a, b]) el.setAttribute('data-lx-shape', 'rectangle');
  const slide = frame.at('section');
  // From the right side of one to the left side of the other.
  const drawn = startConnector(slide, 202, 75, getOrAssignElementId, null, 'arrow');
  // Both ends lie two pixels away from the middle of a side, at 200, 75 and 300, 125, and are
  // bound to the shapes all the same.
  drawn.move(298, 125, false);
  drawn.end();
  getOrAssignElementId(drawn.box);
  // The markup is compared without the marks of the editor, since the selection differs between
  // the two moments.
  const whole = stripTransientEditorChrome(slide.outerHTML);
  const undone = () => undoAll() && stripTransientEditorChrome(slide.outerHTML);
  const line = () => frame.at('[data-lx-line]');
  const bound = () => ['from', 'to'].map((end) => line().getAttribute(`data-lx-line-${end}-el`));
  expect(bound()).toEqual([a, b].map(getOrAssignElementId));
  setMultiSelectedElements([a, b, line()]);
  key('ArrowDown', { shiftKey: true });
  document.body.dispatchEvent(new KeyboardEvent('keyup', { key: 'ArrowDown', bubbles: true }));
  // The end of the line is written in percent of the slide: it was at 200, 75 and went 10 pixels
  // down to 85, which is 17% of 500.
  expect([a.style.top, line().getAttribute('data-lx-line-from')]).toEqual(['12%', '20 17']);
  expect(bound()).toEqual([a, b].map(getOrAssignElementId));
  expect(undone()).toBe(whole);
  // Aligned with what it joins, the arrow goes from side to side, and doesn't count in the edges.
  setMultiSelectedElements([a, b, line()]);
  applyToolbarAction({ command: 'alignObjects', value: 'top' });
  // "b" goes up to the top of "a", so the middles of both sides are at y 75, and the line runs
  // level at 15%.
  expect([a.style.top, b.style.top].map(Number.parseFloat)).toEqual([10, 10]);
  expect(line().getAttribute('data-lx-line-from')).toBe('20 15');
  expect(line().getAttribute('data-lx-line-to')).toBe('30 15');
  expect(bound()).toEqual([a, b].map(getOrAssignElementId));
  expect(undone()).toBe(whole);
  // A rubber band around some boxes also picks the arrows that it touches.
  setMultiSelectedElements([a, c, line()]);
  applyToolbarAction({ command: 'alignObjects', value: 'top' });
  // "b" is not selected here, yet the line must not let go of it just because the line was picked
  // along with other boxes.
  expect(bound()).toEqual([a, b].map(getOrAssignElementId));
  expect(undone()).toBe(whole);
  // One that only begins at a box goes along as it is, and goes on beginning there.
  for (const name of ['el', 'site']) line().removeAttribute(`data-lx-line-to-${name}`);
  setMultiSelectedElements([line(), a]);
  key('ArrowDown', { shiftKey: true });
  document.body.dispatchEvent(new KeyboardEvent('keyup', { key: 'ArrowDown', bubbles: true }));
  // The free end goes down by the same 2% as the bound one, from 25 to 27.
  expect(['from', 'to'].map((end) => line().getAttribute(`data-lx-line-${end}`))).toEqual(['20 17', '30 27']);
  expect(bound()).toEqual([getOrAssignElementId(a), null]);
  undoAll();
  // The attributes were taken away by hand, outside the history, so undo can't bring them back and
  // they are written again.
  line().setAttribute('data-lx-line-to-el', getOrAssignElementId(b));
  line().setAttribute('data-lx-line-to-site', 'w');
  clearMultiSelection();
  selectElementForEdit(line());
  key('ArrowDown', { shiftKey: true });
  // Alone, the line is moved away from both shapes, and so loses both bonds; the undo below
  // restores them together with the place.
  expect(bound()).toEqual([null, null]);
  undoAll();
  expect(bound()).toEqual([a, b].map(getOrAssignElementId));
});

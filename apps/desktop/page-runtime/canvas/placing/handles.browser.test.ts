import { afterEach, beforeAll, beforeEach, expect, onTestFinished, test } from 'vitest';
import { cdp, page } from 'vitest/browser';
import { setReadOnlyState } from '../../core/frame/frame-state.ts';
import { performUndo, undoManager } from '../../core/history/undo-history.ts';
import { assignIdsToDescendants } from '../../core/identity/element-ids.ts';
import { installPointerAndKeys } from '../../core/input/pointer-and-keys.ts';
import { selectElementForEdit } from '../../core/selection/element-selection.ts';
import { openFrame, type TestFrame } from '../../core/test-frame.ts';
import { provideLayout } from '../start-canvas.ts';
import { installHandles } from './handles.ts';

const SLIDE = `<style>section{position:relative;width:1000px;height:500px} section>*{position:absolute;box-sizing:border-box}</style>
  <main data-lx-visual="presentation@v1"><section data-lumivex-slide data-lumivex-canvas>
  <div data-lumivex-box id="a" style="left: 10%; top:20%;width:20%;height:20%"></div>
  <div data-lumivex-box id="b" style="left:50%;top:60%;width:20%;height:20%"></div></section></main>`;

beforeAll(async () => {
  await page.viewport(1100, 700);
  provideLayout();
  installPointerAndKeys();
  installHandles();
});

let frame: TestFrame;
let box: HTMLElement;
beforeEach(() => {
  frame = openFrame(SLIDE);
  document.body.style.margin = '0';
  assignIdsToDescendants(document.body);
  box = frame.at('#a');
  selectElementForEdit(box);
  undoManager.undoStack.length = 0;
});
afterEach(() => document.body.removeAttribute('style'));

const handle = (name: string) => frame.at(`[data-lx-handle="${name}"]`);
const mouse = (
  type: string,
  x: number,
  y: number,
  more: MouseEventInit = {},
  on: EventTarget = document.body,
) =>
  on.dispatchEvent(
    new MouseEvent(type, { bubbles: true, cancelable: true, clientX: x, clientY: y, buttons: 1, ...more }),
  );
const style = () => frame.at('#a').getAttribute('style');
const guides = () => document.querySelectorAll('[data-veskarune-overlay="snap-guides"] > *').length;

test('undo in the middle of a gesture takes back that gesture, and nothing else', () => {
  const first = style();
  const drag = (from: [number, number], to: [number, number], on?: Element) => {
    mouse('mousedown', ...from, {}, on);
    mouse('mousemove', ...to);
  };
  drag([300, 150], [400, 150], handle('e'));
  mouse('mouseup', 400, 150);
  const second = style();
  drag([400, 150], [500, 150], handle('e'));
  expect(style()).not.toBe(second);
  performUndo();
  expect(style()).toBe(second);
  mouse('mousemove', 520, 150);
  mouse('mouseup', 520, 150);
  drag([200, 150], [300, 250], box);
  performUndo();
  mouse('mousemove', 320, 250);
  mouse('mouseup', 320, 250);
  expect([style(), undoManager.undoStack.length]).toEqual([second, 1]);
  performUndo();
  expect(style()).toBe(first);
});

test('a side that is dragged near a line with Alt meets it, and one undo takes all of it back', () => {
  const before = style();
  mouse('mousedown', 300, 150, {}, handle('e'));
  mouse('mousemove', 400, 150, { altKey: true });
  expect(guides()).toBe(0);
  mouse('mousemove', 495, 150, { altKey: true });
  expect([style(), guides()]).toEqual(['left: 10%; top:20%;width:40.000%;height:20%', 1]);
  mouse('mousemove', 495, 150);
  expect([style(), guides()]).toEqual(['left: 10%; top:20%;width:39.500%;height:20%', 0]);
  mouse('mousemove', 300, 150);
  expect(style()).toBe(before);
  mouse('mousemove', 495, 150);
  mouse('mouseup', 495, 150);
  expect(undoManager.undoStack).toMatchObject([{ type: 'elementReplace', label: 'Resize' }]);
  expect(frame.posted('operation')).toHaveLength(1);
  performUndo();
  expect(style()).toBe(before);
});

test('Escape lets go of a handle, and the box is as it was', () => {
  const before = style();
  mouse('mousedown', 200, 74, {}, handle('rotate'));
  mouse('mousemove', 300, 150);
  expect(style()).toContain('rotate(90deg)');
  document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
  mouse('mousemove', 200, 300);
  mouse('mouseup', 200, 300);
  expect([style(), undoManager.undoStack.length]).toEqual([before, 0]);
  expect(document.body.getAttribute('style')).toBe('margin: 0px;');
});

test('with Shift a box turns in steps of fifteen degrees', () => {
  mouse('mousedown', 200, 50, {}, handle('rotate'));
  const at = (deg: number) => {
    const turn = (deg * Math.PI) / 180;
    mouse('mousemove', 200 + 100 * Math.sin(turn), 150 - 100 * Math.cos(turn), { shiftKey: true });
    return /rotate.*/.exec(style() ?? '')?.[0];
  };
  expect([at(22), at(23), at(0.4)]).toEqual(['rotate(15deg)', 'rotate(30deg)', undefined]);
  mouse('mouseup', 200, 50);
  expect(undoManager.undoStack).toHaveLength(0);
});

test('a finger drags a handle as the mouse does', () => {
  const touch = (type: string, x: number, on: EventTarget = document) => {
    const point = new Touch({ identifier: 1, target: document.body, clientX: x, clientY: 150 });
    const touches = type === 'touchend' ? [] : [point];
    on.dispatchEvent(
      new TouchEvent(type, { bubbles: true, cancelable: true, touches, changedTouches: [point] }),
    );
  };
  touch('touchstart', 300, handle('e'));
  touch('touchmove', 350);
  touch('touchend', 350);
  touch('touchmove', 600);
  expect(style()).toContain('width:25.000%');
  expect(undoManager.undoStack).toHaveLength(1);
});

test('a page that may only be read keeps its sizes', () => {
  setReadOnlyState(true, 'offline');
  mouse('mousedown', 300, 150, {}, handle('e'));
  mouse('mousemove', 400, 150);
  mouse('mouseup', 400, 150);
  expect(style()).toContain('width:20%');
});

test('with the system’s own colours, the frame and the handles of what is selected can be seen', async () => {
  const look = (value: string) =>
    (cdp() as unknown as { send(name: string, at: object): Promise<void> }).send('Emulation.setEmulatedMedia', {
      features: [{ name: 'forced-colors', value }],
    });
  onTestFinished(() => look(''));
  await look('active');
  const styleOf = (el: Element) => getComputedStyle(el);
  expect(styleOf(frame.at('[data-veskarune-overlay="selection-frame"]')).outline).toMatch(/3px/);
  expect(styleOf(handle('se')).boxShadow).not.toBe('none');
  expect(styleOf(handle('se')).backgroundColor).toBe('rgb(255, 255, 255)');
});

test.each([
  ['picture', 150, 150, 'left:20.000%'],
  ['time line', 150, 390, 'left:10%'],
  ['button in its middle', 300, 250, 'left:10%'],
])('a film is dragged by its picture alone: by its %s', (_, x, y, place) => {
  const film = document.createElement('video');
  film.controls = true;
  film.setAttribute('data-lumivex-box', '');
  film.setAttribute('style', 'left:10%;top:20%;width:40%;height:60%');
  frame.at('section').append(film);
  mouse('mousedown', x, y, {}, film);
  mouse('mousemove', x + 100, y);
  mouse('mouseup', x + 100, y);
  expect(film.getAttribute('style')).toContain(place);
});

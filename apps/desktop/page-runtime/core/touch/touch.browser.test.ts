/*
 * Sends made-up touch events to elements of a page in a real browser and checks what the gestures
 * make of them: selections, typing, clicks, sheet taps and marquees. The listeners are installed
 * once, while every test opens its own page under a faked clock, so that holds and double taps
 * last exactly as long as a test says. What happened is read from the shared selection state, from
 * messages to the host and from mocks that stand in for neighbours, which are put back after each
 * test.
 */
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { setMobileEditingEngaged } from '../frame/frame-state.ts';
import { beginFrame } from '../frame/test-mode.ts';
import { assignIdsToDescendants } from '../identity/element-ids.ts';
import { installPointerAndKeys } from '../input/pointer-and-keys.ts';
import { installSelectModes } from '../multi-selection/select-modes.ts';
import { multiSelectedElements, multiSelectMarquee } from '../multi-selection/selected-elements.ts';
import { documents, provideDocuments } from '../neighbours/documents.ts';
import { provideSheets, sheets } from '../neighbours/sheets.ts';
import { provideTextEditing, textEditing } from '../neighbours/text-editing.ts';
import { selectedElement } from '../selection/selected-element.ts';
import { openFrame, type TestFrame } from '../test-frame.ts';
import { installTouchGestures } from './touch-gestures.ts';
import { TOUCH_DOUBLE_TAP_MS, TOUCH_LONG_PRESS_MS } from './touch-limits.ts';

const PAGE =
  '<style>p{margin:0;height:60px;width:200px}</style><p id="a">one</p><p id="b">two</p><p id="c">three</p><button>Go</button>';

/**
 * Copied before a test provides its own functions, so that afterEach has the first ones to give
 * back.
 */
const neutral = { text: { ...textEditing }, documents: { ...documents }, sheets: { ...sheets } };

beforeAll(() => {
  installPointerAndKeys();
  installTouchGestures();
  installSelectModes();
});

let frame: TestFrame;
const open = (html = PAGE) => {
  frame = openFrame(html);
  assignIdsToDescendants(document.body);
  beginFrame({ touch: true });
  setMobileEditingEngaged(true);
};
beforeEach(() => {
  // Date has to move together with the timers: a hold is found by a timer, but touchEnd and
  // isDoubleTap compare times from Date.now().
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  open();
});
afterEach(() => {
  // Lets what is still waiting, such as the caret that is placed after typing starts, run while
  // the test's own functions are there. It has to come before the real timers return, as faked
  // ones would then never fire.
  vi.advanceTimersByTime(1000);
  vi.useRealTimers();
  provideTextEditing(neutral.text);
  provideDocuments(neutral.documents);
  provideSheets(neutral.sheets);
});

/** Answers whether the browser may go on with the touch itself. */
function touch(type: string, target: Element, x: number, y: number, fingers = 1): boolean {
  const one = new Touch({ identifier: 1, target, clientX: x, clientY: y });
  // A lifted finger is no longer among the touches, only among the changed ones. For several
  // fingers the same one is repeated, because the gestures only count them.
  const touches = type === 'touchend' ? [] : Array.from({ length: fingers }, () => one);
  // False means that a listener called preventDefault. Only touchend can tell: the gestures listen
  // to touchstart and touchmove passively, where preventDefault has no effect.
  return target.dispatchEvent(
    new TouchEvent(type, { touches, changedTouches: [one], bubbles: true, cancelable: true }),
  );
}
const middleOf = (selector: string) => {
  const target = frame.at(selector);
  const { left, top, height } = target.getBoundingClientRect();
  return [target, left + 20, top + height / 2] as const;
};
function tap(selector: string): boolean {
  const at = middleOf(selector);
  touch('touchstart', ...at);
  return touch('touchend', ...at);
}
function hold(selector: string): void {
  const at = middleOf(selector);
  touch('touchstart', ...at);
  // The timer is due at exactly this time. It marks the touch as a long press, so the touchend
  // that follows does not tap as well.
  vi.advanceTimersByTime(TOUCH_LONG_PRESS_MS);
  touch('touchend', ...at);
}
/**
 * Two taps 320 ms apart still make a double tap; 321 is the first distance that does not.
 */
const later = () => vi.advanceTimersByTime(TOUCH_DOUBLE_TAP_MS + 1);
const chip = () => document.querySelector('[data-veskarune-overlay="touch-chip"]');
const taken = () => multiSelectedElements.map((el) => el.id).join(' ');

test('until the person has asked to edit, the page has every touch', () => {
  frame.hear('mobile-editing:set', { engaged: false });
  expect(tap('#a')).toBe(true);
  hold('#a');
  expect(selectedElement).toBeNull();
  expect(multiSelectedElements).toHaveLength(0);
});

test('a hold and two taps pick three; tapping them again, or the page, ends it', () => {
  hold('#a');
  tap('#b');
  tap('#c');
  expect(taken()).toBe('a b c');
  expect(chip()?.textContent).toContain('3 selected');
  // The third tap empties the selection, and that alone ends the mode and removes the chip.
  for (const selector of ['#a', '#b', '#c']) tap(selector);
  expect(chip()).toBeNull();
  hold('#b');
  // A tap on the body itself ends the mode at once, whatever is still selected.
  touch('touchstart', document.body, 300, 300);
  touch('touchend', document.body, 300, 300);
  expect(taken()).toBe('');
  expect(chip()).toBeNull();
});

test('a finger that scrolls neither taps nor holds, and a second finger ends both', () => {
  const [target, x, y] = middleOf('#a');
  touch('touchstart', target, x, y);
  // 30 px is more than the 10 that a tap may stray, so the hold's timer is cleared and the
  // touchend is left to the browser.
  touch('touchmove', target, x, y + 30);
  vi.advanceTimersByTime(TOUCH_LONG_PRESS_MS);
  expect(touch('touchend', target, x, y + 30)).toBe(true);
  touch('touchstart', target, x, y);
  // The second finger makes the gestures forget where the touch began, so neither the timer nor
  // the touchend finds a target.
  touch('touchstart', target, x, y, 2);
  vi.advanceTimersByTime(TOUCH_LONG_PRESS_MS);
  touch('touchend', target, x, y);
  expect(selectedElement).toBeNull();
  expect(multiSelectedElements).toHaveLength(0);
});

test('a tap picks, two soon after each other type there, two apart pick twice', () => {
  const start = vi.fn();
  provideTextEditing({ startTextEditing: start });
  expect(tap('#a')).toBe(false);
  expect(selectedElement).toBe(frame.at('#a'));
  later();
  tap('#a');
  expect(start).not.toHaveBeenCalled();
  // No time has passed since the tap before, and the place is the same, so these two are one
  // double tap. The first tap is 321 ms older and does not count.
  tap('#a');
  expect(start).toHaveBeenCalledWith(frame.at('#a'));
});

test('in the text that is being written a touch moves the caret', () => {
  const host = frame.at('#a');
  // A paragraph takes no focus without a tabindex, and on a touch screen the browser keeps the
  // touch only while the focus is in the text being written.
  host.tabIndex = 0;
  host.focus();
  provideTextEditing({ editingElement: () => host });
  expect(tap('#a')).toBe(true);
});

// The rows follow the order in which a tap looks for its element: a card, something interactive, a
// picture, a block of text. In the last row the link is found before its picture.
test.each([
  ['<div data-lumivex-card><p>x</p></div>', 'p', 'div'],
  ['<button><span>x</span></button>', 'span', 'button'],
  ['<p><b>x</b></p>', 'b', 'p'],
  ['<a href="#x"><img width="60" height="60"></a>', 'img', 'a'],
])('in %s a tap on %s picks the %s', (html, on, picked) => {
  open(html);
  tap(on);
  expect(selectedElement).toBe(frame.at(picked));
});

test('a tap uses the box of a checklist and a line to sign, two open an equation or a quiz; none types', () => {
  open(
    '<ul data-lx-list="check"><li>x</li></ul><figure data-lx-signature><p>Tenant</p></figure>' +
      '<p><span data-lx-equation="inline">a</span></p>' +
      '<section data-lx-object contenteditable="false"><form><b>Why?</b></form></section>',
  );
  const start = vi.fn();
  provideTextEditing({
    startTextEditing: start,
    // Answers for any point in the item, so the tap need not hit the box exactly.
    checklistBoxAt: (el) => el.closest<HTMLElement>('li'),
  });
  const clicked: string[] = [];
  const hears = new AbortController();
  const note = ({ type, target }: Event) => clicked.push(`${type} ${(target as Element).localName}`);
  for (const type of ['click', 'dblclick'])
    window.addEventListener(type, note, { capture: true, signal: hears.signal });
  // Each tap on the list item is a single click, even the second. Of the two on the equation, the
  // first only picks it and clicks nothing; the second sends both the click and the dblclick. The
  // same goes for the quiz.
  for (const selector of ['li', 'li', 'figure p', 'span', 'span', 'b', 'b']) tap(selector);
  hears.abort();
  expect(clicked).toEqual([
    'click li',
    'click li',
    'click p',
    'click span',
    'dblclick span',
    'click b',
    'dblclick b',
  ]);
  expect(start).not.toHaveBeenCalled();
});

test('a tap on a picture that is still missing asks for one', () => {
  open('<div data-lumivex-placeholder="image"><i>Add a picture</i></div>');
  const fill = vi.fn();
  provideDocuments({ mediaPlaceholderKind: () => 'image', fillMediaPlaceholder: fill });
  tap('i');
  expect(fill).toHaveBeenCalledWith(frame.at('div'), 'image');
  expect(selectedElement).toBeNull();
});

test('the cells of a sheet take taps before the page is being edited, and each only once', () => {
  open('<table><tr><td>1</td></tr></table>');
  setMobileEditingEngaged(false);
  const cellOf = (el: Element) => el.closest('td');
  const tapped = vi.fn();
  provideSheets({ gridCellOf: cellOf, sheetEntryCell: cellOf, sheetTouchTap: tapped });
  expect(tap('td')).toBe(false);
  tap('td');
  // Two taps make two calls, the second of them marked as double, and the gestures of the page
  // select nothing beside them.
  expect(tapped.mock.calls.map(([, double]) => double)).toEqual([false, true]);
  expect(selectedElement).toBeNull();
});

test('with the marquee armed a finger draws it once, whether or not it covers anything', () => {
  const drag = (fromY: number, toY: number, x = 250) => {
    touch('touchstart', document.body, x, fromY);
    touch('touchmove', document.body, 20, toY);
    expect(document.querySelector('[data-veskarune-overlay="touch-marquee"]')).not.toBeNull();
    touch('touchend', document.body, 20, toY);
    expect(document.querySelector('[data-veskarune-overlay="touch-marquee"]')).toBeNull();
    expect(multiSelectMarquee).toBeNull();
  };
  frame.hear('multi-select:enter');
  // The rectangle reaches from 5 to 80 px down. The paragraphs are 60 px high, so it meets the
  // first two and ends above the third.
  drag(5, 80);
  expect(taken()).toBe('a b');
  expect(chip()).not.toBeNull();
  frame.hear('multi-select:exit');
  frame.hear('multi-select:enter');
  expect(frame.posted('multi-select:exited')).toEqual([]);
  // This is drawn below all that the page holds. With nothing covered, the host has to be told,
  // since it still shows the marquee as armed.
  drag(500, 560);
  expect(taken()).toBe('');
  expect(frame.posted('multi-select:exited')).toEqual([{ reason: 'empty' }]);
});

test('on a computer with a touch screen taps are clicks, and fields are left to the browser', () => {
  open(`${PAGE}<input>`);
  beginFrame();
  // The last tap is remembered from test to test; moving the clock on keeps an old one from
  // pairing with the first tap here.
  later();
  const clicks: number[] = [];
  const note = (event: Event) => clicks.push((event as MouseEvent).detail);
  addEventListener('click', note, true);
  expect(tap('#a')).toBe(false);
  tap('#a');
  expect(tap('input')).toBe(true);
  removeEventListener('click', note, true);
  // Both come from the paragraph, counted as the first and second click of a row. The field adds
  // none, because its touch is not turned into a click.
  expect(clicks).toEqual([1, 2]);
  expect(selectedElement).toBe(frame.at('#a'));
});

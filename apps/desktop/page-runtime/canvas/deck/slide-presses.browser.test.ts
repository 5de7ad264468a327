/*
 * Tests the rectangle and the group press on their own, without the window listeners that normally
 * drive them. Hand-made tools stand in for the real selection, and what they are told to select
 * lands in local variables that the tests read. Three boxes at known pixel positions are built
 * anew before each test.
 */
import { beforeEach, expect, test } from 'vitest';
import { type GroupPressTools, pendingMember, selectGroupOnPress } from './group-press.ts';
import { type MarqueeTools, maybeBeginSlideMarquee } from './slide-marquee.ts';

let slide: HTMLElement;
let picked: readonly Element[] = [];
const objects = () => [...slide.children] as HTMLElement[];
const words = (elements: readonly Element[]) => elements.map((el) => el.textContent).join('');

/** Boxes 50 px wide in a row of 100 px steps; "a" and "b" are a group. */
beforeEach(() => {
  // So "a" covers 0 to 50 px, "b" 100 to 150 and "c" 200 to 250.
  const box = (word: string, at: number) =>
    `<div style="position:absolute;top:0;left:${at * 100}px;width:50px;height:50px">${word}</div>`;
  document.body.innerHTML = `<section data-lumivex-slide style="position:fixed;inset:0">${['a', 'b', 'c'].map(box).join('')}</section>`;
  slide = document.querySelector('section')!;
  picked = [];
});

const groupOf = (el: Element) => (el === objects()[2] ? [el as HTMLElement] : objects().slice(0, 2));

const marquee: MarqueeTools = {
  colour: '#0f766e',
  backgroundSlideAt: (el) => (el === slide ? slide : null),
  // "c" counts as already selected, which matters only when Shift adds to it: hence "cab", with
  // the old selection first.
  current: () => [objects()[2]!],
  objectsOn: objects,
  groupOf,
  swallowNextClick() {},
  select(found) {
    picked = found;
  },
};

function press(target: Element, options: MouseEventInit, time?: number): MouseEvent {
  const event = new MouseEvent('mousedown', { bubbles: true, ...options });
  // An event has no target until it is dispatched, and the code under test reads it.
  target.dispatchEvent(event);
  // The timestamp is read-only on the event, so a property of its own covers it.
  if (time !== undefined) Object.defineProperty(event, 'timeStamp', { value: time });
  return event;
}

test.each([
  ['meets one of a group', {}, [160, 30], 'ab'],
  ['adds to what is selected', { shiftKey: true }, [160, 30], 'cab'],
  ['meets nothing', {}, [180, 30], ''],
])('a rectangle that %s', (_, keys, [x, y], expected) => {
  const tracker = maybeBeginSlideMarquee(press(slide, { clientX: 190, clientY: 60, ...keys }), marquee)!;
  // Four pixels each way are still a click, not a rectangle.
  expect(tracker.move({ clientX: 194, clientY: 56 })).toBe(false);
  // From the gap between "b" and "c" to the left.
  expect(tracker.move({ clientX: x! - (expected ? 20 : 0), clientY: y! })).toBe(true);
  expect(tracker.end({})).toBe(true);
  expect(words(picked)).toBe(expected);
  expect(document.querySelector('[data-testid="slide-marquee"]')).toBeNull();
});

test('a press with Ctrl or on a box draws no rectangle, a click none, and a cancelled one picks nothing', () => {
  const begin = (target: Element, options: MouseEventInit) =>
    maybeBeginSlideMarquee(press(target, options), marquee);
  expect([begin(slide, { ctrlKey: true }), begin(slide, { button: 2 }), begin(objects()[0]!, {})]).toEqual([
    null,
    null,
    null,
  ]);
  // Nothing was drawn, so the answer is false and the press remains a plain click.
  expect(begin(slide, {})!.end({})).toBe(false);
  const tracker = begin(slide, {})!;
  tracker.move({ clientX: 300, clientY: 300 });
  picked = objects();
  expect(tracker.end(null)).toBe(true);
  expect(picked).toHaveLength(3);
});

test('a quick second press reaches into a group, a third is not another double one', () => {
  let multi: readonly HTMLElement[] = [];
  let selected: Element | null = null;
  const tools: GroupPressTools = {
    busy: () => false,
    isOverlay: () => false,
    pageElementAt: () => null,
    unitOf: (el) => el as HTMLElement,
    groupIdOf: (el) => (el === objects()[2] ? null : 'g'),
    membersOf: groupOf,
    multi: () => multi,
    selected: () => selected,
    setMulti(members) {
      multi = members;
    },
  };
  const [a, , c] = objects();
  // Joins the answer and the member reached for; a lone space means neither.
  const at = (el: Element, time: number, x = 10) =>
    [selectGroupOnPress(press(el, { clientX: x, clientY: 10 }, time), tools), pendingMember?.textContent].join(
      ' ',
    );
  expect(at(c!, 0)).toBe(' ');
  expect([at(a!, 1000), words(multi)]).toEqual(['group ', 'ab']);
  // 300 ms after the first press, this one reaches "a" inside the group. The third, 200 ms later,
  // starts over.
  expect(at(a!, 1300)).toBe('group a');
  expect(at(a!, 1500)).toBe('group ');
  // Quick enough, but 20 px away; the next is at the same spot but 600 ms late.
  expect(at(a!, 1800, 30)).toBe('group ');
  expect(at(a!, 2400, 30)).toBe('group ');
  multi = [];
  selected = a!;
  // Once "a" is selected alone, a press on it no longer picks the group.
  expect(at(a!, 5000)).toBe(' ');
});

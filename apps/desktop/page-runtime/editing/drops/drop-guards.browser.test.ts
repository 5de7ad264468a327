/*
 * Runs the three drop corrections against real DOM. Each test writes a page, builds a placement
 * from selectors, passes it through one correction and compares the sentence that `told` makes of
 * the result. Selectors are resolved when a placement is built, so the page has to be open first.
 */
import { expect, test } from 'vitest';
import { openPage } from '../written-page.ts';
import {
  clampFlowDropToOwnLine,
  type DropPlacement,
  keepInsideDocTab,
  keepStructureValid,
} from './drop-guards.ts';

/** "before #a in #b" for a placement. */
function told(placement: Partial<DropPlacement> | null): string {
  // Only null reads as "stays"; a placement handed back unchanged is still told in full.
  if (!placement) return 'stays';
  const name = (el: Element | undefined) => (el?.id ? `#${el.id}` : el?.localName);
  const { caret, target, parent, insertBefore } = placement;
  if (caret) return `at ${caret.offset} of "${caret.node.data}"`;
  if (target === parent) return `in ${name(parent)}`;
  return `${insertBefore ? 'before' : 'after'} ${name(target)} in ${name(parent)}`;
}

const at = (selector: string) => document.querySelector(selector)!;
const place = (target: string, insertBefore: boolean): DropPlacement => ({
  target: at(target),
  parent: at(target).parentElement!,
  insertBefore,
});

test('a block goes into the cell or the row that it was dropped beside', () => {
  openPage(
    '<table><tbody><tr id="row"><td id="cell"><p id="a">a</p><p id="b">b</p></td><td id="empty">c</td></tr></tbody></table><ul id="list"><li id="item"><p id="c">c</p></li></ul><p id="new">x</p>',
  );
  const drop = (target: string, insertBefore: boolean, el = '#new') =>
    told(keepStructureValid(place(target, insertBefore), at(el)));
  expect(drop('#cell', true)).toBe('before #a in #cell');
  expect(drop('#cell', false)).toBe('after #b in #cell');
  // This cell holds text but no element to stand beside, so the cell itself becomes both target
  // and parent.
  expect(drop('#empty', false)).toBe('in #empty');
  expect(drop('#item', false)).toBe('after #c in #item');
  expect(drop('#item', true, '#item')).toBe('before #item in #list');
  // A table part is let through as it is, while `#new` in the same place went into the cell.
  expect(drop('#cell', true, '#row')).toBe('before #cell in #row');
  expect(drop('#list', true)).toBe('before #list in section');
});

test('what is dropped beside a tab goes into it', () => {
  // The overlay is the last child, yet "after" must land behind `#b`, since overlays are not
  // counted as content.
  const { tab } = openPage('<p id="a">a</p><p id="b">b</p><i data-veskarune-overlay="x"></i>');
  tab.id = 'tab';
  expect(told(keepInsideDocTab(place('#tab', true)))).toBe('before #a in #tab');
  expect(told(keepInsideDocTab(place('#tab', false)))).toBe('after #b in #tab');
  expect(told(keepInsideDocTab(place('#a', false)))).toBe('after #a in #tab');
  // Without child elements the place becomes a caret in the nearest text: the end of "more" is
  // offset 4.
  tab.replaceChildren('words', document.createComment(''), 'more');
  expect(told(keepInsideDocTab(place('#tab', false)))).toBe('at 4 of "more"');
  tab.replaceChildren();
  expect(told(keepInsideDocTab(place('#tab', true)))).toBe('in #tab');
});

test('an object of a line stays in its line', () => {
  openPage('<p id="before">x</p><p id="home"><img id="first"> words <b id="last">x</b></p><p id="after">y</p>');
  const drag = (el: string, placement: Partial<DropPlacement>) =>
    told(clampFlowDropToOwnLine(placement, at(el), at('#home')));
  expect(drag('#last', place('#before', true))).toBe('before #first in #home');
  // The nearest edge of the line is the dragged image itself, so there is nowhere to move it.
  expect(drag('#first', place('#before', true))).toBe('stays');
  expect(drag('#first', place('#after', false))).toBe('after #last in #home');
  expect(drag('#first', place('#last', true))).toBe('before #last in #home');
  const caret = (selector: string) => ({ caret: { node: at(selector).firstChild as Text, offset: 0 } });
  // A caret has no `insertBefore`; the side comes from document order, and `#before` precedes
  // `#home`.
  expect(drag('#last', caret('#before'))).toBe('before #first in #home');
  expect(drag('#last', caret('#last'))).toBe('at 0 of "x"');
});

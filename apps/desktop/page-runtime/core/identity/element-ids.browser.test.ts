/*
 * Checks how elements get their ids and how they are located, on a real browser document that
 * openFrame fills with a small page. The tests call the identity functions, then read ids back
 * from the page or look at the messages posted to the host. For loading, a second parse of the
 * same markup plays the shell's copy, since both sides must reach equal ids independently.
 */
import { expect, test } from 'vitest';
import { ensureElementIds } from '#shared/page/dom/ensure-element-ids.ts';
import { deterministicIdsFor } from '#shared/page/dom/test-ids.ts';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { canvas, provideCanvas } from '../neighbours/canvas.ts';
import { openFrame } from '../test-frame.ts';
import {
  assignIdsToDescendants,
  captureEditorIds,
  dedupeElementIds,
  getElementId,
  reuniqueClonedIdentities,
} from './element-ids.ts';
import { buildCssSelector, buildDomPath } from './element-selectors.ts';
import { assignElementIdsOnLoad, repairSlideMarkersOnLoad } from './ids-on-load.ts';

/**
 * The id that follows from the position of a lone element. The second case below puts it on the
 * later paragraph, so the new first one would derive the same id and clash.
 */
function idOfFirst(tag: string): string {
  const doc = new DOMParser().parseFromString(`<${tag}>`, 'text/html');
  return deterministicIdsFor(doc)(doc.querySelector(tag)!);
}

test.each([
  [
    'the later of two equal ids is renewed',
    '<p data-lumivex-ele-id="a">1</p><h2 data-lumivex-ele-id="a">2</h2>',
  ],
  // A paragraph was put before one that got its id when it was the first.
  [
    'an id that stands further down is not given again',
    `<p>new</p><p data-lumivex-ele-id="${idOfFirst('p')}">1</p>`,
  ],
])('on load %s, as in the shell’s copy', (_what, page) => {
  const copy = new DOMParser().parseFromString(page, 'text/html');
  ensureElementIds(copy);
  const { posted } = openFrame(page);
  assignElementIdsOnLoad();
  const ids = [...document.body.children].map(getElementId);
  expect(ids).toEqual([...copy.body.children].map(getElementId));
  // Equality alone would also hold if both sides repeated one id.
  expect(new Set(ids).size).toBe(2);
  expect(posted('content-changed')).toMatchObject([{ selector: 'body', machine: true }]);
});

test('ids that follow from the position are the same every time and send no page', () => {
  const page = '<section><p>one</p><p>two <em>words</em></p></section>';
  const first = openFrame(page);
  assignElementIdsOnLoad();
  const ids = [...document.body.querySelectorAll('*')].map(getElementId);
  expect(new Set(ids).size).toBe(4);
  expect(first.posted('content-changed')[0]).not.toHaveProperty('html');
  openFrame(page);
  assignElementIdsOnLoad();
  expect([...document.body.querySelectorAll('*')].map(getElementId)).toEqual(ids);
});

test('an older id is copied to the current attribute, which alone is no change', () => {
  // The body is named beforehand so that it can't count as newly named: a single added id would
  // make the load pass send a report.
  document.body.setAttribute(ELEMENT_ID_ATTR, 'body');
  const { posted, at } = openFrame('<p data-veskarune-ele-id="old">1</p>');
  assignElementIdsOnLoad();
  document.body.removeAttribute(ELEMENT_ID_ATTR);
  expect(at('p').getAttribute(ELEMENT_ID_ATTR)).toBe('old');
  expect(posted('content-changed')).toHaveLength(0);
});

test('an empty inline element gets its id only with new content; an empty cell has one at once', () => {
  const { at } = openFrame(
    '<p>a<span></span></p><table><tr><td></td></tr></table><div data-veskarune-overlay="x"><b>c</b></div>',
  );
  assignElementIdsOnLoad();
  // The span is empty and displayed inline, so the load pass passes it over; the cell qualifies by
  // its tag alone.
  expect(getElementId(at('span'))).toBeNull();
  expect(getElementId(at('td'))).not.toBeNull();
  // This walk doesn't ask whether an element is worth an id, but it skips an overlay with
  // everything inside it, so the b stays unnamed.
  assignIdsToDescendants(document.body);
  expect(getElementId(at('span'))).not.toBeNull();
  expect(getElementId(at('b'))).toBeNull();
});

test('a pasted copy gets fresh ids, and what it was copied from keeps its own', () => {
  const { at } = openFrame('<ul data-lumivex-ele-id="list"><li data-lumivex-ele-id="row">x</li></ul>');
  const copy = at('ul').cloneNode(true) as HTMLElement;
  at('ul').after(copy);
  // The copy must already be in the page: an id is renewed only when the document holds it more
  // than once. The original lies outside the given root and is never touched.
  dedupeElementIds(copy);
  expect(getElementId(at('ul'))).toBe('list');
  expect(getElementId(at('li'))).toBe('row');
  expect([getElementId(copy), getElementId(copy.firstElementChild!)]).not.toContain('row');
});

test('a cloned form keeps its labels on its own fields', () => {
  const { at } = openFrame(
    '<form><label for="mail">Mail</label><input id="mail" data-lumivex-ele-id="f"></form>',
  );
  const copy = at('form').cloneNode(true) as HTMLElement;
  // Captured before the ids are renewed, because afterwards nothing ties the copied field to "f".
  // The form itself has no id and is left out.
  expect(captureEditorIds([copy], ELEMENT_ID_ATTR)).toEqual([
    { element: copy.querySelector('input'), oldId: 'f' },
  ]);
  reuniqueClonedIdentities(copy);
  at('form').after(copy);
  // The copied field became "mail-2" and the label's "for" followed; with "mail" on both, the
  // label would control the first form's field.
  expect(copy.querySelector('label')!.control).toBe(copy.querySelector('input'));
  expect(getElementId(copy.querySelector('input')!)).not.toBe('f');
});

test('a copied arrow has a head of its own', () => {
  const { at } = openFrame(
    '<svg><marker id="head"></marker><path marker-end="url(#head)" style="fill: url(\'#other\')"></path></svg>',
  );
  const copy = at('svg').cloneNode(true) as Element;
  reuniqueClonedIdentities(copy);
  expect(copy.querySelector('marker')!.id).toBe('head-2');
  expect(copy.querySelector('path')!.getAttribute('marker-end')).toBe('url(#head-2)');
  // Only ids renamed within the copy are followed, so an address that leads elsewhere stays as
  // written.
  expect(copy.querySelector('path')!.getAttribute('style')).toBe("fill: url('#other')");
});

test('half-marked slides are completed and reported as attributes', () => {
  const { posted, at } = openFrame('<section data-lumivex-ele-id="s">1</section>');
  const before = canvas.repairSlideMarkers;
  provideCanvas({ repairSlideMarkers: () => [{ el: at('section'), attribute: 'data-lumivex-canvas' }] });
  repairSlideMarkersOnLoad();
  provideCanvas({ repairSlideMarkers: before });
  expect(posted('content-changed')).toMatchObject([
    { attributeOps: [{ elementId: 's', attribute: 'data-lumivex-canvas', value: '' }] },
  ]);
});

// The caret marks the element sought. Paths count from the root element, where head is 0 and body
// 1, so the first case gives 1 for body, 1 for the second div and 0 for its paragraph. An id with
// a colon or a twin can't anchor a selector, and an overlay takes up no index.
test.each([
  ['<div>a</div><div><p>^</p></div>', 'body > div:nth-of-type(2) > p', [1, 1, 0]],
  ['<section id="intro"><p>a</p><p>^</p></section>', 'section#intro > p:nth-of-type(2)', [1, 0, 1]],
  ['<p id="a:b">^</p>', 'body > p', [1, 0]],
  ['<p id="twin">^</p><p id="twin"></p>', 'body > p:nth-of-type(1)', [1, 0]],
  ['<i data-veskarune-overlay="x"></i><ul><li>^</li></ul>', 'body > ul > li', [1, 0, 0]],
])('where an element stands: %s', (page, selector, path) => {
  openFrame(page);
  const el = [...document.body.querySelectorAll('*')].find((e) => e.firstChild?.nodeValue === '^')!;
  expect(buildCssSelector(el)).toBe(selector);
  expect(document.querySelector(selector)).toBe(el);
  expect(buildDomPath(el)).toEqual(path);
});

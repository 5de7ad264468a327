/*
 * Compares the ids that ensureElementIds writes with those that deterministicIdsFor works out for
 * the same elements. Both tests take the expected ids while the document is still unmarked, then
 * mark it and read the attribute back.
 */
import { expect, test } from 'vitest';
import { ELEMENT_ID_ATTR } from '../element-id.ts';
import { ensureElementIds } from './ensure-element-ids.ts';
import { deterministicIdsFor } from './test-ids.ts';

test('each element gets the id of its own place, whatever the runtime has put around and beside it', () => {
  const doc = new DOMParser().parseFromString(
    `<h1>a</h1><p>b<br><em>c</em><em>d</em></p><script></script><i data-veskarune-overlay="x">e</i>
    <section><div data-lxp-fit><p>f</p><p>g<b>h</b></p></div><p>i</p><svg><g></g><g></g></svg></section><p>j</p>`,
    'text/html',
  );
  const idFor = deterministicIdsFor(doc);
  const expected = new Map(
    [...doc.body.querySelectorAll('h1,p,em,section,b,svg,g')].map((el) => [el, idFor(el)]),
  );
  ensureElementIds(doc);
  // The br, the script, the overlay and the fit wrapper are not among the 13, but the wrapper's
  // two paragraphs are.
  expect(expected.size).toBe(13);
  for (const [el, id] of expected) expect(el.getAttribute(ELEMENT_ID_ATTR), el.outerHTML).toBe(id);
});

test('two places whose hashes are half the same have an id each', () => {
  const doc = new DOMParser().parseFromString(
    '<x-lmdiwc>a</x-lmdiwc><x-shlhgv>b</x-shlhgv><p>c</p>',
    'text/html',
  );
  const elements = [doc.body, ...doc.body.children];
  const idFor = deterministicIdsFor(doc);
  const expected = elements.map((el) => idFor(el));
  // With the same nine characters in front, only the rest of the ids can tell these two places
  // apart.
  expect(expected[1]!.slice(0, 9)).toBe(expected[2]!.slice(0, 9));
  ensureElementIds(doc);
  expect(elements.map((el) => el.getAttribute(ELEMENT_ID_ATTR))).toEqual(expected);
});

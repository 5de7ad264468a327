/*
 * Checks the two directions between a place in a tree and the number of UTF-16 units before it, on
 * small trees that are never put into the page. Rounding at the borders of texts, gaps between
 * blocks and roots without text are covered.
 */
import { expect, test } from 'vitest';
import { pointAt, rangeAtTextOffset, textOffsetAt } from './text-offsets.ts';

test('a caret never lands in the gap between two blocks', () => {
  const root = document.createElement('div');
  root.innerHTML = '<p>alpha</p>\n<p>bravo</p>';
  const at = (offset: number) => {
    const place = rangeAtTextOffset(root, offset)!;
    return [place.startContainer.textContent, place.startOffset];
  };
  // The line break between the paragraphs counts as one: 5 ends alpha, and 6 falls behind the
  // break, so the caret moves on to the start of bravo.
  expect([5, 6, 8, 99].map(at)).toEqual([
    ['alpha', 5],
    ['bravo', 0],
    ['bravo', 2],
    ['bravo', 5],
  ]);
  expect(textOffsetAt(root, root.lastChild!.firstChild!, 2)).toBe(8);
});

test('an offset between two texts is the end of the earlier one', () => {
  const root = document.createElement('p');
  root.append('', 'one', new Text('two'));
  const at = (offset: number) => {
    const point = pointAt(root, offset);
    return `${point.node.textContent}:${point.offset}`;
  };
  expect([0, 1, 3, 4, 99].map(at)).toEqual([':0', 'one:1', 'one:3', 'two:1', 'two:3']);
  // With no text left, the offset is ignored and the end of the root's child list comes back.
  root.replaceChildren(document.createElement('br'));
  expect(pointAt(root, 2)).toEqual({ node: root, offset: 1 });
});

test('every place has as many letters before it as a range up to it', () => {
  const root = document.createElement('div');
  root.innerHTML =
    '<p>al<b>ph</b>a</p>\n<!-- note --><ul><li></li><li>bravo<br></li></ul><p><br></p>charlie<img>';
  const places = document.createNodeIterator(root);
  for (let node = places.nextNode(); node; node = places.nextNode()) {
    const last = node instanceof CharacterData ? node.length : node.childNodes.length;
    // The last offset counts too: it is the place behind the final child or letter.
    for (let offset = 0; offset <= last; offset++) {
      const before = new Range();
      before.setStart(root, 0);
      before.setEnd(node, offset);
      expect(textOffsetAt(root, node, offset), `${node.nodeName} ${offset}`).toBe(`${before}`.length);
    }
  }
  expect(textOffsetAt(root.firstElementChild!, root, 0)).toBeNull();
});

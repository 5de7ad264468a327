import { expect, test } from 'vitest';
import { changedOffset, pointAt, rangeAtTextOffset, resolveDomPathIn, textOffsetAt } from './text-offsets.ts';

test('a caret never lands in the gap between two blocks', () => {
  const root = document.createElement('div');
  root.innerHTML = '<p>alpha</p>\n<p>bravo</p>';
  const at = (offset: number) => {
    const place = rangeAtTextOffset(root, offset)!;
    return [place.startContainer.textContent, place.startOffset];
  };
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
  root.replaceChildren(document.createElement('br'));
  expect(pointAt(root, 2)).toEqual({ node: root, offset: 1 });
});

test('the changed stretch ends where the texts agree again', () => {
  const ends = (before: string, after: string) => changedOffset(before, after);
  expect([ends('abc', 'abxc'), ends('abc', 'abc'), ends('', 'a'), ends('aaa', 'aa')]).toEqual([3, 3, 1, 2]);
});

test('a path passes over what the runtime added', () => {
  const root = document.createElement('div');
  root.innerHTML = '<i></i><p>one</p><p>two</p>';
  const isChrome = (el: Element) => el.localName === 'i';
  const rules = { isChrome, isChromeSelf: isChrome };
  expect(resolveDomPathIn([1], rules, root)?.textContent).toBe('two');
  expect(resolveDomPathIn([2], rules, root)).toBeNull();
  expect(resolveDomPathIn([-1], rules, root)).toBeNull();
});

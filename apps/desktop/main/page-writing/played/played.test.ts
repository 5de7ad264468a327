/*
 * Checks how a model's answer becomes a played block, from a single text up to the finished HTML.
 * The first cases take the small readers one by one: clipping, lists without repeats, and groups.
 * The later ones read a whole spec and build its markup, which is searched as text, so no browser
 * is needed.
 */
import { expect, it } from 'vitest';
import { type BlockSpec, readBlockSpec } from './block-spec.ts';
import { buildBlock } from './build-block.ts';
import { clip, groupsOf, list, strings } from './read-entries.ts';

// One character is kept for the ellipsis, so 20 leaves 19. In the first row the last space is at
// 15, beyond 0.6 * 20 = 12, and the cut moves back to it. In the second it is at 10, so all 19
// stay. In the third the comma and the dash before the cut go too.
it.each([
  ['The quick brown fox jumps', 20, 'The quick brown…'],
  ['The quick, brownish fox', 20, 'The quick, brownish…'],
  ['Nineteen, – of two', 14, 'Nineteen…'],
  ['Donaudampfschifffahrtsgesellschaft', 20, 'Donaudampfschifffah…'],
  [' a\u0000 \n b\u2028c ', 20, 'a b c'],
  [12.5, 20, '12.5'],
  [{ text: 'a' }, 20, ''],
])('clips %j to %i characters', (value, length, clipped) => {
  expect(clip(value, length)).toBe(clipped);
  expect(clipped.length).toBeLessThanOrEqual(length);
});

it('takes each thing once, at its own place or at any', () => {
  const pairs = ['a b', 'B a', 'a c', 'd d', 'e f', '- g'].map((pair) => pair.split(' '));
  const take = (shared: boolean, most = 9) =>
    list(
      pairs,
      most,
      (pair) => ((pair as string[])[0] === '-' ? undefined : (pair as string[])),
      (pair) => pair,
      shared,
    ).map((pair) => pair.join(''));
  // Keys count by their place here: 'B a' stays, as b was met only in second place, and 'd d'
  // stays too. 'a c' goes because a was already first, and '- g' because its reader gives
  // undefined.
  expect(take(false)).toEqual(['ab', 'Ba', 'dd', 'ef']);
  // With shared keys 'B a' repeats both texts of the first pair, and 'd d' repeats itself.
  expect(take(true)).toEqual(['ab', 'ef']);
  expect(take(true, 1)).toEqual(['ab']);
  // Empty texts are dropped before the list is cut to two, so 'b' still gets in.
  expect(strings(['a', null, ' ', 'b', 'c'], 2, 9)).toEqual(['a', 'b']);
});

it('leaves a thing to the first group that names it, and frees the name of a group that stays too small', () => {
  const groups = [
    { name: 'Red', items: ['rose', 'cherry', 'ruby'] },
    { name: 'Fruit', items: ['Cherry', 'plum'] },
    { name: 'fruit', items: ['pear', 'fig'] },
    'Green',
    { name: 'red', items: ['fire', 'brick'] },
  ];
  // 'Cherry' belongs to Red already, which leaves Fruit with plum alone, under the least of two.
  // Its name was never taken, so the later 'fruit' may have it, while 'red' comes too late.
  expect(groupsOf(groups, [2, 4], [2, 2], 20, 20)).toEqual([
    { name: 'Red', items: ['rose', 'cherry'] },
    { name: 'fruit', items: ['pear', 'fig'] },
  ]);
  expect(groupsOf(groups, [3, 4], [2, 2], 20, 20)).toBe(undefined);
});

it('reads a block with what it needs, and nothing of less', () => {
  const read = readBlockSpec({
    type: ' Matching ',
    title: 'Words',
    audience: 'Teens',
    pairs: [
      { left: 'a', right: '1' },
      { left: 'A ', right: '2' },
      { left: 'b', right: '1' },
      { left: 'c', right: 3 },
      'd',
    ],
  });
  // 'A ' repeats a on the left and b's '1' repeats one on the right, so both pairs go. The number
  // 3 is read as text, and 'd' is no pair.
  expect(read).toEqual({
    type: 'matching',
    title: 'Words',
    howTo: '',
    audience: 'teens',
    pairs: [
      { left: 'a', right: '1' },
      { left: 'c', right: '3' },
    ],
  });
  expect(readBlockSpec({ type: 'matching', pairs: [{ left: 'a', right: '1' }] })).toBe(undefined);
  expect(readBlockSpec({ type: 'other', items: ['a', 'b', 'c'] })).toBe(undefined);
  expect(readBlockSpec([])).toBe(undefined);
});

it('writes what a model says as text only, into an element that stands alone', () => {
  const bad = '</style><script>alert(1)</script>"\'';
  const spec = readBlockSpec({ type: 'ordering', title: bad, howTo: bad, items: [bad, `2${bad}`, `3${bad}`] })!;
  const html = buildBlock(spec, { id: 'A b', lang: '"><b', surface: 'other' as 'doc' });
  expect(html).toMatch(
    /^<section id="lx-el-a-b" class="lx-el-a-b" data-lx-played="ordering" data-surface="doc"/,
  );
  expect(html).toContain('lang="en"');
  // The one script is the block's own; a second would have come from the texts.
  expect(html.match(/<script/g)).toHaveLength(1);
  expect(html).not.toContain('__R__');
  const css = html.match(/<style>(.*?)<\/style>/s)![1]!;
  // Keyframes go first, because their steps, such as from and to, would pass for selectors.
  const selectors = css.replace(/@keyframes [^{]+\{(?:[^{}]*\{[^}]*\})*\}/g, '').match(/[^{};]+(?=\{)/g)!;
  for (const selector of selectors.filter((one) => !one.trim().startsWith('@'))) {
    // Brackets are emptied so that a comma inside :is() doesn't split a selector. Each part must
    // name the block's root class, or its styles would reach the page around it.
    for (const part of selector.replace(/\([^()]*(?:\([^()]*\)[^()]*)*\)/g, '').split(','))
      expect(part).toContain('.lx-el-a-b');
  }
  expect(() =>
    buildBlock({ ...spec, type: 'chess' } as unknown as BlockSpec, { id: 'a', lang: 'en', surface: 'doc' }),
  ).toThrow('[played-blocks] unknown block type chess');
});

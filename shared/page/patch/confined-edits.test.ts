/*
 * Tries the steps that hold an AI's edit to what was asked for and mend a reply that is slightly
 * off. Pages and replies are small strings, and the tests go from finding an element's range,
 * through limits to a selection or a slide and the tidying of words and ids, to repaired markers,
 * quotes and white space. A refusal shows as null, undefined, a reason or an unchanged block,
 * depending on the function.
 */
import { expect, test } from 'vitest';
import { elementRange, selectionRanges } from './element-range.ts';
import { keepOwnElementIds } from './own-element-ids.ts';
import { CLOSE, MID, OPEN } from './patch-reply.ts';
import { applyPatchWithRepair } from './patch-with-repair.ts';
import { closeCutSearchTags, readDeviceBlocks } from './repair-reply.ts';
import { applyInSelection, dropOutsideSelection, onlySelectionChanged } from './selection-edit.ts';
import { cleanScope, confineToSlide } from './slide-edit.ts';
import { cleanWordsReply } from './words-reply.ts';

const el = (id: string, content: string, tag = 'div') =>
  `<${tag} data-lumivex-ele-id="${id}">${content}</${tag}>`;
const reply = (...lines: string[]) => lines.join('\n');

// In the last column null stands for the whole piece of page, and undefined for no range at all.
// The "x" behind the image stays out of its range, and an end tag inside a comment or script does
// not end the element.
test.each([
  ['its own end tag', el('a', '<div>x</div>'), el('a', '<div>x</div>')],
  ['a void element', '<img data-lumivex-ele-id="a">x', '<img data-lumivex-ele-id="a">'],
  ['tags in comments and scripts', el('a', '<!-- </div> --><script>"</div>"</script>'), null],
  ['an element that never ends', '<p><div data-lumivex-ele-id="a">x', undefined],
])('an element’s range: %s', (_, page, wanted) => {
  const range = elementRange(`<p>before</p>${page}<p>after</p>`, 'a');
  const text = range && `<p>before</p>${page}<p>after</p>`.slice(range.start, range.end);
  expect(text).toBe(wanted === null ? page : (wanted ?? null));
});

test('an edit stays in the selected elements', () => {
  const page = `${el('a', 'same <b>x</b>')}<p>same</p>${el('b', `two${el('c', 'in')}`)}`;
  const ranges = selectionRanges(page, ['b', 'a', 'c', 'a', 'none']);
  // The ids come back in page order: the second "a" is a duplicate, "c" lies within "b", and
  // "none" has no element.
  expect(ranges.map(({ id }) => id)).toEqual(['a', 'b']);
  const blocks = [
    { search: '<p>same</p>', replace: '' },
    { search: 'two', replace: '2' },
    { search: 'nowhere', replace: '' },
  ];
  // Only the quote that stands outside is dropped. One that is found nowhere stays in the list.
  expect(dropOutsideSelection(page, blocks, ranges)).toEqual({ blocks: blocks.slice(1), dropped: 1 });
  expect(onlySelectionChanged(page, page.replace('two', 'three'), ranges)).toBe(true);
  expect(onlySelectionChanged(page, page.replace('<p>same', '<p>some'), ranges)).toBe(false);
  // "same" stands twice in the page but once in "a", so it has one place there. The expected page
  // relies on replace changing the first hit, which is the one in "a".
  expect(applyInSelection(page, [{ search: 'same', replace: 'other' }], [1], ['a'])).toEqual({
    html: page.replace('same', 'other'),
    applied: 1,
  });
  expect(applyInSelection(page, [{ search: 'same', replace: 'other' }], [1, 2], ['a', 'b'])).toBeNull();
});

test('what stands outside is found only once: the first and the last piece never overlap', () => {
  // "ababa" begins and ends with "aba", but only by using the middle "a" twice. With the element
  // emptied, the shortest page that keeps both pieces is "abaaba".
  const page = `aba${el('x', '')}aba`;
  expect(onlySelectionChanged(page, 'ababa', selectionRanges(page, ['x']))).toBe(false);
});

test('a rewritten deck comes back with only the asked slide changed', () => {
  const slide = (id: string, text: string) => `<section data-lumivex-slide id="${id}">${text}</section>`;
  const before = slide('s1', 'one') + slide('s2', 'two');
  const after = slide('s1', 'ONE') + slide('s2', 'TWO');
  expect(confineToSlide(before, after, 2)).toEqual({
    ok: true,
    html: slide('s1', 'one') + slide('s2', 'TWO'),
    trimmed: true,
  });
  // The rewritten deck has a single slide, so nothing in it can stand for the second.
  expect(confineToSlide(before, slide('s1', 'one'), 2)).toEqual({ ok: false, reason: 'slide-gone' });
  // An id that no slide has is refused, though slide 1 exists.
  expect(confineToSlide(before, after, 1, 'gone')).toEqual({ ok: false, reason: 'no-slide' });
});

// A number written as text is read, and an id with a space is left out while its slide number
// stays.
test.each([
  [{ slide: '3', slideId: 'a b' }, { slide: 3 }],
  [
    { slide: 500, slideId: 'a' },
    { slide: 500, slideId: 'a' },
  ],
  [{ slide: 0 }, undefined],
  [{ slide: 2.5 }, undefined],
  [null, undefined],
])('scope %j', (value, scope) => {
  expect(cleanScope(value)).toEqual(scope);
});

// A lead-in goes only when the new words follow it after an empty line, and outer quotes only when
// they are one pair: those of "Yes" or "no" belong to two.
test.each([
  ['```\nReplacement: “new words”\n```', 'new words'],
  ['<span data-lx-ai-range="1">[[ a <b >b</b> ]]</span>', 'a <b>b</b>'],
  ['Here is a shorter version:\n\nmany **users**', 'many <b>users</b>'],
  ['Bring these:', 'Bring these:'],
  ['Bring these:\n- water', 'Bring these:\n- water'],
  ['„viele Gäste“', 'viele Gäste'],
  ['"Yes" or "no"', '"Yes" or "no"'],
  ['"', '"'],
  [null, ''],
])('new words out of %j', (text, words) => {
  expect(cleanWordsReply(text)).toBe(words);
});

test('quotes and a colon that the old words had stay', () => {
  expect(cleanWordsReply('“Welcome!”', '“Hello”')).toBe('“Welcome!”');
  expect(cleanWordsReply('Goals:\nspeed and care', 'Our goals: speed, care')).toBe('Goals:\nspeed and care');
});

test('an element id stays once, and only where its element was quoted', () => {
  const { blocks, dropped } = keepOwnElementIds([
    { search: el('a', 'x'), replace: el('a', 'y') + el('a', 'z') + el('new', '') },
    { search: 'q', replace: el('a', 'again') },
  ]);
  // The quote frees "a" for one use, which the first copy takes. The second copy, the unquoted
  // "new" and the "a" of the next block lose theirs, which makes three.
  expect(blocks[0]!.replace).toBe(`${el('a', 'y')}<div>z</div><div></div>`);
  expect(blocks[1]!.replace).toBe('<div>again</div>');
  expect(dropped).toBe(3);
});

test('a marker at the end of a line of text is read where there is one way to', () => {
  // Read as it is, the first block would run on to the divider of the second and then lack its
  // end. Each block has just one line to split, hence split is 2.
  const glued = reply(OPEN, '<p>a</p>=======', '<p>b</p>', CLOSE, OPEN, 'c', MID, `d${CLOSE}`);
  expect(readDeviceBlocks(glued)).toEqual({
    parsed: {
      kind: 'patch',
      blocks: [
        { search: '<p>a</p>', replace: '<p>b</p>' },
        { search: 'c', replace: 'd' },
      ],
    },
    split: 2,
  });
  // Either line could hold the divider, so the reply stays invalid.
  const unclear = reply(OPEN, 'a=======', 'b=======', CLOSE);
  expect(readDeviceBlocks(unclear)).toMatchObject({ parsed: { kind: 'invalid' }, split: 0 });
});

test('a quote cut before the end of its last tag gets it back', () => {
  const cut = { search: '<p>a</p', replace: '<p>b</p>\n' };
  // This quote breaks off within an attribute, not in a bare tag name, so it is left alone.
  const other = { search: '<div class="x', replace: '<div class="x">' };
  expect(closeCutSearchTags([cut, other])).toEqual({
    blocks: [{ ...cut, search: '<p>a</p>' }, other],
    closed: 1,
  });
});

test('a quote with other white space finds its place when there is only one', async () => {
  const lines: string[] = [];
  const options = { tag: '[edit]', log: { warn: (line: string) => lines.push(line) }, ms: 5, maxRepairs: 3 };
  const currentHtml = '<ul>\n  <li>one\n   two</li>\n</ul><p>end</p>';
  const blocks = [
    { search: '<ul><li>one two</li>', replace: '<ul><li>$&</li>' },
    { search: 'end', replace: 'END' },
  ];
  // The first block matches once white space between tags may vary, and its "$&" goes in as plain
  // text. The second is then applied to the repaired page.
  expect(await applyPatchWithRepair({ ...options, currentHtml, blocks })).toEqual({
    html: '<ul><li>$&</li>\n</ul><p>END</p>',
    applied: 2,
    loose: 0,
    repaired: 1,
  });
  expect(
    await applyPatchWithRepair({
      ...options,
      currentHtml,
      blocks: [blocks[1]!, { search: 'no', replace: '' }],
    }),
  ).toBeNull();
  // Only the second call logs. Its first block was applied before "no" failed, hence block 2/2 and
  // applied=1.
  expect(lines).toEqual(['[edit] block 2/2 not-found (matches=0, applied=1, 5ms) — full rewrite']);
});

/*
 * Gives raw, partly malformed input to the functions that normalize proposals, and compares the
 * record, null or undefined that comes out. Suggestions start from one valid item with some fields
 * overridden; changes, link values and scopes are passed in directly. The last table checks when
 * an outline counts as blank.
 */
import { describe, expect, test } from 'vitest';
import {
  linkValueOf,
  normalizePageIntelChange,
  normalizePageIntelScope,
  normalizePageIntelSuggestion,
  PAGE_INTEL_LIMITS,
} from './items.ts';
import { isBlankPageText } from './outline-text.ts';

/**
 * Has to pass by itself, so that a null in the table below comes from the overridden field alone.
 */
const ITEM = { id: 'abc-123', job: 'look', type: 'issue', title: ' Two  dates ' };

describe('a suggestion', () => {
  // A bad severity or spot is dropped and the item stays; a bad id, job or title, or the type
  // "change" without a usable change, costs the whole item.
  test.each([
    [{}, { title: 'Two dates' }],
    [{ id: 'ABC-123' }, null],
    [{ id: 'abc' }, null],
    [{ job: 'name' }, null],
    [{ type: 'change' }, null],
    [{ type: 'change', change: { kind: 'ai-edit', prompt: '' } }, null],
    [{ severity: 'awful', spots: ['', ' a ', 3] }, { spots: ['a'] }],
    [{ title: { toString: 'x' } }, null],
  ])('with %j is %j', (more, expected) => {
    const item = normalizePageIntelSuggestion({ ...ITEM, ...more });
    if (expected) expect(item).toMatchObject(expected);
    else expect(item).toBeNull();
  });

  test('never grows beyond its limits', () => {
    const long = 'x'.repeat(5000);
    // No find equals its replacement, so no edit is filtered out and the limit alone brings 50
    // down to 8.
    const edits = Array.from({ length: 50 }, (_, at) => ({ find: `${at}`, replace: 'x' }));
    const item = normalizePageIntelSuggestion({ ...ITEM, title: long, change: { kind: 'replace', edits } })!;
    expect(item.title).toHaveLength(PAGE_INTEL_LIMITS.title);
    expect(item.change).toMatchObject({ kind: 'replace', edits: { length: PAGE_INTEL_LIMITS.edits } });
  });
});

// In the last row "eng1" is no code of two or three letters, so `lb` is left out while its pair
// stays.
test.each([
  [
    { kind: 'replace', edits: [{ find: 'a', replace: 'a' }], prompt: 'do' },
    { kind: 'ai-edit', prompt: 'do' },
  ],
  [{ kind: 'replace', edits: [{ find: 'a', replace: 'a' }] }, null],
  // What can't be replaced whole is asked for in words.
  [
    {
      kind: 'replace',
      edits: [
        { find: 'a', replace: 'b' },
        { find: 'c'.repeat(1001), replace: 'd' },
      ],
      prompt: 'do',
    },
    { kind: 'ai-edit', prompt: 'do' },
  ],
  [{ kind: 'rename', path: 'x' }, null],
  [
    {
      kind: 'link',
      link: {
        pairs: [
          { a: 'one', b: 'eins', la: 'EN ', lb: 'eng1' },
          { a: 'x', b: 'x' },
        ],
      },
    },
    { kind: 'link', link: { values: [], pairs: [{ a: 'one', b: 'eins', la: 'en' }] }, prompt: '' },
  ],
])('the change %j is %j', (raw, change) => {
  expect(normalizePageIntelChange(raw)).toEqual(change);
});

test('an anchor without any of its spots is dropped', () => {
  const spots = ['120', { value: '135', near: 'now 135 USD' }];
  // Anchors that come with a spot precede those of the list; "nothing" contains neither 120 nor
  // 135.
  expect(linkValueOf({ label: 'Price', spots, near: ['was 120', 'nothing'] })).toEqual({
    label: 'Price',
    spots: ['120', '135'],
    near: ['now 135 USD', 'was 120'],
  });
});

// Without a count there is no upper bound, so "slide 1000" fails by its fourth digit.
test.each([
  ['deck', 10, { kind: 'deck' }],
  ['slide7', 10, { kind: 'slide', slide: 7 }],
  ['Slide 12', 10, undefined],
  ['slide 0', undefined, undefined],
  ['slide 1000', undefined, undefined],
  [{ kind: 'slide', slide: 1.5 }, undefined, undefined],
])('the scope %j of %s slides', (raw, slides, scope) => {
  expect(normalizePageIntelScope(raw, slides)).toEqual(scope);
});

test.each([
  ['# Title', true],
  ['#\n##\n--- tab 1: Notes\n[what it does: counts]', true],
  ['# Title\n## Part', false],
  ['# Title\nwords', false],
])('the outline %j is blank: %s', (outline, isBlank) => {
  expect(isBlankPageText(outline)).toBe(isBlank);
});

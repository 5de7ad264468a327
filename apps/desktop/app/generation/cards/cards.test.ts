/*
 * Pins down how a file gets its name and how a picture run's request is read and paced. Most
 * expectations are exact results of pure functions, so a changed limit or word list shows here at
 * once. The one exception is the name ending in the clock's time, which can only be matched by its
 * shape.
 */
import { expect, test } from 'vitest';
import { freeName, slugForFile } from './file-name.ts';
import { parseRequest, pickThoughts, thinkingPlan } from './image-request.ts';

// All rows allow five words. "make a new deck" holds nothing but filler, so it keeps all its words
// instead of ending up empty. "План на 2026 год" gives nothing, although "2026" could have stayed.
test.each([
  ['Make a short presentation about the Solar System!', true, 'solar-system'],
  ['Make a short presentation about the Solar System!', false, 'make-a-short-presentation-about'],
  ['Crème brûlée recipes', false, 'creme-brulee-recipes'],
  ['make a new deck', true, 'make-a-new-deck'],
  ['Праздник весны', true, ''],
  ['План на 2026 год', false, ''],
  ['Straßenfest im Mai', false, 'strassenfest-im-mai'],
  ['Påskefrokost på Ærø', false, 'paskefrokost-pa-aero'],
  [`${'x'.repeat(70)} y`, false, 'x'.repeat(60)],
])('%s is called so', (request, suggest, slug) => {
  expect(slugForFile(request, 5, suggest)).toBe(slug);
});

test('a name that is taken gets a number, and at last the time', () => {
  // `taken(98)` holds plan.html and plan-2 to plan-99, so each number that may be tried is gone.
  const taken = (count: number) =>
    new Set(['plan.html', ...Array.from({ length: count }, (_, at) => `plan-${at + 2}.html`)]);
  expect([freeName('plan', new Set()), freeName('plan', taken(0))]).toEqual(['plan', 'plan-2']);
  expect(freeName('plan', taken(98))).toMatch(/^plan-[0-9a-z]{8,}$/);
});

test('a request for pictures is read as it was composed', () => {
  const request = [
    'A poster\r\nfor the fair',
    ' ',
    'In blue',
    '',
    'Choices (pick one):',
    '- Style? Watercolour, soft light',
    '- Why?',
    'no row',
    '',
    'Known facts:',
    '  - Place: the quay: outside',
    '',
    'Markup:',
    '- <b>x</b>',
    '',
    'Empty:',
  ].join('\n');
  expect(parseRequest(request)).toEqual({
    prompt: 'A poster\nfor the fair\nIn blue',
    groups: [
      {
        kind: 'choices',
        label: 'Choices',
        rows: [
          { q: 'Style?', a: 'Watercolour, soft light', chips: ['Watercolour', 'soft light'] },
          { text: 'Why?' },
        ],
      },
      { kind: 'facts', label: 'Known facts', rows: [{ name: 'Place', desc: 'the quay: outside' }] },
    ],
  });
});

test('the thoughts fill the time, and end with the last one', () => {
  expect([5000, 20_000, 60_000].map(thinkingPlan)).toEqual([
    { lines: 5, everyMs: 1200 },
    { lines: 8, everyMs: 2312.5 },
    { lines: 10, everyMs: 4000 },
  ]);
  // Five thoughts are the first four and the tenth, not the first five.
  expect(pickThoughts(5).map((key) => key.replace(/\D+/, ''))).toEqual(['1', '2', '3', '4', '10']);
  expect(pickThoughts(12)).toHaveLength(10);
});

/*
 * Checks the parts of the template gallery that need no screen: ranking, file names, the page made
 * from a template, the chips, and the variables for the writer. The first three and the last are
 * tables whose rows pair an input with its exact result. Where a function asks the service, fetch
 * is stubbed inside the test and given back at its end.
 */
import { expect, test, vi } from 'vitest';
import type { Template } from '#shared/service/designs.ts';
import { deriveCategories, facetsIn } from './chips.tsx';
import { fileNameFromTemplateName, templatePage } from './make-from-template.ts';
import { rankTemplatesByPrompt } from './ranking.ts';
import { fetchTemplateVarsForAIBuild } from './template-variables.ts';

/**
 * The slug comes from the name, so "Blank" gets the slug by which the ranking knows the empty
 * page. Whatever is in more wins over these defaults.
 */
const template = (name: string, more: Partial<Template> = {}): Template => ({
  slug: name.toLowerCase(),
  name,
  description: '',
  tags: [],
  ...more,
});
/**
 * Blank stands third on purpose, so that its move to the front can be seen.
 */
const NAMES = ['Budget', 'Pitch deck', 'Blank', 'Deck of cards', 'योजना'];
const SHELF = [
  ...NAMES.map((name) => template(name)),
  template('Fair', { description: 'A budget for a coffee shop' }),
];

// The first word of a name stands for its template. "deck of cards" gives Deck 2 for each of two
// words and 5 for the whole phrase, 9 in all, against 2 for Pitch. "ab xy" has no word of three
// letters, so nothing is sorted.
test.each([
  ['', 'Blank Budget Pitch Deck योजना Fair'],
  ['ab xy', 'Blank Budget Pitch Deck योजना Fair'],
  ['make a pitch deck', 'Blank Pitch Deck Budget योजना Fair'],
  ['COFFEE, shop & coffee', 'Blank Fair Budget Pitch Deck योजना'],
  // One word with its marks: without them it falls into letters that are too few.
  ['मेरी योजना', 'Blank योजना Budget Pitch Deck Fair'],
  ['deck of cards', 'Blank Deck Pitch Budget योजना Fair'],
])('"%s" ranks the templates', (prompt, order) => {
  expect(rankTemplatesByPrompt(SHELF, prompt).map(({ name }) => name.split(' ')[0])).toEqual(order.split(' '));
});

// The limit is 120 characters, counted whole. A balloon takes two UTF-16 units, so a cut by units
// after 119 letters would leave half of one.
test.each([
  ['..Q3: Report / Final', 'Q3 Report Final'],
  ['50%#\u0007 off?', '50 off'],
  ['...', ''],
  ['x'.repeat(200), 'x'.repeat(120)],
  [`${'x'.repeat(119)}🎈🎈`, `${'x'.repeat(119)}🎈`],
])('a file can be called after %s', (name, file) => {
  expect(fileNameFromTemplateName(name)).toBe(file);
});

test.each([
  ['<html lang="en">', 'de', '<html lang="de">'],
  ["<html dir='rtl' lang='ar'>", 'en', '<html dir=\'rtl\' lang="en">'],
  ['<html>', 'ar', '<html lang="ar">'],
])(
  'a page from a template has the program’s language, and its own direction: %s in %s',
  async (root, locale, now) => {
    // The root element varies by row, while the title is always replaced by the new name.
    const content = `${root}<title>Budget</title><p>One`;
    vi.stubGlobal('fetch', async () => Response.json([{ name: 'index.html', content }]));
    expect(await templatePage('budget', 'Fest', locale)).toBe(`${now}<title>Fest</title><p>One`);
    vi.unstubAllGlobals();
  },
);

test('chips stand in the order of the shelves, and only for what is there', () => {
  // Known shelves come first in their own order, the others follow by the alphabet, and the empty
  // category gets no chip. The tag "blue" is there to be left out.
  const shelves = ['zines', 'sheets', 'presentations', '', 'atlas'].map((category) =>
    template('x', { category, tags: category === 'presentations' ? ['TALK', 'Pitch', 'blue'] : ['pitch'] }),
  );
  expect(deriveCategories(shelves)).toEqual(['all', 'presentations', 'sheets', 'atlas', 'zines']);
  expect(deriveCategories([template('x')])).toEqual(['all']);
  expect(facetsIn(shelves, 'presentations')).toEqual(['pitch', 'talk']);
  expect(facetsIn(shelves, 'sheets')).toEqual([]);
});

// The number at the end counts the requests: grounding that can be used makes the second one
// needless. In the second row the text "g" is present but hasGrounding is false, so it is ignored.
test.each<[string, Record<string, unknown>, object, number]>([
  [
    'grounding stands alone',
    { grounding: { hasGrounding: true, grounding: 'g' } },
    { templateGrounding: 'g' },
    1,
  ],
  [
    'without it the instructions count',
    { grounding: { hasGrounding: false, grounding: 'g' }, instructions: { content: 'i' } },
    { templateInstructions: 'i' },
    2,
  ],
  ['what cannot be had is absent', { instructions: { content: ' ' } }, {}, 2],
])('what a template asks of its writer: %s', async (_, answers, variables, requests) => {
  const fetcher = vi.fn(async (address: string) => {
    // The last part of the path picks the answer. A part that the row doesn't name gets a 404,
    // which must end as absent and not as an error.
    const answer = answers[address.split('/').at(-1)!];
    return Response.json(answer ?? {}, { status: answer ? 200 : 404 });
  });
  vi.stubGlobal('fetch', fetcher);
  expect(await fetchTemplateVarsForAIBuild('cv')).toEqual(variables);
  expect(fetcher).toHaveBeenCalledTimes(requests);
  vi.unstubAllGlobals();
});

// What is found in the lines of a printed text. A case is a page as it would look: how far a line stands in says where it
// begins, "#" makes it large, and an empty line is a gap.
import { expect, test } from 'vitest';
import { pdfBlocksHtml } from './fill-document.ts';
import { bodySize, repeatedEdges } from './page-edges.ts';
import { linesOf, type PdfLine, pageLines } from './pdf-lines.ts';
import { structurePdf } from './pdf-structure.ts';

/**
 * In points, for a letter as for a space of indent. At size 10 a line must stand in by more than 5
 * to count as an item without a mark, so one space is too little and two are enough.
 */
const LETTER = 5;

/**
 * Makes the lines that pageLines would give, one page for each string. Rows lie 14 points apart,
 * 1.4 times the size of the text. An empty row makes that 2.8 times, above the 1.4 * 1.25 = 1.75
 * from which passagesOf sees a gap.
 */
function printed(...pages: string[]): PdfLine[] {
  return pages.flatMap((page, at) =>
    page
      .replace(/^\n/, '')
      .split('\n')
      .flatMap((line, row) => {
        const [, indent, marks, text] = /^( *)(#*) ?(.*)$/.exec(line)!;
        const x = 50 + indent!.length * LETTER;
        // With a body of 10, headings begin at 11.2 and titles at 13, so one to three "#" are
        // large enough for both.
        const size = [10, 24, 18, 14][marks!.length ? marks!.length : 0]!;
        return text ? [{ text, size, x, end: x + text.length * LETTER, y: 800 - row * 14, page: at + 1 }] : [];
      }),
  );
}

const outline = (lines: PdfLine[]): string => {
  const { title, blocks } = structurePdf(lines);
  return `${title && `[${title}] `}${pdfBlocksHtml(blocks).replaceAll('\n', ' ')}`;
};

/**
 * 56 letters, so it ends at 330. "when the boats are in." ends at 160, where the next word would
 * still have fitted: what follows begins a new paragraph.
 */
const FULL = 'The harbour opens at six in the morning and closes late,';

// The level of a heading depends on the largest one left once the title is taken out: after a
// title of 24, "##" becomes h2 and "###" h3, but a "#" that is no title is itself the largest and
// becomes h2.
test.each([
  [
    'title, headings and paragraphs',
    `
# The fair
## Before
${FULL}
when the boats are in.
A new thought, though no gap shows it.

${FULL}
too.
### What to bring
Gloves.`,
    `[The fair] <h2>Before</h2> <p>${FULL} when the boats are in.</p> <p>A new thought, though no gap shows it.</p> <p>${FULL} too.</p> <h3>What to bring</h3> <p>Gloves.</p>`,
  ],
  [
    'a title below its date',
    `
March 2026

# The fair
${FULL}
too.`,
    `[The fair] <p>March 2026</p> <p>${FULL} too.</p>`,
  ],
  [
    'a large line that leads to a sum stays before it',
    `
Harbour Crew Ltd

# Please pay by 14 April:
240.00

${FULL}`,
    `<p>Harbour Crew Ltd</p> <h2>Please pay by 14 April:</h2> <p>240.00</p> <p>${FULL}</p>`,
  ],
  [
    'a large line within a letter',
    `
Dear Ada,

${FULL}
too.

# Come and see
Yours, Ben`,
    `<p>Dear Ada,</p> <p>${FULL} too.</p> <h2>Come and see</h2> <p>Yours, Ben</p>`,
  ],
  [
    'a list whose points were drawn',
    `
${FULL}
and so on.

    Gloves
    A coat that keeps the rain off, whatever it may
    cost
        Wool
    Tea

The end.`,
    `<p>${FULL} and so on.</p> <ul><li>Gloves</li><li>A coat that keeps the rain off, whatever it may cost<ul><li>Wool</li></ul></li><li>Tea</li></ul> <p>The end.</p>`,
  ],
  [
    'a numbered list',
    `
${FULL}
and so on.

  3. Come
  4. Stay & eat`,
    `<p>${FULL} and so on.</p> <ol start="3"><li>Come</li><li>Stay &amp; eat</li></ol>`,
  ],
  [
    'a quotation is no list',
    `
${FULL}
and so on.

    We met beside the old crane, and there
    was coffee, a list of names and a heap
    of gloves for all who had come to help
    out.`,
    `<p>${FULL} and so on.</p> <p>We met beside the old crane, and there was coffee, a list of names and a heap of gloves for all who had come to help out.</p>`,
  ],
  [
    'parted words',
    `
The well-known committee has met beside the harbour twice; well-
known people of the committee were there, among them representa-
tives of the boats.`,
    '<p>The well-known committee has met beside the harbour twice; well-known people of the committee were there, among them representatives of the boats.</p>',
  ],
])('%s', (_, page, expected) => {
  expect(outline(printed(page))).toBe(expected);
});

test('a paragraph goes on over the page, and what stands on every page is left out', () => {
  const page = (number: number) => `
Harbour fair

## Chapter ${number}
${number}
${FULL}
${FULL}

Page ${number} of 4`;
  const lines = printed(page(1), page(2), page(3), page(4));
  expect([...repeatedEdges(lines)]).toEqual(['Harbour fair', 'Chapter #', `${FULL}`, 'Page # of #']);
  // The second full line has no room for another word, so its paragraph goes on over the page.
  // "and on." ends far from the edge, so "More." stands alone.
  const text = outline(printed(`${FULL}\n${FULL}\n\nPage 1`, `and on.\n\n\nPage 2`, 'More.\n\n\nPage 3'));
  expect(text).toBe(`<p>${FULL} ${FULL} and on.</p> <p>More.</p>`);
  // "7" ends at 55 and "Two." would need 25 more. That is far from 170, the least right edge of a
  // column at this size, so the two aren't joined.
  expect(outline(printed('One.\n\n7', 'Two.\n\n8'))).toBe('<p>One.</p> <p>7</p> <p>Two.</p> <p>8</p>');
  expect(outline(lines)).toContain('<h2>Chapter 3</h2> <p>3</p>');
});

test('pieces of a line are joined as they stand, also from right to left', () => {
  const piece = (str: string, x: number, hasEOL = false, y = 700) => ({
    str,
    width: str.length * 5,
    height: 10,
    hasEOL,
    transform: [10, 0, 0, 10, x, y],
  });
  const textOf = (...pieces: ReturnType<typeof piece>[]) => pageLines(pieces, 1).map(({ text }) => text);
  // "c" begins 1 point after "ab" ends, less than the 1.5 that make a space at size 10; "d" begins
  // 2 after "c". "e" ends the line, so "f" is a new one at the same height.
  expect(textOf(piece('ab', 0), piece('c', 11), piece('d', 18), piece('e', 23, true), piece('f', 0))).toEqual([
    'abc de',
    'f',
  ]);
  expect(textOf(piece('low', 0), piece('high', 0, false, 720), piece(' ', 0, true, 600))).toEqual([
    'low',
    'high',
  ]);
  // The pieces are turned round and the shaped letters become plain ones, while the number keeps
  // its digits in order and comes last.
  expect(textOf(piece('12', 0), piece(' ', 10), piece('ﺪ', 15), piece('ﻳ', 20))).toEqual(['يد 12']);
  expect(bodySize([])).toBe(10);
});

test('what somebody has written into a form stands behind its questions', async () => {
  // The empty piece adds no text and only ends the line. "Yes" goes without it below, so that "No"
  // lands on the same line.
  const printed = (str: string, y: number) => [
    { str, width: str.length * 5, height: 10, hasEOL: false, transform: [10, 0, 0, 10, 50, y] },
    { str: '', width: 0, height: 0, hasEOL: true, transform: [10, 0, 0, 10, 50, y] },
  ];
  const at = (x: number, y: number) => ({ subtype: 'Widget', rect: [x, y - 4, x + 100, y + 12] });
  const tick = { fieldType: 'Btn', checkBox: true, exportValue: 'On' };
  const page = {
    getTextContent: async () => ({
      items: [
        ...printed('Name:', 700),
        ...printed('Member', 680),
        ...printed('Yes', 660).slice(0, 1),
        { ...printed('No', 660)[0], transform: [10, 0, 0, 10, 120, 660] },
        ...printed('End', 600),
      ],
    }),
    // A box may stand before its word or behind it, a password is left out, and the free text
    // becomes a line of its own by its height.
    getAnnotations: async () => [
      { ...at(90, 700), fieldType: 'Tx', fieldValue: 'Ada Lee' },
      { ...at(200, 700), fieldType: 'Tx', fieldValue: 'secret', password: true },
      { ...at(90, 680), ...tick, fieldValue: 'On' },
      { ...at(200, 680), ...tick, fieldValue: 'Off' },
      { ...at(30, 660), ...tick, fieldValue: 'On' },
      { ...at(100, 660), ...tick, fieldValue: 'Off' },
      { subtype: 'FreeText', rect: [50, 630, 200, 645], contentsObj: { str: 'Please call' } },
    ],
    cleanup() {},
  };
  const lines = await linesOf({ numPages: 1, getPage: async () => page } as never);
  expect(lines.map(({ text }) => text)).toEqual([
    'Name: Ada Lee',
    'Member ☒ ☐',
    '☒ Yes ☐ No',
    'Please call',
    'End',
  ]);
});

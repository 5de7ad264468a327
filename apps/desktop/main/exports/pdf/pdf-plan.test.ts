/*
 * Feeds short HTML strings to the planner and compares the sheet and the pixel room it returns,
 * then checks the width scaling and the reading of print options. No page is loaded: text or
 * numbers go in, numbers come out.
 */
import { expect, test } from 'vitest';
import { planPdf } from './pdf-plan.ts';
import { fitToWidth, pdfPaperInches } from './print-options.ts';

const doc = (attributes: string) => `<main data-lx-visual="doc@v1" ${attributes}>`;
const deck = '<main data-lx-visual="presentation@v1">';

// The printable areas are pixels, 96 to the inch.
test.each([
  [
    doc('data-lx-page-size="a4" data-lx-page-orientation="landscape" data-lx-page-margin="0.75in"'),
    '8.27 × 11.69',
    '979 × 650',
  ],
  [doc('data-lx-page-size="a5" data-lx-page-margin="9in"'), '5.83 × 8.27', '96 × 330'],
  [doc('data-lx-page-margin="-1in"'), '8.50 × 11.00', '816 × 1056'],
  [deck, '11.69 × 6.95', '1046 × 588'],
  [`${doc('')}<section data-lumivex-slide>`, '8.50 × 11.00', '624 × 864'],
  ['<p>data-lumivex-slide</p>', 'A4', '717 × 1046'],
])('%s is printed on %s', (html, paper, room) => {
  const plan = planPdf(html);
  // A margin of 9in on A5 is held to (5.83 − 1) / 2 = 2.41in, which leaves 96 pixels of width. In
  // the last row the slide attribute's name is mere text with no space before it, so the page is
  // no deck and gets A4.
  const { width, height } = plan.printable(plan.docLandscape);
  expect(plan.paper ? `${plan.paper.w.toFixed(2)} × ${plan.paper.h.toFixed(2)}` : 'A4').toBe(paper);
  expect(`${width} × ${height}`).toBe(room);
});

test('a deck’s sheet grows with the margin that a code needs; the slide stays as it is', () => {
  const [plain, coded] = [planPdf(deck), planPdf(deck, { qrBottomMarginIn: 1 })];
  expect(coded.paper!.h - plain.paper!.h).toBeCloseTo(0.6);
  // A deck's room comes from the slide alone, so neither the orientation nor the lower margin may
  // change it.
  expect(coded.printable(true)).toEqual(plain.printable(false));
});

test.each([
  [1000, 720, 0.72],
  [1100, 720, 0.655],
  [10_000, 720, 0.1],
  [700, 720, 1],
  [0, 720, 1],
  [1000, 0, 1],
])('content of %d px on %d px is printed at %d', (content, printable, scale) => {
  expect(fitToWidth(content, printable)).toBe(scale);
});

test('a paper’s name beats its measures; what can’t be read takes the default', () => {
  expect(pdfPaperInches({})).toMatchObject({ width: 8.5, height: 11, marginTop: 0 });
  expect(pdfPaperInches({ format: 'Legal', width: '3in' })).toMatchObject({ width: 8.5, height: 14 });
  expect(
    pdfPaperInches({ format: 'constructor', width: '254mm', margin: { left: '48px', top: 'wide' } }),
  ).toMatchObject({ width: 10, height: 11, marginLeft: 0.5, marginTop: 0 });
});

/*
 * Builds small PPTX packages in memory, passes them through `unpack` and `readDeck`, and compares
 * the boxes, runs, colours and blocks that come out with fixed expectations. `read` is the way in
 * for every test but the last, which hands bare sizes to `slideScale`. In a slide that could be
 * read, the master's ornament comes first in `boxes`, so several tests drop it with `slice(1)`.
 * The colours are CSS expressions, which the browser's computed style resolves into comparable
 * values.
 */
import { expect, test } from 'vitest';
import { ACCENT, placeAt, pptxOf, shape, type TestSlide } from '../../test-files.ts';
import { unpack } from '../office/unpack.ts';
import { linesOf, type ShapeBox } from './deck.ts';
import { readDeck } from './read-deck.ts';
import { canBeLaidOut, slideBlocks } from './slide-blocks.ts';
import { slideScale } from './slides-layout-view.tsx';

const read = (slides: TestSlide[], more = {}) => readDeck(unpack(pptxOf(slides, more)));
const title = (words: string): string => shape({ role: 'type="ctrTitle"', lines: [words] });
/**
 * The leading dash sets a line one level deeper: 'Bread' comes back without it, at level 1.
 */
const POINTS = shape({ role: 'idx="1"', lines: ['Stalls', '-Bread'] });

test('a placeholder inherits its place and its look, and of the master only the ornament shows', async () => {
  const deck = await read([{ shapes: title('Fair') + POINTS, notes: 'Smile' }, { shapes: title('End') }]);
  const [band, heading, body, ...rest] = deck.slides[0]!.boxes as ShapeBox[];
  expect(deck).toMatchObject({
    width: 1280,
    height: 720,
    slides: [
      { n: 1, notes: 'Smile' },
      { n: 2, notes: '' },
    ],
  });
  expect(rest).toEqual([]);
  expect(band).toMatchObject({ fill: '#0C716B', place: { y: 700 } });
  expect(heading!.place).toMatchObject({ x: 80, y: 40, width: 1120 });
  // Sizes are in pixels: 42 points × 96 / 72 = 56. The 36 and 28 of the body below are 27 and 21
  // points.
  expect(heading!.text!.paragraphs[0]!.runs).toMatchObject([
    { text: 'Fair', size: 56, isBold: true, color: '#0C716B', font: 'Georgia' },
  ]);
  expect(body!.place).toMatchObject({ y: 180, width: 640 });
  expect(body!.text!.paragraphs).toMatchObject([
    { bullet: '•', margin: 36, indent: -36, runs: [{ size: 36, color: '#1C2321' }] },
    { level: 1, margin: 84, runs: [{ size: 28 }] },
  ]);
});

test('signs from fonts that many computers lack are read as what they show', async () => {
  const words = (look: string, text: string) =>
    shape({ at: [0, 0, 99, 9], lines: [text] }).replace('<a:r>', `<a:r><a:rPr>${look}</a:rPr>`);
  const { slides } = await read([
    {
      shapes:
        words('<a:latin typeface="Symbol"/>', 'm') +
        words('<a:latin typeface="Arial"/><a:sym typeface="Wingdings"/>', 'a \uf0e0 b'),
    },
  ]);
  const runs = slides[0]!.boxes.slice(1).map((box) => (box as ShapeBox).text!.paragraphs[0]!.runs[0]);
  // Under Symbol the whole text is translated and the font dropped. In the second run only the
  // private-use character goes through the `sym` font, so the other words keep Arial.
  expect(runs).toMatchObject([
    { text: 'μ', font: undefined },
    { text: 'a → b', font: 'Arial' },
  ]);
});

// The group's inner grid of 20 by 10 is stretched tenfold over 200 by 100, so the shape of 10 by 5
// becomes 100 by 50 at 100,100. Mirrored about x = 200 it starts at 200; turned by 10800000 /
// 60000 = 180 degrees about 200,150 it starts at 200,150.
test.each([
  ['', { x: 100, y: 100, width: 100, height: 50, rotation: 0 }],
  ['flipH="1"', { x: 200, y: 100, flipH: true }],
  ['rot="10800000"', { x: expect.closeTo(200), y: expect.closeTo(150), rotation: 180 }],
])('a group with %j moves what it holds', async (turn, place) => {
  const grid = `<a:xfrm ${turn}>${placeAt([100, 100, 200, 100])}${placeAt([10, 10, 20, 10], ['chOff', 'chExt'])}</a:xfrm>`;
  const { slides } = await read([
    { shapes: `<p:grpSp><p:grpSpPr>${grid}</p:grpSpPr>${shape({ at: [10, 10, 10, 5] })}</p:grpSp>` },
  ]);
  expect(slides[0]!.boxes[1]!.place).toMatchObject(place);
});

// White with its lightness halved is the grey of 0.5. A preset name has to consist of letters
// alone, so the one that holds an address gives no colour at all.
test.each([
  [ACCENT, 'rgb(12, 113, 107)'],
  [
    '<a:solidFill><a:schemeClr val="bg1"><a:lumMod val="50000"/></a:schemeClr></a:solidFill>',
    'color(srgb 0.5 0.5 0.5)',
  ],
  [
    '<a:solidFill><a:srgbClr val="000000"><a:alpha val="40000"/></a:srgbClr></a:solidFill>',
    'color(srgb 0 0 0 / 0.4)',
  ],
  ['<a:solidFill><a:prstClr val="url(//elsewhere.test)"/></a:solidFill>', undefined],
])('the ground %s', async (ground, expected) => {
  const { color } = (await read([{ shapes: '', ground }])).slides[0]!.background;
  const probe = document.body.appendChild(document.createElement('i'));
  probe.style.color = color ?? '';
  expect(color && getComputedStyle(probe).color).toBe(expected);
  probe.remove();
});

test('a hairline is drawn, and words keep inside their shape, also in a mirrored one', async () => {
  const look = (name: string): string => `<a:prstGeom prst="${name}"/><a:ln w="0">${ACCENT}</a:ln>`;
  const arrow = shape({ at: [0, 0, 200, 100], look: look('rightArrow'), lines: ['Go'] });
  const shapes = shape({ at: [0, 0, 200, 100], look: look('diamond'), lines: ['Yes'] }) + arrow;
  const mirrored = arrow.replace('<a:xfrm>', '<a:xfrm flipH="1">');
  const boxes = (await read([{ shapes: shapes + mirrored }])).slides[0]!.boxes.slice(1) as ShapeBox[];
  expect(boxes.map(({ line }) => line?.width)).toEqual([1, 1, 1]);
  // Top, right, bottom, left: the default insets of 45720 and 91440 units, at 9525 to a pixel.
  // Taken off, they leave what the outline itself keeps clear.
  const around = [4.8, 9.6, 4.8, 9.6];
  const clear = boxes.map(({ text }) => text!.inset.map((side, at) => Math.round(side - around[at]!)));
  // On 200 by 100 the arrow's head runs from 150,0 to its tip at 200,50. At the shaft's top, y =
  // 25, it has reached x = 175, so 25 stay clear on the right; the flip moves them to the left.
  expect(clear).toEqual([
    [25, 50, 25, 50],
    [25, 25, 25, 0],
    [25, 0, 25, 25],
  ]);
});

test('a damaged slide is blank, and a deck without slides says so', async () => {
  const { slides } = await read([{ shapes: '<unclosed>' }, { shapes: title('Whole') }]);
  expect(slides.map(({ boxes }) => boxes.length)).toEqual([0, 2]);
  await expect(read([])).rejects.toMatchObject({ problem: 'empty' });
});

test('words without a place turn the deck into blocks; a picture from elsewhere is never loaded', async () => {
  const picture = (id: string): string => `<p:pic><p:blipFill><a:blip r:embed="${id}"/></p:blipFill></p:pic>`;
  const links: TestSlide['links'] = [
    ['own', 'image', '../media/a.png'],
    ['far', 'image', 'https://elsewhere.test/a.png'],
  ];
  const deck = await read([{ shapes: title('Fair') + POINTS + picture('own') + picture('far'), links }]);
  expect([canBeLaidOut(deck), canBeLaidOut(await read([{ shapes: POINTS }]))]).toEqual([false, true]);
  // The map is keyed by the part's path, to which '../media/a.png' is resolved. The picture from
  // elsewhere has no entry there and gives no block.
  expect(slideBlocks(deck.slides[0]!, new Map([['ppt/media/a.png', 'blob:a']]))).toEqual([
    { t: 'title', text: 'Fair' },
    { t: 'bullet', text: 'Stalls', lvl: 0 },
    { t: 'bullet', text: 'Bread', lvl: 1 },
    { t: 'image', url: 'blob:a' },
  ]);
});

test('of a picture, a shape and an equation in two forms, the one is shown that needs no other program', async () => {
  const both = (rich: string, plain: string): string =>
    `<mc:AlternateContent xmlns:mc="mc"><mc:Choice Requires="ma">${rich}</mc:Choice><mc:Fallback>${plain}</mc:Fallback></mc:AlternateContent>`;
  const filled = (id: string): string => `<p:blipFill><a:blip r:embed="${id}"/></p:blipFill>`;
  const words = shape({ at: [0, 0, 99, 9], lines: ['1'] });
  const run = /<a:r>.*<\/a:r>/s.exec(words)![0];
  const { slides } = await read([
    {
      shapes:
        `<p:pic>${both(filled('pdf'), filled('png'))}</p:pic>` +
        both(words, words.replace('1', '2')) +
        words.replace(run, both('<a14:m xmlns:a14="a14"/>', run)) +
        both(words.replace('1', '3'), ''),
      links: [
        ['pdf', 'image', '../media/a.pdf'],
        ['png', 'image', '../media/a.png'],
      ],
    },
  ]);
  const [picture, ...texts] = slides[0]!.boxes.slice(1);
  expect(picture).toMatchObject({ kind: 'picture', media: 'ppt/media/a.png' });
  // The fallback wins where it holds something, hence '2' and the plain run '1'; an empty one
  // gives way to the rich form, '3'.
  expect(texts.map((box) => linesOf((box as ShapeBox).text!))).toEqual(['2', '1', '3']);
});

// Width decides in the second row: 500 / 1000 = 0.5, though 160 of height would allow only 0.32.
// Growth has a limit, since 9 × 2 would be 18, and a room without width gives 0.
test.each([
  [1000, 294, 1, 0.5],
  [500, 160, 1, 0.5],
  [9000, 9000, 2, 2.5],
  [10, 900, 2, 0.2],
  [0, 900, 1, 0],
])('in %i by %i at zoom %i a slide has the scale %f', (width, height, zoom, scale) => {
  expect(slideScale({ width: 1000, height: 500 }, { width, height }, zoom)).toBe(scale);
});

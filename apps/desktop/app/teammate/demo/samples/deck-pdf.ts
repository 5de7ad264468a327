// A deck of three slides: a cover, highlights, and a chart of four quarters.
import { escaped, pagesPdf } from './pdf-pages.ts';

/**
 * Red, green and blue from 0 to 1, without an operator, so that one colour can serve both filling
 * (rg) and stroking (RG).
 */
const INK = '0.067 0.067 0.075';
const TEXT = '0.27 0.27 0.3';
const HIGHLIGHTS = [
  'Eleven projects delivered, two of them ahead of time',
  'The Spring fair brought six new clients',
  'Printing costs fell by nine percent',
  'The second floor is ready for four more desks',
];
const QUARTERS = [
  ['Q1', 1.9],
  ['Q2', 2.4],
  ['Q3', 2.7],
  ['Q4', 3.2],
] as const;

/**
 * Places are in points from the lower left corner of a 960 by 540 page. Later shapes cover earlier
 * ones, so each page begins with its background.
 */
export function mockDeckPdf(title: string, subtitle: string): Uint8Array<ArrayBuffer> {
  const cover = [
    box(INK, 0, 0, 960, 540),
    box('0.06 0.46 0.43', 64, 300, 56, 4),
    line('1 1 1', 'F2', 60, 64, 222, title),
    line('0.75 0.75 0.78', 'F1', 24, 64, 178, subtitle),
    line('0.55 0.55 0.6', 'F1', 15, 64, 60, 'Harbour Studio, board meeting in June'),
  ];
  // Each row lies 45 lower than the one before: the squares are at 366, 321, 276 and 231, and the
  // text's baseline is 6 below its square.
  const highlights = [
    box('1 1 1', 0, 0, 960, 540),
    line(INK, 'F2', 40, 64, 440, 'Highlights'),
    ...HIGHLIGHTS.flatMap((text, at) => [
      box(INK, 64, 366 - 45 * at, 8, 8),
      line(TEXT, 'F1', 22, 84, 360 - 45 * at, text),
    ]),
  ];
  // Bars stand on y = 90 and grow 90 points per thousand: 1.9 is 171 high, 3.2 is 288 and ends at
  // 378, below the heading. A much larger value would run into it.
  const chart = [
    box('1 1 1', 0, 0, 960, 540),
    line(INK, 'F2', 40, 64, 440, 'Posters printed, in thousands'),
    ...QUARTERS.flatMap(([label, value], at) => [
      box(at === QUARTERS.length - 1 ? INK : '0.78 0.78 0.8', 120 + 180 * at, 90, 110, Math.round(value * 90)),
      line(TEXT, 'F1', 18, 160 + 180 * at, 60, label),
    ]),
    '0.85 0.85 0.87 RG 1 w 96 90 m 880 90 l S',
  ];
  return pagesPdf([cover, highlights, chart].map((drawn) => drawn.join('\n')));
}

/** Filled. */
function box(colour: string, x: number, y: number, width: number, height: number): string {
  return `${colour} rg ${x} ${y} ${width} ${height} re f`;
}

function line(colour: string, font: string, size: number, x: number, y: number, text: string): string {
  // BT starts again from the origin, so x and y count from the page's corner and not from the text
  // before.
  return `${colour} rg BT /${font} ${size} Tf ${x} ${y} Td (${escaped(text, '-')}) Tj ET`;
}

// A signed page: a title, three paragraphs as one sees them from afar, and a signature.
import { box, line } from './deck-pdf.ts';
import { LETTER, pagesPdf } from './pdf-pages.ts';

const INK = '0.067 0.067 0.075';
/**
 * `top` is the height of the first bar, and each further one lies 16 lower: 612, 596, 580 and so
 * on. A short last width looks like the end of a paragraph.
 */
const PARAGRAPHS: readonly [top: number, widths: readonly number[]][] = [
  [612, [468, 452, 470, 410, 300]],
  [512, [468, 440, 466, 458, 220]],
  [412, [460, 468, 330]],
];

/**
 * Nothing wraps in these pages, so a long title or subtitle is cut to stay on its one line.
 */
export function mockDocPdf(title: string, subtitle: string): Uint8Array<ArrayBuffer> {
  const page = [
    box('1 1 1', 0, 0, ...LETTER),
    line(INK, 'F2', 26, 72, 690, title.slice(0, 34)),
    line('0.45 0.45 0.5', 'F1', 12, 72, 664, subtitle.slice(0, 80)),
    '0.85 0.85 0.87 RG 1 w 72 646 m 540 646 l S',
    ...PARAGRAPHS.flatMap(([top, widths]) =>
      widths.map((width, at) => box('0.8 0.8 0.83', 72, top - 16 * at, width, 7)),
    ),
    line(INK, 'F1', 11, 72, 300, 'Signed:'),
    `${INK} RG 1.2 w 120 302 m 150 318 l 170 296 l 196 314 l 230 300 l S`,
  ];
  // The size has to be given, since `pagesPdf` takes that of a slide otherwise.
  return pagesPdf([page.join('\n')], LETTER);
}

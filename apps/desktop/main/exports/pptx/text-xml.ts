// Words of a slide in the markup of presentations. Lengths are points.
import type { Bullet, LiftedParagraph, LiftedRun } from '#shared/exports/deck/composition.ts';
import { xmlEscape } from '#shared/exports/xml-escape.ts';
import { withoutMathTokens } from '../math/math-tokens.ts';

/**
 * `typeface` is one face name where the lifted run has a stack, and `link` is finished markup
 * rather than an address, so it goes into the run unescaped.
 */
export interface WrittenRun extends Omit<LiftedRun, 'fontStack' | 'link' | 'math'> {
  typeface: string;
  lang?: string;
  /** Markup. */
  link?: string;
}

/**
 * A run becomes a line break only when its text is exactly one "\n". A newline inside longer text
 * isn't split here, so callers have to hand each break over as a run of its own.
 */
export function runXml(run: WrittenRun): string {
  if (run.text === '\n') return `<a:br>${lookXml(run)}</a:br>`;
  return `<a:r>${lookXml(run)}<a:t>${xmlEscape(withoutMathTokens(run.text))}</a:t></a:r>`;
}

function lookXml({ size, lang, typeface, color, opacity, spacing, link = '', ...run }: WrittenRun): string {
  // Sizes and letter spacing are hundredths of a point, so size 9 gives `sz="900"`. Both are
  // clamped, which keeps a tiny size at 1 point at least.
  const looks = {
    lang,
    sz: Math.min(Math.max(hundredths(size), 100), 400_000),
    b: run.bold && 1,
    i: run.italic && 1,
    u: run.underline && 'sng',
    strike: run.strike && 'sngStrike',
    baseline: run.raised && { super: 30_000, sub: -25_000 }[run.raised],
    spc: spacing && Math.min(Math.max(hundredths(spacing), -400_000), 400_000),
  };
  // Whatever is undefined, false or 0 gets no attribute at all, so a spacing of 0 leaves `spc` out
  // instead of writing a zero.
  const written = Object.entries(looks).map(([name, value]) =>
    value ? ` ${name}="${xmlEscape(String(value))}"` : '',
  );
  const faces = ['latin', 'ea', 'cs'].map((kind) => `<a:${kind} typeface="${xmlEscape(typeface)}"/>`);
  // The order matters: the format wants the fill before the faces and the link after them.
  return `<a:rPr${written.join('')}>${fillXml(color, opacity)}${faces.join('')}${link}</a:rPr>`;
}

function fillXml(color: string | undefined, opacity = 1): string {
  if (!isColour(color)) return '';
  // An opacity of 0.5 gives an alpha of 50000. At 1 or above nothing is written, and below 0
  // counts as 0.
  const alpha = opacity < 1 ? `<a:alpha val="${Math.round(Math.max(opacity, 0) * 100_000)}"/>` : '';
  return `<a:solidFill><a:srgbClr val="${color}">${alpha}</a:srgbClr></a:solidFill>`;
}

/**
 * Just six hex digits pass, without "#" and without colour names. Because of this check the
 * callers can put the value into the markup unescaped.
 */
function isColour(color: string | undefined): color is string {
  return /^[\da-f]{6}$/i.test(color ?? '');
}

/** Keeps the words in their own colour. */
export function linkXml(relation: string): string {
  return (
    `<a:hlinkClick r:id="${relation}"><a:extLst><a:ext uri="{A12FA001-AC4F-418D-AE19-62706E023703}">` +
    '<ahyp:hlinkClr xmlns:ahyp="http://schemas.microsoft.com/office/drawing/2018/hyperlinkcolor" val="tx"/>' +
    '</a:ext></a:extLst></a:hlinkClick>'
  );
}

export interface WrittenParagraph extends Omit<LiftedParagraph, 'runs'> {
  /** In place of `lineHeight`, of the usual one. */
  linePercent?: number;
  /** Room before its words, in which the bullet stands. */
  hanging?: number;
  /** The number from which its list counts. */
  startAt?: number;
}

/** `runs` is markup. */
export function paragraphXml(paragraph: WrittenParagraph, runs: string): string {
  const { align = 'left', rightToLeft, bullet, indent = 0, hanging = 0, spaceBefore = 0 } = paragraph;
  const { lineHeight, linePercent = 100 } = paragraph;
  // A bullet stands in the room before the words: with an indent of 10 and a hanging of 20 the
  // words start at 30 points and the first line is pulled back by 20, so the bullet is at 10.
  // `firstLine` counts only where there is no bullet.
  const first = bullet ? -hanging : (paragraph.firstLine ?? 0);
  // Levels count from 0, so 8 is the ninth and deepest; level 0 is left out.
  const looks =
    `${bullet?.level ? ` lvl="${Math.min(bullet.level, 8)}"` : ''} marL="${emuOf(Math.max(indent + hanging, 0))}"` +
    ` indent="${emuOf(first)}" algn="${ALIGNMENTS[align]}"${rightToLeft ? ' rtl="1"' : ''}`;
  const points = (value: number) => `<a:spcPts val="${Math.min(Math.max(hundredths(value), 0), 158_400)}"/>`;
  const percent = Math.round(linePercent) === 100 ? '' : `<a:spcPct val="${Math.round(linePercent * 1000)}"/>`;
  // A `lineHeight` in points wins over `linePercent`. If neither says anything beyond the usual
  // 100 percent, the result is empty and `lnSpc` is left out.
  const lines = lineHeight ? points(lineHeight) : percent;
  return (
    `<a:p><a:pPr${looks}>${lines && `<a:lnSpc>${lines}</a:lnSpc>`}` +
    `<a:spcBef>${points(spaceBefore)}</a:spcBef>${bullet ? bulletXml(bullet, paragraph.startAt) : '<a:buNone/>'}</a:pPr>` +
    `${runs}</a:p>`
  );
}

const ALIGNMENTS = { left: 'l', center: 'ctr', right: 'r', justify: 'just' } as const;

function bulletXml({ ordered, style, color }: Bullet, startAt = 1): string {
  const colour = isColour(color) ? `<a:buClr><a:srgbClr val="${color}"/></a:buClr>` : '';
  if (ordered) {
    const count = startAt > 1 ? ` startAt="${Math.min(startAt, 32_767)}"` : '';
    return `${colour}<a:buAutoNum type="${NUMBERS[style] ?? 'arabicPeriod'}"${count}/>`;
  }
  // A style in quotes is the mark itself, without the blanks around it. If nothing remains of it,
  // or the style is no known name, the usual dot is used.
  const [, own] = /^["'](.*)["']$/s.exec(style) ?? [];
  return `${colour}<a:buFont typeface="Arial"/><a:buChar char="${xmlEscape(own?.trim() || MARKS[style] || '•')}"/>`;
}

const MARKS: Readonly<Record<string, string>> = {
  circle: '◦',
  square: '▪',
  'disclosure-open': '▾',
  'disclosure-closed': '▸',
};

const NUMBERS: Readonly<Record<string, string>> = {
  'lower-alpha': 'alphaLcPeriod',
  'lower-latin': 'alphaLcPeriod',
  'upper-alpha': 'alphaUcPeriod',
  'upper-latin': 'alphaUcPeriod',
  'lower-roman': 'romanLcPeriod',
  'upper-roman': 'romanUcPeriod',
};

/**
 * The fallback turns NaN into 0, so that it can't get into an attribute.
 */
function hundredths(points: number): number {
  return Math.round(points * 100) || 0;
}

/**
 * An inch has 914,400 units and 72 points, hence 12,700 for a point: 10 points give 127,000.
 */
function emuOf(points: number): number {
  return Math.round(points * 12_700) || 0;
}

// Texts and equations that were lifted out of a page, written where the page had them: on the same baselines, and with the
// same ends of lines.
import type {
  LiftedEquation,
  LiftedParagraph,
  LiftedRun,
  LiftedText,
} from '#shared/exports/deck/composition.ts';
import { mathmlToLinear } from '#shared/math/mathml-linear.ts';
import { mathToken } from '../math/math-tokens.ts';
import { pptxEquationXml } from '../math/pptx-math.ts';
import type { DeckFonts } from './deck-fonts.ts';
import { addText, type Frame, type SlideDraft } from './slide-xml.ts';
import { linkXml, paragraphXml, runXml } from './text-xml.ts';

export interface LiftedWriting {
  slide: SlideDraft;
  /** Inches for each pixel of the page. */
  scale: number;
  fonts: DeckFonts;
  lang: string;
  /** The markup of the file's equations, in whose place the slides have tokens. */
  equations: string[];
}

/** Answers the id of the shape. */
export function addLiftedText(
  writing: LiftedWriting,
  name: string,
  { paragraphs, lines }: LiftedText,
  frame: Frame,
  isTitle: boolean,
): number {
  const { slide, scale } = writing;
  const points = scale * 72;
  // One line stands in the middle of its height, whatever typeface a reader has. Several keep their distance.
  const isLine = lines === 1 && paragraphs.length === 1;
  const hanging = Math.max(0, ...paragraphs.map(roomForBullet));
  const airs = paragraphs.map((paragraph) => (isLine ? 0 : airAbove(paragraph, writing.fonts)));
  const startAt = startsOf(paragraphs);
  const markup = paragraphs.map((paragraph, at) => {
    const { lineHeight, indent = 0, firstLine = 0, spaceBefore = 0 } = paragraph;
    const look = {
      ...paragraph,
      lineHeight: lineHeight && !isLine ? lineHeight * points : undefined,
      spaceBefore: at ? (spaceBefore + airs[at - 1]! - airs[at]!) * points : 0,
      indent: (indent + hanging) * points,
      firstLine: firstLine * points,
      hanging: hanging * points,
      startAt: startAt[at],
    };
    return paragraphXml(look, paragraph.runs.map((run) => liftedRunXml(run, writing)).join(''));
  });
  const before = { top: airs[0]! * scale, [paragraphs[0]?.rightToLeft ? 'right' : 'left']: hanging * scale };
  const place = { ...extended(frame, before), wraps: lines > paragraphs.length, isMiddle: isLine, isTitle };
  return addText(slide, name, place, markup.join(''));
}

export function addLiftedEquation(
  writing: LiftedWriting,
  name: string,
  equation: LiftedEquation,
  frame: Frame,
): number {
  const look = { align: 'center' } as const;
  const markup = paragraphXml(look, equationXml(equation, equation.display ?? false, writing));
  return addText(writing.slide, name, { ...frame, wraps: false, isMiddle: true }, markup);
}

function liftedRunXml({ fontStack, link, math, ...run }: LiftedRun, writing: LiftedWriting): string {
  if (math) return equationXml({ ...run, ...math }, false, writing);
  const points = writing.scale * 72;
  const address = link && writtenAddress(link);
  return runXml({
    ...run,
    size: run.size * points,
    spacing: run.spacing && run.spacing * points,
    typeface: writing.fonts.typefaceOf(fontStack),
    lang: writing.lang,
    link: address ? linkXml(writing.slide.relations.add('hyperlink', address, true)) : undefined,
  });
}

function equationXml(
  { mathml, tex, size, color }: Pick<LiftedEquation, 'mathml' | 'tex' | 'size' | 'color'>,
  isDisplay: boolean,
  { equations, scale }: LiftedWriting,
): string {
  const said = mathmlToLinear(mathml) || tex || '';
  equations.push(pptxEquationXml(mathml, isDisplay, size * scale * 72, said, color));
  return `<a:r><a:t>${mathToken(equations.length - 1)}</a:t></a:r>`;
}

function writtenAddress(link: string): string | undefined {
  const address = URL.parse(link);
  return address && /^(?:https?|mailto):$/.test(address.protocol) ? address.href : undefined;
}

/**
 * Lines of a fixed height have their letters at the bottom, and those of a page in the middle. So much higher must they
 * begin.
 */
function airAbove({ lineHeight, runs }: LiftedParagraph, fonts: DeckFonts): number {
  const own = Math.max(0, ...runs.map(({ size, fontStack }) => size * fonts.lineOf(fontStack)));
  return lineHeight ? (lineHeight - own) / 2 : 0;
}

/** Between a bullet and its words, as browsers paint them. */
function roomForBullet({ bullet, runs }: LiftedParagraph): number {
  if (!bullet) return 0;
  const size = runs[0]?.size ?? 0;
  return bullet.ordered ? size * (0.6 + 0.6 * String(bullet.number ?? 1).length) : size;
}

/** A list that counts on keeps its start, so that it counts on when items are added. */
function startsOf(paragraphs: readonly LiftedParagraph[]): (number | undefined)[] {
  const lists: { start: number; last: number }[] = [];
  return paragraphs.map(({ bullet }) => {
    if (!bullet?.ordered) return undefined;
    const { level, number = 1 } = bullet;
    lists.length = level + 1;
    const list = lists[level];
    if (list && list.last + 1 === number) list.last = number;
    else lists[level] = { start: number, last: number };
    return lists[level]!.start;
  });
}

/** Larger on some of its sides; what was in it stays in its place. */
function extended(
  frame: Frame,
  { top = 0, left = 0, right = 0 }: { top?: number; left?: number; right?: number },
): Frame {
  const { x, y, w, h, rotation = 0 } = frame;
  const turn = (rotation * Math.PI) / 180;
  const [across, down] = [(right - left) / 2, -top / 2];
  const middle = {
    x: x + w / 2 + across * Math.cos(turn) - down * Math.sin(turn),
    y: y + h / 2 + across * Math.sin(turn) + down * Math.cos(turn),
  };
  const size = { w: w + left + right, h: h + top };
  return { ...frame, ...size, x: middle.x - size.w / 2, y: middle.y - size.h / 2 };
}

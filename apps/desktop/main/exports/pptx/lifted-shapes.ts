// Texts and equations that were lifted out of a page, written where the page had them: on the same baselines, and with the
// same ends of lines.
import { relativeLuminance } from '#shared/exports/colors.ts';
import type {
  LiftedEquation,
  LiftedParagraph,
  LiftedRun,
  LiftedText,
} from '#shared/exports/deck/composition.ts';
import { isOutsideAddress } from '#shared/files/outside-address.ts';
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

/** For programs that draw wider letters. Some break a title although it is one line. */
const SPARE_WIDTH = { lines: 0.015, line: 0.12, title: 0.4 } as const;
const SPARE_BEFORE = { left: 0, center: 0.5, right: 1, justify: 0 } as const;

/** LibreOffice stretches an equation to its frame, and its own are so much higher than those of browsers. */
const EQUATION_AIR = 0.25;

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
  const isLine = lines === 1 && paragraphs.length === 1;
  const hanging = Math.max(0, ...paragraphs.map(roomForBullet));
  const rows = paragraphs.map((paragraph) => rowOf(paragraph, isLine, writing.fonts));
  const startAt = startsOf(paragraphs);
  const link = plainLinkOf(paragraphs);
  const markup = paragraphs.map((paragraph, at) => {
    const { indent = 0, firstLine = 0, spaceBefore = 0 } = paragraph;
    const { percent, height } = rows[at]!;
    const look = {
      ...paragraph,
      lineHeight: percent === undefined ? height * points : undefined,
      linePercent: percent,
      spaceBefore: at ? (spaceBefore + rows[at - 1]!.lift - rows[at]!.lift) * points : 0,
      indent: indent * points,
      firstLine: firstLine * points,
      hanging: hanging * points,
      startAt: startAt[at],
    };
    const runs = link ? paragraph.runs.map((run) => ({ ...run, link: undefined })) : paragraph.runs;
    return paragraphXml(look, runs.map((run) => liftedRunXml(run, writing)).join(''));
  });
  const { rightToLeft, align = 'left' } = paragraphs[0]!;
  const wraps = lines > writtenLines(paragraphs);
  const spare = align === 'justify' ? 0 : frame.w * SPARE_WIDTH[wraps ? 'lines' : isTitle ? 'title' : 'line'];
  const more = {
    top: rows[0]!.lift * scale,
    left: (rightToLeft ? 0 : hanging * scale) + spare * SPARE_BEFORE[align],
    right: (rightToLeft ? hanging * scale : 0) + spare * (1 - SPARE_BEFORE[align]),
  };
  const place = { ...extended(frame, more), wraps, isTitle, link };
  return addText(slide, name, place, markup.join(''));
}

/** Those that end where their author has ended them. */
function writtenLines(paragraphs: readonly LiftedParagraph[]): number {
  const texts = paragraphs.map(({ runs }) => runs.map(({ text }) => text).join(''));
  return texts.flatMap((text) => text.split('\n').filter((line) => line.trim())).length;
}

export function addLiftedEquation(
  writing: LiftedWriting,
  name: string,
  equation: LiftedEquation,
  frame: Frame,
): number {
  const look = { align: 'center' } as const;
  const markup = paragraphXml(
    look,
    equationXml(equation, { isAlone: true, isDisplay: equation.display }, writing),
  );
  const air = (frame.h * EQUATION_AIR) / 2;
  const place = { ...frame, y: frame.y - air, h: frame.h + 2 * air, wraps: false, isMiddle: true };
  return addText(writing.slide, name, place, markup);
}

function liftedRunXml({ fontStack, link, math, ...run }: LiftedRun, writing: LiftedWriting): string {
  if (math) return equationXml({ ...run, ...math }, { isAlone: false }, writing);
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

/**
 * LibreOffice drops equations that stand among words, and draws all others in black. Where something is required that only
 * newer versions of PowerPoint know, it shows the words of the fallback.
 */
const FOR_POWERPOINT =
  ' xmlns:p159="http://schemas.microsoft.com/office/powerpoint/2015/09/main" Requires="a14 p159"';

function equationXml(
  { mathml, tex, size, color }: Pick<LiftedEquation, 'mathml' | 'tex' | 'size' | 'color'>,
  { isAlone, isDisplay = false }: { isAlone: boolean; isDisplay?: boolean },
  { equations, scale }: LiftedWriting,
): string {
  const said = mathmlToLinear(mathml) || tex || '';
  const markup = pptxEquationXml(mathml, isDisplay, size * scale * 72, said, color);
  const isBlack = isAlone && (!color || relativeLuminance(color) < 0.4);
  equations.push(isBlack ? markup : markup.replace(' Requires="a14"', FOR_POWERPOINT));
  return `<a:r><a:t>${mathToken(equations.length - 1)}</a:t></a:r>`;
}

/** Presentation programs underline every linked word. A button or a card has its link as a whole, and keeps its look. */
function plainLinkOf(paragraphs: readonly LiftedParagraph[]): string | undefined {
  const runs = paragraphs.flatMap((paragraph) => paragraph.runs);
  const link = runs[0]?.link;
  const isPlain = link && runs.every((run) => run.link === link && !run.underline);
  return isPlain ? writtenAddress(link) : undefined;
}

/** As files hold it; undefined for one that leads nowhere from there. */
export function writtenAddress(link: string): string | undefined {
  const address = URL.parse(link);
  return address && isOutsideAddress(address.href) ? address.href : undefined;
}

/** Presentation programs give every typeface lines of this height, with so much of it below the letters. */
const USUAL_LINE = 1.2;
const BELOW_LETTERS = 0.2;

interface Row {
  height: number;
  /** Of the usual height. None where letters of several sizes keep a fixed distance. */
  percent?: number;
  /** How much higher its lines have to begin than on the page, for its letters to stand where they did. */
  lift: number;
}

function rowOf({ runs, lineHeight }: LiftedParagraph, isLine: boolean, fonts: DeckFonts): Row {
  const largest = runs.reduce((one, other) => (other.size > one.size ? other : one), runs[0]!);
  const { size, fontStack } = largest;
  const usual = size * USUAL_LINE;
  const onPage = lineHeight || usual;
  const height = isLine ? usual : onPage;
  const isEven = runs.every((run) => run.size === size);
  return {
    height,
    ...((isLine || isEven) && { percent: (height / usual) * 100 }),
    lift: height - size * BELOW_LETTERS - (onPage / 2 + size * fonts.letterDropOf(fontStack)),
  };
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

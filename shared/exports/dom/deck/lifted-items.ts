// Lifts texts, lists and equations out of a page's picture: notes down how each looks and where it stands, and which
// nodes of the page the picture must do without.
import {
  type Bullet,
  LEVEL_EM,
  LIFTED_ATTR,
  type LiftedItem,
  type LiftedParagraph,
  type PageBox,
} from '../../deck/composition.ts';
import { readsRtl } from '../reads-rtl.ts';
import { formulaBox, holdsText, mathOf, visible } from './element-tests.ts';
import { type Reading, readWords } from './read-words.ts';
import { hexOf, type Line, lineHeightOf, paintScale, unionOf } from './text-measures.ts';
import { lookOf } from './word-look.ts';

/** What the walk through a page has lifted so far. */
export interface Lifting {
  lifted: Lifted[];
  maxTexts: number;
  /** From where to where each slide reaches, in viewport pixels. */
  slides: readonly Pick<Line, 'top' | 'bottom'>[];
  /** Where things can be seen, in viewport pixels. */
  seen: Line;
  /** In a box that stands straight only while it is read. */
  isTurned: boolean;
  layer: number;
}

export interface Lifted {
  item: LiftedItem;
  /** Carries the item's id. */
  element: Element;
  texts: Text[];
  formulas: Element[];
  /** List items whose bullets are lifted, too. */
  bullets: Element[];
}

interface Measured {
  reading: Reading;
  lineHeight: number;
  /** The lines with the air that belongs to them. */
  place: Line;
}

/** False when its words stay in the picture. */
export function liftText(element: Element, lifting: Lifting): boolean {
  const reading = readWords(element);
  if (!reading) return false;
  const [formula] = reading.formulas;
  if (formula && reading.runs.length === 1) return liftEquation(formula, lifting);
  const measured = measure(element, reading);
  const lines = reading.lines.length;
  const frame = frameOf([measured], alignOf(element, measured));
  const paragraphs = [paragraphOf(element, measured, frame)];
  const heading = Number(element.closest('h1, h2, h3, h4, h5, h6')?.localName[1]);
  return add(lifting, element, { place: measured.place, frame }, [reading], {
    kind: 'text',
    paragraphs,
    lines,
    ...(heading && { heading }),
  });
}

/** A list becomes one text for each slide that it reaches over. */
export function liftList(list: Element, items: readonly Element[], lifting: Lifting): boolean {
  const rows = rowsOf(items, 0);
  if (!rows?.length) return false;
  const slideOf = ({ place }: Measured) =>
    lifting.slides.findIndex(({ bottom }) => (place.top + place.bottom) / 2 < bottom);
  let isLifted = false;
  for (let from = 0, to = 0; from < rows.length; from = to) {
    while (to < rows.length && slideOf(rows[to]!) === slideOf(rows[from]!)) to++;
    const part = rows.slice(from, to);
    const place = unionOf(part.map((row) => row.place));
    const frame = frameOf(part, alignOf(part[0]!.element, part[0]!));
    const paragraphs = part.map((row, at): LiftedParagraph => {
      const air = at ? row.place.top - part[at - 1]!.place.bottom : 0;
      return {
        ...paragraphOf(row.element, row, frame),
        ...(Math.abs(air) > 0.5 && { spaceBefore: air }),
        ...(row.bullet && { bullet: row.bullet }),
      };
    });
    const lines = part.reduce((sum, { reading }) => sum + reading.lines.length, 0);
    const holder = from ? part[0]!.element : list;
    const readings = part.map(({ reading }) => reading);
    if (!add(lifting, holder, { place, frame }, readings, { kind: 'text', paragraphs, lines })) continue;
    isLifted = true;
    lifting.lifted.at(-1)!.bullets = part.filter(({ bullet }) => bullet).map(({ element }) => element);
  }
  return isLifted;
}

export function liftEquation(element: Element, lifting: Lifting): boolean {
  const math = mathOf(element);
  const formula = element.localName === 'math' ? element : element.querySelector('math');
  if (!math || !formula) return false;
  const { size, color } = lookOf(formula).run;
  const place = formulaBox(formula);
  const reading = { texts: [], formulas: [formula] };
  return add(lifting, element, { place, frame: place }, [reading], {
    kind: 'equation',
    ...math,
    size,
    color,
  });
}

type Said<Item> = Item extends unknown ? Omit<Item, 'id' | 'box' | 'layer'> : never;

function add(
  lifting: Lifting,
  element: Element,
  { place, frame }: { place: Line; frame: Line },
  readings: readonly Pick<Reading, 'texts' | 'formulas'>[],
  said: Said<LiftedItem>,
): boolean {
  const { lifted, layer } = lifting;
  if (!lifting.isTurned && !isWhole(place, lifting)) return false;
  const { left, top, right, bottom } = frame;
  const box: PageBox = { x: left + scrollX, y: top + scrollY, w: right - left, h: bottom - top };
  const id = String(lifted.length + 1);
  element.setAttribute(LIFTED_ATTR, id);
  lifted.push({
    item: { id, box, layer, ...said } as LiftedItem,
    element,
    texts: readings.flatMap(({ texts }) => texts),
    formulas: readings.flatMap(({ formulas }) => formulas),
    bullets: [],
  });
  return true;
}

/** It isn't cut off, neither on the page nor by the end of its slide. */
function isWhole({ top, bottom, left, right }: Line, { slides, seen }: Lifting): boolean {
  const air = Math.min((bottom - top) / 3, 12);
  const isIn = (from: number, to: number) => top > from - air && bottom < to + air;
  return (
    isIn(seen.top, seen.bottom) &&
    left > seen.left - 3 &&
    right < seen.right + 3 &&
    slides.some((slide) => isIn(slide.top, slide.bottom))
  );
}

function measure(element: Element, reading: Reading): Measured {
  const { lines } = reading;
  const middle = ({ top, bottom }: Line) => (top + bottom) / 2;
  const [first, last] = [lines[0]!, lines.at(-1)!];
  // Words that are larger than their paragraph make its only line higher.
  const writers = new Set([element, ...reading.texts.flatMap(({ parentElement }) => parentElement ?? [])]);
  const styled =
    Math.max(...Array.from(writers, (one) => lineHeightOf(getComputedStyle(one)))) * paintScale(element);
  const steps = lines.length - 1 + emptyLines(reading);
  const lineHeight = lines.length > 1 ? (middle(last) - middle(first)) / steps : styled;
  return {
    reading,
    lineHeight,
    place: {
      ...unionOf(lines),
      top: middle(first) - lineHeight / 2,
      bottom: middle(last) + lineHeight / 2,
    },
  };
}

/** Those between the others. */
function emptyLines({ runs }: Reading): number {
  const words = runs.map(({ text }) => text).join('');
  return words.trim().match(/\n(?=[^\S\n]*\n)/g)?.length ?? 0;
}

/**
 * Around all the texts. With several lines it is as wide as midway between the widest one and the narrowest that the next
 * word would fit into: so other programs break them as the page does, though their letters differ by a hair.
 */
function frameOf(texts: readonly Measured[], align: LiftedParagraph['align']): Line {
  const frame = unionOf(texts.map(({ place }) => place));
  const broken = texts.filter(({ reading }) => reading.lines.length > 1);
  if (!broken.length || align === 'justify') return frame;
  const spare = ({ reading, place }: Measured) =>
    reading.room - (align === 'right' ? place.left - frame.left : frame.right - place.right);
  const room = Math.max(Math.min(...broken.map(spare)) / 2, 1);
  const more = Math.min(room, 4 + (frame.right - frame.left) * 0.06);
  const before = align === 'center' ? more / 2 : align === 'right' ? more : 0;
  return { ...frame, left: frame.left - before, right: frame.right + more - before };
}

function paragraphOf(element: Element, { reading, lineHeight, place }: Measured, frame: Line): LiftedParagraph {
  const isRightToLeft = readsRtl(element);
  const align = alignOf(element, { reading, lineHeight, place });
  const startOf = (line: Line) => (isRightToLeft ? frame.right - line.right : line.left - frame.left);
  const isLeading = align === (isRightToLeft ? 'right' : 'left') || align === 'justify';
  const others = reading.lines.slice(1).map(startOf);
  const indent = others.length ? Math.min(...others) : startOf(place);
  const firstLine = startOf(reading.lines[0]!) - indent;
  return {
    runs: reading.runs,
    lineHeight,
    align,
    ...(isRightToLeft && { rightToLeft: true }),
    ...(isLeading && indent > 0.5 && { indent }),
    ...(isLeading && others.length > 0 && Math.abs(firstLine) > 1 && { firstLine }),
  };
}

function alignOf(element: Element, { reading, place }: Measured): NonNullable<LiftedParagraph['align']> {
  const { textAlign } = getComputedStyle(element);
  const [start, end] = readsRtl(element) ? (['right', 'left'] as const) : (['left', 'right'] as const);
  if (/center/.test(textAlign)) return 'center';
  if (/^(?:end|right|-webkit-right)$/.test(textAlign)) return textAlign === 'end' ? end : 'right';
  if (textAlign === 'justify') return reading.lines.length > 1 ? 'justify' : start;
  if (reading.lines.length === 1) {
    // In the middle of a button or a badge, whatever put it there.
    const { left, right } = element.getBoundingClientRect();
    const [before, after] = [place.left - left, right - place.right];
    if (before > 2 && Math.abs(before - after) < 1.5) return 'center';
  }
  return textAlign === 'left' ? 'left' : start;
}

interface Row extends Measured {
  element: Element;
  bullet?: Bullet;
}

/** The items of a list and of the lists within it, from the top; null when one of them has to stay a picture. */
function rowsOf(items: readonly Element[], level: number): Row[] | null {
  const rows: Row[] = [];
  let number = firstNumber(items);
  for (const item of items) {
    const given = Number.parseInt(item.getAttribute('value') ?? '', 10);
    if (Number.isInteger(given)) number = given;
    const lists = [...item.querySelectorAll(':scope > ul, :scope > ol')];
    const reading = readWords(item, (inside) => lists.includes(inside));
    if (!reading && !lists.length && holdsText(item)) return null;
    if (reading) {
      const bullet = bulletOf(item, level, number);
      rows.push({ ...measure(item, reading), element: item, ...(bullet && { bullet }) });
    }
    number += item.parentElement?.hasAttribute('reversed') ? -1 : 1;
    for (const list of lists) {
      const inner = rowsOf([...list.querySelectorAll(':scope > li')].filter(visible), level + 1);
      if (!inner) return null;
      rows.push(...inner);
    }
  }
  return rows;
}

function firstNumber(items: readonly Element[]): number {
  const list = items[0]?.parentElement;
  const start = Number.parseInt(list?.getAttribute('start') ?? '', 10);
  if (Number.isInteger(start)) return start;
  return list?.hasAttribute('reversed') ? items.length : 1;
}

/** None where the list shows none, or a picture. */
function bulletOf(item: Element, level: number, number: number): Bullet | undefined {
  const { display, listStyleType, listStyleImage, marginInlineStart, fontSize } = getComputedStyle(item);
  if (display !== 'list-item' || listStyleType === 'none' || listStyleImage !== 'none') return undefined;
  const marker = getComputedStyle(item, '::marker');
  const ordered = !/^(?:disc|circle|square|disclosure-\w+|["'])/.test(listStyleType);
  const color = hexOf(marker.color);
  const own = /^(["']).*\1$/.test(marker.content) ? marker.content : undefined;
  const standsIn = Number.parseFloat(marginInlineStart) / (LEVEL_EM * Number.parseFloat(fontSize));
  return {
    ordered: ordered && !own,
    level: level + Math.max(0, Math.round(standsIn) || 0),
    style: own ?? listStyleType,
    ...(ordered && !own && { number }),
    ...(color && { color }),
  };
}

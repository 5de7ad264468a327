// Venn diagrams of two or three sets. What belongs together stands in its part of the circles; where a part is too small
// for its words, they are numbered and listed below.
import type { ElementBuildOptions } from '../builders/build-options.ts';
import { ACCENTS, figureMarkup, lineHeight, round, textMarkup } from './figure-frame.ts';
import { entriesOf, nameKey, textOf, trimmed } from './figure-values.ts';
import type { Spot } from './label-places.ts';
import { textWidth, widest, wrapped } from './text-size.ts';

export interface VennSpec {
  sets: string[];
  /** `in` holds the positions of the item's sets, in ascending order. */
  items: { text: string; in: number[] }[];
  caption: string;
}

export function readVennSpec(value: unknown): VennSpec | undefined {
  const [answer] = entriesOf([value], 1);
  if (!answer || !Array.isArray(answer.sets)) return undefined;
  const sets = answer.sets
    .map((name) => trimmed(name, 30))
    .filter(Boolean)
    .slice(0, 3);
  if (sets.length < 2) return undefined;
  const items = entriesOf(answer.items, 24).flatMap((item) => {
    const text = trimmed(item.text, 30);
    const names = (Array.isArray(item.in) ? item.in : []).map((name) => nameKey(trimmed(name, 30)));
    const own = sets.flatMap((set, i) => (names.includes(nameKey(set)) ? [i] : []));
    return text ? [{ text, in: own }] : [];
  });
  return { sets, items, caption: textOf(answer.caption, 200) };
}

const WIDTH = 560;
const NAME = 16;

interface Part {
  inside: Spot[];
  outside: Spot[];
  radius: number;
}

export function buildVennFigure(spec: VennSpec, options: ElementBuildOptions): string {
  const names = spec.sets.map((name) => wrapped(name, NAME, WIDTH / 2 - 40));
  const top = 10 + Math.max(names[0]!.length, names[1]!.length) * lineHeight(NAME);
  const radius = spec.sets.length === 2 ? 158 : 148;
  const apart = spec.sets.length === 2 ? 186 : 158;
  const centres: Spot[] = [
    { x: (WIDTH - apart) / 2, y: top + radius },
    { x: (WIDTH + apart) / 2, y: top + radius },
    { x: WIDTH / 2, y: top + radius + apart * 0.866 },
  ].slice(0, spec.sets.length);
  let bottom = centres.at(-1)!.y + radius;

  const circles = centres.map(
    ({ x, y }, i) =>
      `<circle cx="${round(x)}" cy="${round(y)}" r="${radius}" fill-opacity=".13" stroke-width="2" style="fill:${ACCENTS[i]};stroke:${ACCENTS[i]}"/>`,
  );
  const heads = names.map((lines, i) => {
    const bold = 'text-anchor="middle" font-weight="650"';
    if (i === 2) return textMarkup(lines, WIDTH / 2, bottom + 6 + lineHeight(NAME) / 2, bold, NAME);
    const x = centres[i]!.x + (i ? 1 : -1) * Math.min(40, radius / 4);
    const last = top - 6 - lineHeight(NAME) / 2;
    // Bold letters are a little wider.
    const half = widest(lines, NAME) * 0.54;
    const held = Math.min(Math.max(x, half + 2), WIDTH - half - 2);
    return textMarkup(lines, held, last - (lines.length - 1) * lineHeight(NAME), bold, NAME);
  });
  if (names[2]) bottom += 8 + names[2].length * lineHeight(NAME);

  const listed: string[] = [];
  const words: string[] = [];
  for (const group of groupsIn(spec)) {
    if (!group.sets.length) continue;
    const part: Part = {
      inside: centres.filter((_, i) => group.sets.includes(i)),
      outside: centres.filter((_, i) => !group.sets.includes(i)),
      radius,
    };
    const placed = placeWords(group.texts, part);
    if (placed) {
      words.push(placed);
      continue;
    }
    const numbers = group.texts.map((text) => String(listed.push(text)));
    words.push(placeNumbers(numbers, part));
  }

  const outside = spec.items.filter((item) => !item.in.length).map((item) => item.text);
  const around = flow(outside, bottom + 14);
  const frame = outside.length
    ? `<rect x="1" y="1" width="${WIDTH - 2}" height="${round(around.bottom + 4)}" rx="10" stroke="currentColor" stroke-opacity=".3"/>`
    : '';
  if (outside.length) bottom = around.bottom + 8;
  const key = flow(
    listed.map((text, i) => `${i + 1}  ${text}`),
    bottom + 12,
  );
  return figureMarkup(options, 'venn', {
    width: WIDTH,
    height: (listed.length ? key.bottom : bottom) + 4,
    caption: spec.caption,
    says: groupsIn(spec)
      .map(({ sets, texts }) => `${sets.map((i) => spec.sets[i]).join(' ∩ ') || '∅'}: ${texts.join(', ')}`)
      .join('; '),
    body: [frame, ...circles, ...heads, ...words, around.markup, key.markup].join(''),
  });
}

/** The items by the part of the circles that they belong to. */
function groupsIn(spec: VennSpec): { sets: number[]; texts: string[] }[] {
  const groups = new Map<string, { sets: number[]; texts: string[] }>();
  for (const item of spec.items) {
    const group = groups.get(item.in.join()) ?? { sets: item.in, texts: [] };
    group.texts.push(item.text);
    groups.set(item.in.join(), group);
  }
  return [...groups.values()];
}

function placeWords(texts: string[], part: Part): string | undefined {
  for (const size of [14, 13, 12]) {
    for (const width of [Number.POSITIVE_INFINITY, 130, 100, 80]) {
      const items = texts.map((text) => wrapped(text, size, width));
      const gap = items.some((lines) => lines.length > 1) ? 6 : 1;
      const found = placeLines(items, size, gap, part);
      if (found) return found;
    }
  }
  return undefined;
}

function placeNumbers(numbers: string[], part: Part): string {
  for (const size of [14, 13, 12, 11, 10, 9]) {
    for (let perRow = 1; perRow <= numbers.length; perRow++) {
      const rows = numbers.flatMap((_, i) => (i % perRow ? [] : [[numbers.slice(i, i + perRow).join('  ')]]));
      const found = placeLines(rows, size, 2, part, 'font-weight="600" xml:space="preserve"');
      if (found) return found;
    }
  }
  return '';
}

/** The items below each other, as near to the middle of the part as they all fit. */
function placeLines(
  items: string[][],
  size: number,
  gap: number,
  part: Part,
  attributes = '',
): string | undefined {
  const row = lineHeight(size);
  const lines = items.flatMap((item, i) =>
    item.map((text, n) => ({ text, width: textWidth(text, size), gapAbove: i && !n ? gap : 0 })),
  );
  const height = lines.reduce((sum, line) => sum + row + line.gapAbove, 0);
  const middle = middleOf(part);
  for (const { x, y } of SHIFTS) {
    const centre = { x: middle.x + x, y: middle.y + y };
    let top = centre.y - height / 2;
    const isInside = lines.every(({ width, gapAbove }) => {
      top += gapAbove + row;
      return isIn(part, centre.x - width / 2, top - row, width, row);
    });
    if (!isInside) continue;
    top = centre.y - height / 2;
    return lines
      .map(({ text, gapAbove }) => {
        top += gapAbove + row;
        return textMarkup(
          [text],
          centre.x,
          top - row / 2,
          `text-anchor="middle"${attributes && ` ${attributes}`}`,
          size,
        );
      })
      .join('');
  }
  return undefined;
}

/** From the middle outwards. */
const SHIFTS: Spot[] = Array.from({ length: 41 * 41 }, (_, i) => ({
  x: ((i % 41) - 20) * 6,
  y: (Math.floor(i / 41) - 20) * 6,
})).sort((a, b) => Math.hypot(a.x, a.y) - Math.hypot(b.x, b.y));

function middleOf({ inside, outside }: Part): Spot {
  const mean = (spots: Spot[]) => ({
    x: spots.reduce((sum, spot) => sum + spot.x, 0) / spots.length,
    y: spots.reduce((sum, spot) => sum + spot.y, 0) / spots.length,
  });
  const own = mean(inside);
  if (!outside.length) return own;
  const other = mean(outside);
  // Away from the circles that it doesn't belong to.
  const away = Math.hypot(own.x - other.x, own.y - other.y) || 1;
  const by = inside.length === 1 ? 62 : 48;
  return { x: own.x + ((own.x - other.x) / away) * by, y: own.y + ((own.y - other.y) / away) * by };
}

const CLEAR = 5;

function isIn({ inside, outside, radius }: Part, x: number, y: number, width: number, height: number): boolean {
  return (
    inside.every((centre) => {
      const far = {
        x: Math.max(centre.x - x, x + width - centre.x),
        y: Math.max(centre.y - y, y + height - centre.y),
      };
      return Math.hypot(far.x, far.y) <= radius - CLEAR;
    }) &&
    outside.every((centre) => {
      const near = {
        x: Math.max(x - centre.x, 0, centre.x - x - width),
        y: Math.max(y - centre.y, 0, centre.y - y - height),
      };
      return Math.hypot(near.x, near.y) >= radius + CLEAR;
    })
  );
}

/** Texts side by side, in as many rows as they need. */
function flow(texts: string[], top: number, size = 13): { markup: string; bottom: number } {
  const row = lineHeight(size) + 3;
  let [x, y] = [16, top + row / 2];
  const markup = texts.map((text) => {
    const width = textWidth(text, size);
    if (x > 16 && x + width > WIDTH - 16) [x, y] = [16, y + row];
    const written = textMarkup([text], x, y, 'xml:space="preserve"', size);
    x += width + 20;
    return written;
  });
  return { markup: markup.join(''), bottom: texts.length ? y + row / 2 : top };
}

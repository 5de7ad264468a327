// Where the boxes of a diagram stand: wide enough for their words, apart from each other, with room for the lines between.
import type { CanvasRect } from '#shared/draw/canvas-geometry.ts';
import { DEFAULT_TEXT_INSET, shapeById } from '#shared/draw/shapes.ts';
import { textWidth, wrapped } from '../figures/text-size.ts';
import { LAYOUTS, linkId, type MostBoxes, type Sides } from './diagram-layouts.ts';
import type { DiagramBox, DiagramLink, DiagramSpec } from './diagram-spec.ts';

export const SHAPE_OF: Readonly<Record<DiagramBox['role'], string>> = {
  step: 'round-rectangle',
  start: 'pill',
  end: 'pill',
  decision: 'diamond',
  data: 'cylinder',
};

/** The canvas in pixels of a usual page; it is shown as wide as there is room. */
export interface DiagramPlacement {
  width: number;
  height: number;
  textSize: number;
  /** For each box, by its key, in percent. */
  places: Map<string, CanvasRect>;
  /** The sides that a link joins, where the layout has an opinion. */
  sidesOf: (link: DiagramLink) => Sides | undefined;
}

/** `ratio` is the width of the room by its height, where it has one: the words become as large as they can be there. */
export function placeDiagram(spec: DiagramSpec, ratio?: number): DiagramPlacement {
  const cell = cellFor(spec.boxes);
  if (!ratio) {
    const across = Math.floor((WIDEST - 2 * EDGE + GAP_X) / (cell.width + GAP_X));
    return placed(spec, cell, { across: Math.max(2, Math.min(5, across)), down: 7 });
  }
  const ways = [2, 3, 4, 5, 6, 7, 14].map((most) => placed(spec, cell, { across: most, down: most }, ratio));
  return ways.reduce((best, way) => (way.width < best.width ? way : best));
}

function placed(spec: DiagramSpec, cell: Cell, most: MostBoxes, ratio?: number): DiagramPlacement {
  const { spots, sides } = LAYOUTS[spec.layout](spec, most);
  const columns = axis(
    spots.map(({ x }) => x),
    cell.width,
    GAP_X,
  );
  const rows = axis(
    spots.map(({ y }) => y),
    cell.height,
    GAP_Y,
  );
  const width = Math.max(columns.size, LEAST_WIDTH, ratio ? rows.size * ratio : 0);
  const height = ratio ? width / ratio : Math.max(rows.size, LEAST_HEIGHT);
  const places = new Map<string, CanvasRect>();
  for (const { box, x, y } of spots) {
    const size = isWhole(box) ? cell.whole : sizeOf(box, cell.text);
    places.set(box.key, {
      left: (((width - columns.size) / 2 + columns.middle(x) - size.width / 2) / width) * 100,
      top: (((height - rows.size) / 2 + rows.middle(y) - size.height / 2) / height) * 100,
      width: (size.width / width) * 100,
      height: (size.height / height) * 100,
    });
  }
  return { width, height, textSize: TEXT, places, sidesOf: (link) => sides.get(linkId(link)) };
}

const TEXT = 14;
const LINE = 1.3 * TEXT;
const GAP_X = 44;
const GAP_Y = 38;
const EDGE = 18;
/** Few boxes don't grow to the width of the page, and many don't make words that nobody can read. */
const LEAST_WIDTH = 620;
const WIDEST = 840;
/** There is room to move a box. */
const LEAST_HEIGHT = 150;

interface Size {
  width: number;
  height: number;
}

/** The room that each box has on the grid, the size of a usual one, and the width of the words. */
interface Cell extends Size {
  whole: Size;
  text: number;
}

function cellFor(boxes: readonly DiagramBox[]): Cell {
  const widths = boxes.map(({ label }) => textWidth(label, TEXT));
  const words = boxes.flatMap(({ label }) => label.split(' ').map((word) => textWidth(word, TEXT)));
  const longest = Math.max(...widths);
  const text = Math.min(150, Math.max(64, ...words, Math.min(longest, 104), longest / 2.4));
  const largest = (sizes: Size[]): Size => ({
    width: Math.max(0, ...sizes.map(({ width }) => width)),
    height: Math.max(0, ...sizes.map(({ height }) => height)),
  });
  const sizeAll = (some: readonly DiagramBox[]) => largest(some.map((box) => sizeOf(box, text)));
  return { ...sizeAll(boxes), whole: sizeAll(boxes.filter(isWhole)), text };
}

/** These all have one size. */
function isWhole({ role }: DiagramBox): boolean {
  return role !== 'decision' && role !== 'data';
}

/** The box whose words may be so wide. A diamond has room for words in its middle only. */
function sizeOf({ label, role }: DiagramBox, wide: number): Size {
  const [top, right, bottom, left] = shapeById(SHAPE_OF[role])!.textInset ?? DEFAULT_TEXT_INSET;
  const word = Math.max(...label.split(' ').map((one) => textWidth(one, TEXT)));
  const text = role === 'decision' ? Math.min(wide, Math.max(word, wide * 0.7)) : wide;
  const lines = wrapped(label, TEXT, text).length;
  return {
    width: (text + 6) / (1 - (left + right) / 100),
    height: Math.max(role === 'decision' ? 84 : 46, (lines * LINE + 6) / (1 - (top + bottom) / 100)),
  };
}

/** Turns places on the grid into pixels, from the edge of the canvas. */
function axis(
  places: number[],
  cell: number,
  gap: number,
): { size: number; middle: (place: number) => number } {
  const [first, last] = [Math.min(...places), Math.max(...places)];
  return {
    size: (last - first) * (cell + gap) + cell + 2 * EDGE,
    middle: (place) => EDGE + cell / 2 + (place - first) * (cell + gap),
  };
}

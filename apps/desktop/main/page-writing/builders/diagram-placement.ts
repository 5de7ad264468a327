// Where the boxes of a diagram stand: wide enough for their words, apart from each other, with room for the lines between.
import type { CanvasRect } from '#shared/draw/canvas-geometry.ts';
import { DEFAULT_TEXT_INSET, shapeById } from '#shared/draw/shapes.ts';
import { textWidth, wrapped } from '../figures/text-size.ts';
import { chainOrder, type DiagramBox, type DiagramSpec, levelsOf } from './diagram-spec.ts';

export const SHAPE_OF: Readonly<Record<DiagramBox['role'], string>> = {
  step: 'round-rectangle',
  start: 'pill',
  end: 'pill',
  decision: 'diamond',
  data: 'parallelogram',
};

export interface DiagramPlacement {
  width: number;
  height: number;
  /** Of the labels, counted like the width. */
  textSize: number;
  /** For each box, by its key, in percent. */
  places: Map<string, CanvasRect>;
}

/** `ratio` is the width of the room by its height, where it has one. */
export function placeDiagram(spec: DiagramSpec, ratio?: number): DiagramPlacement {
  const cell = cellFor(spec.boxes);
  const spots = new Map(LAYOUTS[spec.layout](spec, ratio ?? 1.6).map((spot) => [spot.box.key, spot]));
  const [columns, rows] = [tracks(spots, 'x', cell.width + GAP_X), tracks(spots, 'y', cell.height + GAP_Y)];
  const [across, down] = [columns.size - GAP_X + 2 * EDGE, rows.size - GAP_Y + 2 * EDGE];
  const width = Math.max(across, LEAST_WIDTH, ratio ? down * ratio : 0);
  const height = Math.max(down, ratio ? width / ratio : 0);
  const places = new Map<string, CanvasRect>();
  for (const { box, x, y } of spots.values()) {
    const size = sizeOf(box, cell.text);
    const isWhole = box.role !== 'decision';
    const [w, h] = [isWhole ? cell.box : size.width, isWhole ? cell.boxHeight : size.height];
    const centre = {
      x: (width - across) / 2 + EDGE + (x - columns.first + 0.5) * columns.step - GAP_X / 2,
      y: (height - down) / 2 + EDGE + (y - rows.first + 0.5) * rows.step - GAP_Y / 2,
    };
    places.set(box.key, {
      left: ((centre.x - w / 2) / width) * 100,
      top: ((centre.y - h / 2) / height) * 100,
      width: (w / width) * 100,
      height: (h / height) * 100,
    });
  }
  return { width, height, textSize: TEXT, places };
}

const TEXT = 14;
const LINE = 1.3 * TEXT;
const GAP_X = 44;
const GAP_Y = 38;
const EDGE = 18;
/** Few boxes don't grow to the width of the page. */
const LEAST_WIDTH = 620;
/** So many stand beside each other before they go on below. */
const MOST_ACROSS = 5;
const MOST_DOWN = 7;

/** A place on the grid; halves are between two columns or rows. */
interface Spot {
  box: DiagramBox;
  x: number;
  y: number;
}

type Layout = (spec: DiagramSpec, ratio: number) => Spot[];

const LAYOUTS: Readonly<Record<DiagramSpec['layout'], Layout>> = {
  row(spec) {
    const chain = chainOrder(spec) ?? (spec.links.length === 0 ? spec.boxes : undefined);
    return chain ? snake(chain, MOST_ACROSS, spec.links.length > 0) : layered(spec, true);
  },
  column(spec, ratio) {
    const chain = chainOrder(spec) ?? (spec.links.length === 0 ? spec.boxes : undefined);
    const most = ratio > 1.7 ? 4 : MOST_DOWN;
    return chain ? snake(chain, most, spec.links.length > 0).map(turned) : layered(spec, false);
  },
  tree,
  cycle: ring,
  hub,
};

const turned = ({ box, x, y }: Spot): Spot => ({ box, x: y, y: x });

/** Lines of boxes, every second one running back, so that each box lies beside the next. */
function snake(boxes: DiagramBox[], most: number, runsBack: boolean): Spot[] {
  const lines = Math.ceil(boxes.length / most);
  const across = Math.ceil(boxes.length / lines);
  return boxes.map((box, i) => {
    const [y, at] = [Math.floor(i / across), i % across];
    return { box, x: runsBack && y % 2 === 1 ? across - 1 - at : at, y };
  });
}

/** One line of boxes for each level, those that belong together near each other. */
function layered(spec: DiagramSpec, isAcross: boolean): Spot[] {
  const levels = levelsOf(spec);
  const widest = Math.max(...levels.map((level) => level.length));
  const isTurned = isAcross
    ? levels.length > MOST_ACROSS && widest < levels.length
    : widest > MOST_ACROSS && levels.length < widest;
  const at = new Map<string, number>();
  const spots = levels.flatMap((level, depth) => {
    const wanted = level.map((box, i) => {
      const before = spec.links.flatMap(({ from, to }) => (to === box.key ? (at.get(from) ?? []) : []));
      return {
        box,
        i,
        pull:
          before.length > 0 ? before.reduce((sum, one) => sum + one, 0) / before.length : i - level.length / 2,
      };
    });
    wanted.sort((a, b) => a.pull - b.pull || a.i - b.i);
    return wanted.map(({ box }, i) => {
      const across = i - (level.length - 1) / 2;
      at.set(box.key, across);
      return { box, x: across, y: depth };
    });
  });
  return isAcross !== isTurned ? spots.map(turned) : spots;
}

/** Each box stands over the middle of those that it leads to. */
function tree(spec: DiagramSpec): Spot[] {
  const order = new Map(spec.boxes.map(({ key }, i) => [key, i]));
  const depth = new Map(levelsOf(spec).flatMap((level, y) => level.map(({ key }) => [key, y] as const)));
  const parents = new Map<string, string>();
  for (const { from, to } of spec.links)
    if (order.get(from)! < order.get(to)! && !parents.has(to)) parents.set(to, from);
  let leaves = 0;
  const spots: Spot[] = [];
  const place = (box: DiagramBox): number => {
    const below = spec.boxes.filter(({ key }) => parents.get(key) === box.key).map(place);
    const x = below.length > 0 ? (below[0]! + below.at(-1)!) / 2 : leaves++;
    spots.push({ box, x, y: depth.get(box.key)! });
    return x;
  };
  for (const box of spec.boxes) if (!parents.has(box.key)) place(box);
  return leaves > MOST_ACROSS ? spots.map(turned) : spots;
}

/** Around the edge, clockwise from the top left. */
function ring(spec: DiagramSpec): Spot[] {
  const next = new Map(spec.links.map(({ from, to }) => [from, to]));
  const walked: string[] = [];
  for (let key: string | undefined = spec.boxes[0]!.key; key && !walked.includes(key); key = next.get(key))
    walked.push(key);
  const boxes =
    walked.length === spec.boxes.length
      ? walked.map((key) => spec.boxes.find((box) => box.key === key)!)
      : spec.boxes;
  return around(boxes);
}

/** The box with the most links in the middle, the others around it. */
function hub(spec: DiagramSpec): Spot[] {
  const count = ({ key }: DiagramBox) => spec.links.filter(({ from, to }) => from === key || to === key).length;
  const middle = spec.boxes.reduce((most, box) => (count(box) > count(most) ? box : most));
  const others = spec.boxes.filter((box) => box !== middle);
  const left = others.slice(Math.ceil(others.length / 2));
  const right = others.slice(0, Math.ceil(others.length / 2));
  const column = (boxes: DiagramBox[], x: number): Spot[] =>
    boxes.map((box, i) => ({ box, x, y: i - (boxes.length - 1) / 2 }));
  return [{ box: middle, x: 0, y: 0 }, ...column(right, 1), ...column(left, -1)];
}

function around(boxes: DiagramBox[]): Spot[] {
  const beside = boxes.length <= 6 ? 0 : boxes.length <= 12 ? 1 : 2;
  const top = Math.ceil((boxes.length - 2 * beside) / 2);
  const bottom = boxes.length - 2 * beside - top;
  const [width, height] = [Math.max(top, bottom, 2) - 1, beside + 1];
  const along = (i: number, count: number) => (count === 1 ? width / 2 : (i * width) / (count - 1));
  return boxes.map((box, i) => {
    if (i < top) return { box, x: along(i, top), y: 0 };
    if (i < top + beside) return { box, x: width, y: i - top + 1 };
    const back = i - top - beside;
    if (back < bottom) return { box, x: width - along(back, bottom), y: height };
    return { box, x: 0, y: height - 1 - (back - bottom) };
  });
}

/** The places on one axis: where they begin, how far apart they are, and how much room they take. */
function tracks(
  spots: ReadonlyMap<string, Spot>,
  axis: 'x' | 'y',
  step: number,
): { first: number; step: number; size: number } {
  const all = [...spots.values()].map((spot) => spot[axis]);
  const [first, last] = [Math.min(...all), Math.max(...all)];
  return { first, step, size: (last - first + 1) * step };
}

/** One size for all boxes, by the longest label. */
function cellFor(boxes: DiagramBox[]): {
  text: number;
  box: number;
  boxHeight: number;
  width: number;
  height: number;
} {
  const longest = Math.max(...boxes.map(({ label }) => textWidth(label, TEXT)));
  const word = Math.max(...boxes.flatMap(({ label }) => label.split(' ').map((one) => textWidth(one, TEXT))));
  const text = Math.min(150, Math.max(70, word, longest / 2.4));
  const sizes = boxes.map((box) => ({ box, ...sizeOf(box, text) }));
  const whole = sizes.filter(({ box }) => box.role !== 'decision');
  const most = (list: typeof sizes, side: 'width' | 'height') => Math.max(0, ...list.map((size) => size[side]));
  return {
    text,
    box: most(whole, 'width'),
    boxHeight: most(whole, 'height'),
    width: most(sizes, 'width'),
    height: most(sizes, 'height'),
  };
}

/** The box whose words have so much room in a line. */
function sizeOf({ label, role }: DiagramBox, text: number): { width: number; height: number } {
  const [top, right, bottom, left] = shapeById(SHAPE_OF[role])!.textInset ?? DEFAULT_TEXT_INSET;
  const lines = wrapped(label, TEXT, text).length;
  return {
    width: (text + 4) / (1 - (left + right) / 100),
    height: Math.max(role === 'decision' ? 84 : 46, (lines * LINE + 6) / (1 - (top + bottom) / 100)),
  };
}

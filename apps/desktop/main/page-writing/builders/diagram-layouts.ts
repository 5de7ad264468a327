// The layouts of diagrams, as places on a grid: lines that run on below each other, levels, trees, cycles, and a middle with
// what belongs to it around.
import type { Site } from '#shared/page/format/drawing-values.ts';
import { chainOrder, type DiagramBox, type DiagramLink, type DiagramSpec, levelsOf } from './diagram-spec.ts';

/** A place on the grid; fractions are between two columns or rows. */
export interface GridSpot {
  box: DiagramBox;
  x: number;
  y: number;
}

export interface Sides {
  from: Site;
  to: Site;
}

export interface DiagramGrid {
  spots: GridSpot[];
  /** The sides that a link joins, by `linkId`, where the layout has an opinion. */
  sides: Map<string, Sides>;
}

export const linkId = ({ from, to }: DiagramLink) => `${from} ${to}`;

/** So many boxes stand beside and below each other before a line of them is broken. */
export interface MostBoxes {
  across: number;
  down: number;
}

export const LAYOUTS: Readonly<
  Record<DiagramSpec['layout'], (spec: DiagramSpec, most: MostBoxes) => DiagramGrid>
> = {
  row: (spec, most) => lined(spec, most.across) ?? layered(spec, most, true),
  column: (spec, most) => turned(lined(spec, most.down)) ?? layered(spec, most, false),
  tree,
  cycle,
  hub,
};

/** Lines of boxes, every second one running back, so that each box lies beside the next; none for a net of links. */
function lined(spec: DiagramSpec, most: number): DiagramGrid | undefined {
  const isLinked = spec.links.length > 0;
  const boxes = isLinked ? chainOrder(spec) : spec.boxes;
  if (!boxes) return undefined;
  const across = Math.ceil(boxes.length / Math.ceil(boxes.length / most));
  const spots = boxes.map((box, i) => {
    const [y, at] = [Math.floor(i / across), i % across];
    return { box, x: isLinked && y % 2 === 1 ? across - 1 - at : at, y };
  });
  return { spots, sides: new Map() };
}

/** A line of boxes for each level, those that belong together near each other. */
function layered(spec: DiagramSpec, most: MostBoxes, isAcross: boolean): DiagramGrid {
  const levels = levelsOf(spec);
  const widest = Math.max(...levels.map((level) => level.length));
  const [along, aside] = isAcross ? [levels.length, widest] : [widest, levels.length];
  const isTurned = along > most.across && aside < along;
  const places = new Map<string, number>();
  const spots = levels.flatMap((level, y) => {
    const wanted = level.map((box, i) => {
      const before = spec.links.flatMap(({ from, to }) => (to === box.key ? (places.get(from) ?? []) : []));
      return { box, near: before.length > 0 ? mean(before) : i - (level.length - 1) / 2 };
    });
    return wanted
      .sort((a, b) => a.near - b.near)
      .map(({ box }, i) => {
        const x = i - (level.length - 1) / 2;
        places.set(box.key, x);
        return { box, x, y };
      });
  });
  const grid: DiagramGrid = { spots, sides: new Map() };
  const spotOf = (key: string) => spots.find(({ box }) => box.key === key)!;
  const used = new Set<string>();
  for (const link of spec.links) {
    const [start, end] = [spotOf(link.from), spotOf(link.to)];
    if (end.y !== start.y + 1) continue;
    // The ways out of a decision part at once.
    const out = start.box.role !== 'decision' || end.x === start.x ? 's' : end.x < start.x ? 'w' : 'e';
    const isFree = !used.has(`${link.from} ${out}`);
    used.add(`${link.from} ${out}`);
    grid.sides.set(linkId(link), isFree ? { from: out, to: 'n' } : DOWN);
  }
  return isAcross === isTurned ? grid : turned(grid);
}

/** Each box stands over the middle of those that it leads to; a wide tree grows to the side. */
function tree(spec: DiagramSpec, most: MostBoxes): DiagramGrid {
  const order = new Map(spec.boxes.map(({ key }, i) => [key, i]));
  const parents = new Map<string, string>();
  for (const { from, to } of spec.links)
    if (order.get(from)! < order.get(to)! && !parents.has(to)) parents.set(to, from);
  let leaves = 0;
  const grid: DiagramGrid = { spots: [], sides: new Map() };
  const place = (box: DiagramBox, y: number): number => {
    const below = spec.boxes
      .filter(({ key }) => parents.get(key) === box.key)
      .map((child) => place(child, y + 1));
    const x = below.length > 0 ? (below[0]! + below.at(-1)!) / 2 : leaves++;
    grid.spots.push({ box, x, y });
    grid.sides.set(linkId({ from: parents.get(box.key) ?? '', to: box.key }), DOWN);
    return x;
  };
  for (const box of spec.boxes) if (!parents.has(box.key)) place(box, 0);
  return leaves > most.across ? turned(grid) : grid;
}

/** Around an empty middle, clockwise from the top left. */
function cycle({ boxes: given, links }: DiagramSpec, most: MostBoxes): DiagramGrid {
  const next = new Map(links.map(({ from, to }) => [from, to]));
  const walked = new Set<string>();
  for (let key: string | undefined = given[0]!.key; key && !walked.has(key); key = next.get(key))
    walked.add(key);
  const isRound = walked.size === given.length;
  const boxes = isRound ? [...walked].map((key) => given.find((box) => box.key === key)!) : given;

  const half = Math.ceil(boxes.length / 2);
  const beside = Math.max(boxes.length <= 6 ? 0 : 1, half - most.across);
  const top = half - beside;
  const bottom = boxes.length - 2 * beside - top;
  const width = Math.max(top, 2) - 1;
  const along = (i: number, count: number) => (count === 1 ? width / 2 : (i * width) / (count - 1));
  const spots = boxes.map((box, i) => {
    if (i < top) return { box, x: along(i, top), y: 0 };
    const [right, back] = [i - top, i - top - beside];
    if (right < beside) return { box, x: width, y: right + 1 };
    if (back < bottom) return { box, x: width - along(back, bottom), y: beside + 1 };
    return { box, x: 0, y: beside - (back - bottom) };
  });
  return { spots, sides: new Map() };
}

/** The box with the most links, and the others on both sides of it. */
function hub({ boxes, links }: DiagramSpec): DiagramGrid {
  const count = ({ key }: DiagramBox) => links.filter(({ from, to }) => from === key || to === key).length;
  const middle = boxes.reduce((most, box) => (count(box) > count(most) ? box : most));
  const others = boxes.filter((box) => box !== middle);
  const half = Math.ceil(others.length / 2);
  const column = (some: DiagramBox[], x: number) =>
    some.map((box, i): GridSpot => ({ box, x, y: i - (some.length - 1) / 2 }));
  const [right, left] = [column(others.slice(0, half), 1), column(others.slice(half), -1)];
  const sides = new Map<string, Sides>();
  for (const [some, out, back] of [[right, 'e', 'w'] as const, [left, 'w', 'e'] as const])
    for (const { box } of some) {
      const [there, here] = [
        { from: middle.key, to: box.key },
        { from: box.key, to: middle.key },
      ];
      sides.set(linkId(there), { from: out, to: back });
      // A second line between the same boxes finds a way of its own.
      if (!links.some((link) => linkId(link) === linkId(there)))
        sides.set(linkId(here), { from: back, to: out });
    }
  return { spots: [{ box: middle, x: 0, y: 0 }, ...right, ...left], sides };
}

const DOWN: Sides = { from: 's', to: 'n' };
const TURNED: Readonly<Record<Site, Site>> = { s: 'e', n: 'w', e: 's', w: 'n' };

/** What ran down runs across, and the other way round. */
function turned<Grid extends DiagramGrid | undefined>(grid: Grid): Grid {
  if (!grid) return grid;
  const spots = grid.spots.map(({ box, x, y }) => ({ box, x: y, y: x }));
  const sides = [...grid.sides].map(
    ([id, { from, to }]) => [id, { from: TURNED[from], to: TURNED[to] }] as const,
  );
  return { spots, sides: new Map(sides) } as Grid;
}

function mean(numbers: number[]): number {
  return numbers.reduce((sum, number) => sum + number, 0) / numbers.length;
}

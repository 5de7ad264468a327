// Puts rooms side by side so that little is left between them and the whole isn't much wider than high.
import type { Box } from './label-places.ts';

export interface Room {
  name: string;
  width: number;
  depth: number;
}

export interface Plan {
  /** In the order of the rooms, in their own measure. */
  places: Box[];
  width: number;
  height: number;
}

export function packRooms(rooms: Room[]): Plan {
  const all = rooms.map((_, i) => i);
  const by = (size: (room: Room) => number) => [...all].sort((a, b) => size(rooms[b]!) - size(rooms[a]!));
  const orders = [
    all,
    by(({ depth }) => depth),
    by(({ width, depth }) => width * depth),
    by(({ width }) => width),
  ];
  let best: { plan: Plan; cost: number } | undefined;
  for (const order of orders) {
    for (const limit of widthsOf(rooms)) {
      const plan = packed(rooms, order, limit);
      const filled = rooms.reduce((sum, { width, depth }) => sum + width * depth, 0);
      const waste = (plan.width * plan.height) / filled - 1;
      const shape = Math.abs(Math.log(plan.width / plan.height / 1.5));
      const cost = waste + 0.35 * shape + (order === all ? 0 : 0.03);
      if (!best || cost < best.cost - 1e-9) best = { plan, cost };
    }
  }
  return best!.plan;
}

/** How wide a plan can be: as two or more rooms side by side. */
function widthsOf(rooms: Room[]): number[] {
  const least = Math.max(...rooms.map(({ width }) => width));
  const widths = new Set([least]);
  for (let from = 0; from < rooms.length; from++) {
    let sum = 0;
    for (const { width } of rooms.slice(from)) {
      sum += width;
      if (sum >= least) widths.add(sum);
    }
  }
  for (const a of rooms) for (const b of rooms) if (a !== b) widths.add(Math.max(least, a.width + b.width));
  return [...widths];
}

/** Each room goes as far up as it can, and then as far to the left. */
function packed(rooms: Room[], order: number[], limit: number): Plan {
  const places: Box[] = [];
  const put: Box[] = [];
  for (const i of order) {
    const { width, depth } = rooms[i]!;
    const starts = [0, ...put.map((box) => box.x + box.width)].filter((x) => x + width <= limit + 1e-9);
    const spots = starts.map((x) => {
      const above = put.filter((box) => box.x < x + width - 1e-9 && x < box.x + box.width - 1e-9);
      return { x, y: Math.max(0, ...above.map((box) => box.y + box.height)) };
    });
    const { x, y } = spots.sort((a, b) => a.y - b.y || a.x - b.x)[0]!;
    places[i] = { x, y, width, height: depth };
    put.push(places[i]);
  }
  return {
    places,
    width: Math.max(...put.map((box) => box.x + box.width)),
    height: Math.max(...put.map((box) => box.y + box.height)),
  };
}

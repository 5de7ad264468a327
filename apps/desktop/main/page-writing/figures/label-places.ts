// Finds places for labels beside what they name, so that none lies on another or leaves the picture.

export interface Box {
  x: number;
  y: number;
  width: number;
  height: number;
}

export interface Spot {
  x: number;
  y: number;
}

export class LabelPlaces {
  private readonly bounds: Box;
  private readonly taken: Box[] = [];
  /** Lines are avoided where something else is near enough. */
  private readonly lines: Spot[] = [];

  constructor(bounds: Box) {
    this.bounds = bounds;
  }

  /** Nothing may lie here. */
  block(box: Box): void {
    this.taken.push(box);
  }

  blockDot({ x, y }: Spot, radius: number): void {
    this.block({ x: x - radius, y: y - radius, width: 2 * radius, height: 2 * radius });
  }

  avoidLine(line: Spot[]): void {
    for (const [i, to] of line.entries()) {
      const from = line[Math.max(0, i - 1)]!;
      const steps = Math.max(1, Math.ceil(Math.hypot(to.x - from.x, to.y - from.y) / 4));
      for (let n = 1; n <= steps; n++) {
        this.lines.push({
          x: from.x + ((to.x - from.x) * n) / steps,
          y: from.y + ((to.y - from.y) * n) / steps,
        });
      }
    }
  }

  /**
   * The box of a label near the anchor, which is then taken. `towards` is the direction that it would best lie in.
   * Nothing when the whole picture is full.
   */
  place(
    anchor: Spot,
    { width, height }: { width: number; height: number },
    gap: number,
    towards?: Spot,
  ): Box | undefined {
    const best = towards && Math.atan2(towards.y, towards.x);
    let found: { box: Box; cost: number } | undefined;
    for (let ring = 0; ring < 40; ring++) {
      const distance = gap + ring * 9;
      if (found && distance > found.cost) break;
      for (let turn = 0; turn < 24; turn++) {
        const angle = (turn * Math.PI) / 12;
        const [dx, dy] = [Math.cos(angle), Math.sin(angle)];
        const box = {
          x: anchor.x + dx * (distance + width / 2) - width / 2,
          y: anchor.y + dy * (distance + height / 2) - height / 2,
          width,
          height,
        };
        if (!this.isFree(box)) continue;
        const off = best === undefined ? 0 : 1 - Math.cos(angle - best);
        const cost = distance + off * 9 + this.crossed(box) * 14;
        if (!found || cost < found.cost) found = { box, cost };
      }
    }
    if (found) this.block(found.box);
    return found?.box;
  }

  private isFree(box: Box): boolean {
    const { bounds } = this;
    return (
      box.x >= bounds.x &&
      box.y >= bounds.y &&
      box.x + box.width <= bounds.x + bounds.width &&
      box.y + box.height <= bounds.y + bounds.height &&
      !this.taken.some((other) => overlap(box, other))
    );
  }

  private crossed({ x, y, width, height }: Box): number {
    const isNear = (spot: Spot) =>
      spot.x > x - CLEAR && spot.x < x + width + CLEAR && spot.y > y - CLEAR && spot.y < y + height + CLEAR;
    return this.lines.filter(isNear).length;
  }
}

/** Between a label and a line beside it. */
const CLEAR = 3;

export function overlap(a: Box, b: Box): boolean {
  return a.x < b.x + b.width && b.x < a.x + a.width && a.y < b.y + b.height && b.y < a.y + a.height;
}

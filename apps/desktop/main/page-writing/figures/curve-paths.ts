// The lines by which a curve is drawn in a window. It is broken where the function jumps, as at a pole.
import type { Curve } from './expression.ts';
import type { Spot } from './label-places.ts';

interface Ends {
  min: number;
  max: number;
}

export function curvePaths(at: Curve, x: Ends, y: Ends, steps: number): Spot[][] {
  const runs: Spot[][] = [];
  let run: Spot[] = [];
  const end = () => {
    if (run.length > 1) runs.push(thinned(run, (y.max - y.min) / 1500));
    run = [];
  };
  let last: Spot | undefined;
  for (let i = 0; i <= steps; i++) {
    const place = x.min + ((x.max - x.min) * i) / steps;
    const spot = { x: place, y: at(place) };
    const isJoined =
      last && Number.isFinite(spot.y) && Number.isFinite(last.y) && !jumps(at, last, spot, y.max - y.min);
    const piece = isJoined ? inside(last!, spot, y) : undefined;
    if (!piece) end();
    else {
      if (run.length && run.at(-1)!.y !== piece[0].y) end();
      if (!run.length) run.push(piece[0]);
      run.push(piece[1]);
    }
    last = Number.isFinite(spot.y) ? spot : undefined;
  }
  end();
  return runs;
}

/** A steep piece gets flat when one looks closer; a jump stays as high as it is. */
function jumps(at: Curve, from: Spot, to: Spot, span: number): boolean {
  if (Math.abs(to.y - from.y) < span / 30) return false;
  let [a, b] = [from, to];
  for (let i = 0; i < 30; i++) {
    const x = (a.x + b.x) / 2;
    const middle = { x, y: at(x) };
    if (!Number.isFinite(middle.y)) return true;
    if (Math.abs(middle.y - a.y) > Math.abs(b.y - middle.y)) b = middle;
    else a = middle;
  }
  return Math.abs(b.y - a.y) > Math.abs(to.y - from.y) / 1000;
}

/** The part of a piece that lies in the window. */
function inside(from: Spot, to: Spot, { min, max }: Ends): [Spot, Spot] | undefined {
  if ((from.y > max && to.y > max) || (from.y < min && to.y < min)) return undefined;
  const cut = (spot: Spot, other: Spot): Spot => {
    const y = Math.min(max, Math.max(min, spot.y));
    if (y === spot.y) return spot;
    return { x: spot.x + ((other.x - spot.x) * (y - spot.y)) / (other.y - spot.y), y };
  };
  return [cut(from, to), cut(to, from)];
}

/** Without the points that lie on the way between their neighbours. */
function thinned(run: Spot[], tolerance: number): Spot[] {
  const kept = [run[0]!];
  let from = 0;
  for (let i = 2; i < run.length; i++) {
    const [a, b] = [run[from]!, run[i]!];
    const isStraight = run.slice(from + 1, i).every((spot) => {
      const on = b.x === a.x ? a.y : a.y + ((b.y - a.y) * (spot.x - a.x)) / (b.x - a.x);
      return Math.abs(on - spot.y) < tolerance;
    });
    if (isStraight && i - from < 40) continue;
    from = i - 1;
    kept.push(run[from]!);
  }
  kept.push(run.at(-1)!);
  return kept;
}

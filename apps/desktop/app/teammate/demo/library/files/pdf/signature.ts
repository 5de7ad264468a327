// A name as a hand writes it in a hurry: each letter is a few turns of one line.

type Turn = readonly [right: number, up: number];

const CAPITAL: readonly Turn[] = [
  [0.1, 1.5],
  [-0.15, 0.1],
  [0.5, 0.9],
  [0.75, 0.05],
]; // prettier-ignore
const TALL: readonly Turn[] = [
  [0.42, 1.35],
  [0.22, 0.4],
  [0.5, 0],
]; // prettier-ignore
const LONG: readonly Turn[] = [
  [0.3, 0.4],
  [0.18, -0.75],
  [0.5, 0.12],
]; // prettier-ignore
const SMALL: readonly Turn[] = [
  [0.22, 0.42],
  [0.42, 0],
]; // prettier-ignore

/** Begins at (x, y); about 90 points wide for "Ada Lindqvist". */
export function signature(name: string, x: number, y: number, size = 15): string {
  const points: Turn[] = [];
  let at = 0;
  let place = 0;
  for (const letter of name) {
    place++;
    if (!/\p{L}/u.test(letter)) {
      at += 0.25;
      continue;
    }
    // No hand writes a letter twice the same.
    const sway = Math.sin(place * 7.3 + letter.charCodeAt(0)) * 0.12;
    const turns = turnsOf(letter);
    const flat = Math.max(0.55, 1 - points.length * 0.012);
    for (const [right, up] of turns) points.push([at + right + sway / 2, (up + sway) * flat]);
    at += turns.at(-1)![0];
  }
  points.push([at + 1.1, 0.35]);
  const drawn = points.map(([right, up]): Turn => [x + (right + up * 0.22) * size, y + up * size]);
  return `0.09 0.14 0.42 RG 1 w 1 J 1 j ${curve(drawn)} S`;
}

function turnsOf(letter: string): readonly Turn[] {
  if (letter !== letter.toLowerCase()) return CAPITAL;
  if (/[bdfhklt]/.test(letter)) return TALL;
  return /[gjpqy]/.test(letter) ? LONG : SMALL;
}

/** Smooth through all points. */
function curve(points: readonly Turn[]): string {
  const at = (index: number): Turn => points[Math.min(Math.max(index, 0), points.length - 1)]!;
  const pieces = points.slice(1).map((end, index) => {
    const [before, start, after] = [at(index - 1), at(index), at(index + 2)];
    const first = start.map((value, axis) => value + (end[axis]! - before[axis]!) / 5);
    const second = end.map((value, axis) => value - (after[axis]! - start[axis]!) / 5);
    return `${[...first, ...second, ...end].map((value) => value.toFixed(1)).join(' ')} c`;
  });
  return `${at(0)
    .map((value) => value.toFixed(1))
    .join(' ')} m ${pieces.join(' ')}`;
}

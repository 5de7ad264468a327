// A name as a hand writes it in a hurry: each letter is a few turns of one line.

type Turn = readonly [right: number, up: number];

/** How letters are turned, by what they look like. */
const TURNS: readonly [letters: RegExp, turns: readonly Turn[]][] = [
  [
    /[AMNUVWXYZ]/,
    [
      [0, 0],
      [0.5, 1.6],
      [0.78, 0],
      [0.2, 0.6],
      [1.05, 0.5],
    ],
  ],
  [
    /[BDEFPR]/,
    [
      [0.2, 0],
      [0.3, 1.5],
      [1, 1.25],
      [0.35, 0.75],
      [1, 0.3],
      [0.25, 0],
      [1.1, 0.25],
    ],
  ],
  [
    /[CGLOQS]/,
    [
      [0.85, 1.35],
      [0.2, 1.1],
      [0.1, 0.15],
      [0.75, 0],
      [1.05, 0.45],
    ],
  ],
  [
    /[HIJKT]/,
    [
      [0, 1.35],
      [0.95, 1.5],
      [0.5, 1.2],
      [0.25, -0.35],
      [0.05, 0.1],
      [0.95, 0.35],
    ],
  ],
  [
    /[bhkl]/,
    [
      [0.4, 1.4],
      [0.18, 0.9],
      [0.2, 0],
      [0.42, 0.4],
      [0.52, 0],
    ],
  ],
  [
    /[dft]/,
    [
      [0.1, 0.3],
      [0.42, 1.3],
      [0.4, 0],
      [0.6, 0.2],
    ],
  ],
  [
    /[gjpqy]/,
    [
      [0.1, 0.35],
      [0.4, 0.4],
      [0.25, -0.8],
      [0.05, -0.5],
      [0.6, 0.2],
    ],
  ],
  [
    /[aceo]/,
    [
      [0.35, 0.48],
      [0.06, 0.3],
      [0.22, 0],
      [0.5, 0.12],
    ],
  ],
  [
    /./,
    [
      [0.16, 0.4],
      [0.24, 0.02],
      [0.42, 0.36],
      [0.5, 0],
    ],
  ],
];

/** Begins at (x, y); about 90 points wide for "Ada Lindqvist". */
export function signature(name: string, x: number, y: number, size = 16): string {
  // Not in points yet but in shares of `size`, from the start of the baseline.
  const points: Turn[] = [];
  let at = 0;
  let place = 0;
  for (const letter of name) {
    place++;
    // A space or hyphen moves on a little but adds no point, so the pen never lifts and one line
    // runs through the whole name.
    if (!/\p{L}/u.test(letter)) {
      at += 0.25;
      continue;
    }
    // No hand writes a letter twice the same.
    const sway = Math.sin(place * 7.3 + letter.charCodeAt(0)) * 0.12;
    const turns = turnsOf(letter);
    // Letters get flatter towards the end: the first has 0.96 of its height, the tenth 0.6, and
    // from the thirteenth on it stays at 0.5. The sway hangs on place and letter alone, so a name
    // looks the same each time it is drawn.
    const flat = Math.max(0.5, 1 - place * 0.04);
    for (const [right, up] of turns) points.push([at + right + sway / 2, (up + sway) * flat]);
    // The last turn of a letter is also how far it reaches, and the next one starts there.
    at += turns.at(-1)![0];
  }
  // A last stroke runs out to the right.
  points.push([at + 1.1, 0.35]);
  // Leans to the right: a point 1.5 up moves over by 0.33, before both are scaled.
  const drawn = points.map(([right, up]): Turn => [x + (right + up * 0.22) * size, y + up * size]);
  return `0.09 0.14 0.42 RG 1 w 1 J 1 j ${curve(drawn)} S`;
}

/**
 * The first match counts. The last entry takes any letter, an "ö" as well, so one is always found
 * and has to stay last.
 */
function turnsOf(letter: string): readonly Turn[] {
  return TURNS.find(([letters]) => letters.test(letter))![1];
}

/** Smooth through all points. */
function curve(points: readonly Turn[]): string {
  // Beyond either end, the end point stands in for its missing neighbour.
  const at = (index: number): Turn => points[Math.min(Math.max(index, 0), points.length - 1)]!;
  // The handles at a point follow the line between its two neighbours, a fifth of it to each side,
  // so the pieces meet without a corner. With (0, 0), (5, 0) and (10, 10), those at the middle are
  // (3, -2) and (7, 2).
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

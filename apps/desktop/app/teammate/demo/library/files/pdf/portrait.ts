// The photo of a passport as a copier leaves it: a head and shoulders, and no face.

export const PORTRAIT = [112, 144] as const;

/** Its lower left corner stands at (x, y). */
export function portrait(x: number, y: number): string {
  const [width, height] = PORTRAIT;
  return [
    `q 1 0 0 1 ${x} ${y} cm 0 0 ${width} ${height} re W n`,
    `0.83 0.84 0.86 rg 0 0 ${width} ${height} re f`,
    '0.3 0.27 0.27 rg 26 60 m 20 130 92 130 86 60 c 84 44 78 40 74 40 c 38 40 l 32 42 28 46 26 60 c f',
    '0.33 0.4 0.42 rg 2 0 m 4 36 28 42 42 46 c 70 46 l 84 42 108 36 110 0 c f',
    '0.69 0.64 0.61 rg 46 62 m 46 36 l 52 30 60 30 66 36 c 66 62 l f',
    '0.74 0.69 0.66 rg 36 84 m 36 64 46 50 56 50 c 66 50 76 64 76 84 c 76 100 68 110 56 110 c 44 110 36 100 36 84 c f',
    '0.3 0.27 0.27 rg 34 86 m 36 106 50 100 64 104 c 72 102 76 96 78 86 c 80 112 66 118 56 118 c 44 118 34 110 34 86 c f Q',
  ].join('\n');
}

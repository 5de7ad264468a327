// Pictures of a screen: a program's source, a plan, a web page.
import { path, rect, windowed } from './frames.ts';
import { rnd } from './seeded.ts';

const TOKENS = ['#c792ea', '#82aaff', '#c3e88d', '#f78c6c', '#89ddff', '#a6accd'];
const LAYERS = ['#e5484d', '#3e9bff', '#f5d90a', '#46a758', '#ff8b3e', '#d6409f', '#8e4ec6'];

/**
 * The bars are drawn from one run of random numbers, so another call to random, or another order
 * of calls, changes what comes after it.
 */
export function code(seed: number): string {
  const random = rnd(seed);
  const numbers: string[] = [];
  const tokens: string[] = [];
  for (let line = 0; line < 13; line++) {
    const y = 32 + 15 * line;
    numbers.push(rect(14, y, 12, 5, '#4b5263', 'rx="2"'));
    let x = line % 4 === 0 ? 46 : 46 + 14 + 14 * Math.floor(random() * 3);
    // The bound is drawn anew before each token. It is at least 1, so no line stays empty, and at
    // most 4, so a fifth token can't come.
    for (let count = 0; count < 1 + Math.floor(random() * 4); count++) {
      const width = 14 + random() * 56;
      const colour = TOKENS[Math.floor(random() * TOKENS.length)]!;
      tokens.push(rect(short(x), y, short(width), 6, colour, 'rx="3"'));
      x += width + 6;
    }
  }
  return windowed(rect(0, 20, 36, 220, '#21242b') + numbers.join('') + tokens.join(''));
}

export function layout(seed: number): string {
  const random = rnd(seed);
  const swatches = LAYERS.map((colour, at) => rect(6, 30 + 16 * at, 22, 10, colour, 'opacity="0.7"'));
  const shapes = Array.from({ length: 26 }, () => {
    const colour = LAYERS[Math.floor(random() * LAYERS.length)]!;
    const [x, y] = [40 + random() * 240, 34 + random() * 180];
    // Width and height lean opposite ways: above 0.6 a shape may be up to 98 wide or only 22 high,
    // otherwise up to 32 wide or 78 high. That gives long strips and tall blocks.
    const width = 8 + random() * (random() > 0.6 ? 90 : 24);
    const height = 8 + random() * (random() > 0.6 ? 14 : 70);
    const edge = `fill-opacity="0.55" stroke="${colour}" stroke-width="1"`;
    return rect(short(x), short(y), short(width), short(height), colour, edge);
  });
  // The black ground has to come before the shapes, as later elements cover earlier ones.
  return windowed(
    rect(0, 20, 34, 220, '#25272d') + swatches.join('') + path('M34 20H320V240H34Z', '#000') + shapes.join(''),
  );
}

export function web(seed: number): string {
  const random = rnd(seed);
  const hue = Math.floor(random() * 360);
  const lines = Array.from({ length: 6 }, (_, at) =>
    rect(24, 150 + 13 * at, 120 + random() * 150, 5, '#c9ccd3', 'rx="2.5"'),
  );
  return windowed(
    rect(60, 4, 200, 12, '#ffffff', 'rx="6"') +
      rect(0, 20, 320, 30, `hsl(${hue},55%,40%)`) +
      rect(18, 31, 60, 8, '#ffffff', 'rx="4" opacity="0.9"') +
      rect(24, 64, 180, 14, '#202124', 'rx="4"') +
      rect(24, 86, 272, 52, `hsl(${(hue + 30) % 360},60%,88%)`, 'rx="8"') +
      lines.join(''),
    false,
  );
}

/**
 * One decimal is enough for a drawing and keeps its markup short: 46.6667 becomes 46.7, and 60.04
 * becomes 60.
 */
const short = (value: number): number => Number(value.toFixed(1));

// What a sample file looks like, drawn out of its name.
import { type KindFamily, kindFamily } from '#shared/teammate/words/kind-family.ts';
import { circle, gradient, path, rect, square } from './frames.ts';
import { hash } from './seeded.ts';

/**
 * A family without an entry has no picture: the lookup in mockThumbnail then gives undefined,
 * which becomes null there.
 */
const DRAWN: Partial<Record<KindFamily, (name: string) => string>> = {
  image: photo,
  pdf: (name) => page(name, '#b42318'),
  doc: (name) => page(name, '#2457c5'),
  slides: slide,
  sheet,
};

/** The address of a square picture; null for kinds that have none. `kind` may be a media type. */
export function mockThumbnail({ kind, name }: { kind: string; name: string }): string | null {
  return DRAWN[kindFamily(kind, name)]?.(name) ?? null;
}

/** Two hills below the sun. */
function photo(name: string): string {
  // One hash feeds the whole scene. The shifts take different bits of it, so that hills, sun and
  // colours don't all move together.
  const h = hash(name);
  const sky = h % 360;
  // The land's hue lies 90 to 149 degrees past the sky's, so the two stay apart. A sky of 300 with
  // an offset of 20 gives 410, which wraps to 50.
  const land = (sky + 90 + ((h >>> 9) % 60)) % 360;
  const far = `M0 112Q40 ${80 + (h % 20)} 78 104T160 ${92 + ((h >>> 3) % 18)}V160H0Z`;
  const near = `M0 132Q52 ${108 + ((h >>> 6) % 16)} 104 128T160 120V160H0Z`;
  return square(
    gradient('sky', `hsl(${sky},62%,72%)`, `hsl(${(sky + 30) % 360},70%,88%)`) +
      gradient('land', `hsl(${land},38%,46%)`, `hsl(${land},42%,28%)`) +
      rect(0, 0, 160, 160, 'url(#sky)') +
      circle(
        30 + ((h >>> 12) % 100),
        40 + ((h >>> 4) % 40),
        16,
        `hsl(${(sky + 180) % 360},90%,92%)`,
        'opacity="0.9"',
      ) +
      path(far, `hsl(${land},30%,60%)`, 'opacity="0.85"') +
      path(near, 'url(#land)'),
  );
}

/**
 * The kind gives the accent of the heading, and the name only the lengths of the text lines.
 */
function page(name: string, accent: string): string {
  const h = hash(name);
  // Widths run from 60 to 93, so a line that starts at 34 ends by 127, inside the paper's edge at
  // 136.
  const lines = Array.from({ length: 9 }, (_, at) =>
    rect(34, 58 + 9 * at, 60 + ((h >>> at) % 34), 3.2, '#cfd2d8', 'rx="1.6"'),
  );
  return square(
    rect(0, 0, 160, 160, '#eef0f3') +
      rect(24, 14, 112, 146, '#ffffff', 'rx="3"') +
      rect(34, 28, 58, 7, accent, 'rx="2"') +
      rect(34, 41, 86, 3.2, '#9aa0aa', 'rx="1.6"') +
      lines.join(''),
  );
}

function slide(name: string): string {
  // The name decides nothing but the hue; the layout is the same for each slide.
  const hue = hash(name) % 360;
  return square(
    rect(0, 0, 160, 160, `hsl(${hue},28%,94%)`) +
      rect(10, 44, 140, 80, `hsl(${hue},45%,30%)`, 'rx="4"') +
      rect(22, 60, 70, 8, '#ffffff', 'rx="2"') +
      rect(22, 74, 48, 4, '#ffffff', 'rx="2" opacity="0.6"') +
      rect(100, 64, 38, 44, `hsl(${(hue + 40) % 360},70%,70%)`, 'rx="3"'),
  );
}

function sheet(): string {
  // 32 cells make eight rows of four. The last, at 31, is row 7 and column 3, so it stands at x
  // 112 and y 128, still on the plate behind.
  const cells = Array.from({ length: 32 }, (_, at) => {
    const [row, column] = [Math.floor(at / 4), at % 4];
    const [x, y] = [22 + 30 * column, 30 + 14 * row];
    // The top row is the coloured heading.
    return row === 0 ? rect(x, y, 28, 12, '#1d7a48', 'opacity="0.85"') : rect(x, y, 28, 12, '#ffffff');
  });
  return square(rect(0, 0, 160, 160, '#e3e8e5') + rect(20, 28, 122, 116, '#cdd5d0') + cells.join(''));
}

// Scenes with people, as photos and films show them. The same seed gives the same people.
import { person, tree } from './figures.ts';
import { circle, gradient, path, rect, scene } from './frames.ts';
import { rnd } from './seeded.ts';

const WIDTH = 320;

/**
 * People at odd places sit larger and lower, as a front row; the others sit behind. Front and back
 * are still drawn in order from left to right.
 */
export function picnic(seed: number, count: number, blanket = '#2f6fd6'): string {
  const random = rnd(seed);
  const people = Array.from({ length: count }, (_, at) => {
    // Spreads them from 70 to 260, each shifted by up to 4 units. `Math.max` avoids dividing by
    // zero for a single person, who sits near 70. This draw comes before the three for the
    // person's colours, so changing the order changes how everybody looks.
    const x = 70 + (at * 190) / Math.max(1, count - 1) + (random() - 0.5) * 8;
    return at % 2 === 1 ? person(random, x, 196, 1.25) : person(random, x, 172, 1.05);
  });
  const outline = 'M40 210L90 150H250L292 210Z';
  // Later shapes cover earlier ones: the trees' feet vanish behind the grass, and the people come
  // last, on top of the blanket.
  return scene(
    sky('#9fd0f5', '#e6f4ff') +
      tree(40, 120, 1.3) +
      tree(290, 118, 1.1, '#3a7d44') +
      tree(240, 112, 0.8) +
      rect(0, 110, WIDTH, 130, '#6cb04a') +
      path('M0 150Q160 130 320 150V240H0Z', '#5fa140') +
      path(outline, blanket) +
      path(outline, 'none', 'stroke="#ffffff" stroke-opacity="0.35" stroke-width="2" stroke-dasharray="10 8"') +
      people.join(''),
  );
}

export function lake(seed: number, count: number): string {
  const random = rnd(seed);
  return scene(
    sky('#7fb7e8', '#d7ecfb') +
      path('M0 120L70 60L130 110L190 50L260 108L320 70V140H0Z', '#6f8aa6') +
      path('M190 50L205 64H176Z', '#ffffff') +
      rect(0, 128, WIDTH, 56, '#3f86c4') +
      rect(0, 146, WIDTH, 3, '#ffffff', 'opacity="0.25"') +
      rect(0, 182, WIDTH, 58, '#8a7a5c') +
      row(count, (at) => person(random, 110 + 34 * at, 214, 1.15, false)),
  );
}

/**
 * People stand 52 units apart from 70 on, so five fit; a sixth, at 330, would be centred outside
 * the picture. Those at even places sit, the others stand.
 */
export function beach(seed: number, count: number): string {
  const random = rnd(seed);
  return scene(
    sky('#5fb6ef', '#c9ecff') +
      circle(258, 52, 22, '#fff4c2') +
      rect(0, 116, WIDTH, 44, '#1e88c8') +
      path('M0 160Q80 150 160 160T320 158V240H0Z', '#f3dca6') +
      path('M0 158Q80 148 160 158T320 156', 'none', 'stroke="#ffffff" stroke-width="4" opacity="0.8"') +
      row(count, (at) => person(random, 70 + 52 * at, 206, 1.15, at % 2 === 0)),
  );
}

/**
 * The table is drawn after the people, so its top, from 168 down, covers the lower edge of their
 * bodies at 170.
 */
export function restaurant(seed: number, count: number): string {
  const random = rnd(seed);
  return scene(
    rect(0, 0, WIDTH, 240, '#7a4b32') +
      rect(0, 0, WIDTH, 120, '#c98e5f') +
      circle(80, 40, 10, '#ffd98a') +
      circle(240, 40, 10, '#ffd98a') +
      row(count, (at) => person(random, 60 + (at * 200) / Math.max(1, count - 1), 170, 1.2)) +
      rect(20, 168, 280, 22, '#efe6d8', 'rx="6"') +
      rect(40, 190, 10, 50, '#5a3a26') +
      rect(270, 190, 10, 50, '#5a3a26'),
  );
}

/** The one scene that moves: the barbell goes up and down. */
export function gym(seed: number, atS = 0): string {
  // Swings 18 units either way around 120, from 102 to 138, and repeats about every 19 seconds.
  // The plates are placed relative to it and move along.
  const bar = 120 - Math.round(Math.sin(atS / 3) * 18);
  return scene(
    rect(0, 0, WIDTH, 240, '#2b2d33') +
      rect(0, 170, WIDTH, 70, '#1b1c20') +
      rect(20, 60, 8, 110, '#8b9099') +
      rect(292, 60, 8, 110, '#8b9099') +
      rect(20, 60, 280, 6, '#8b9099') +
      rect(34, 120, 10, 50, '#e2483d', 'rx="3"') +
      rect(48, 128, 10, 42, '#e2483d', 'rx="3"') +
      rect(262, 120, 10, 50, '#3b6fd8', 'rx="3"') +
      rect(276, 128, 10, 42, '#3b6fd8', 'rx="3"') +
      rect(110, bar, 100, 5, '#d7d9de', 'rx="2"') +
      rect(100, bar - 14, 12, 34, '#111', 'rx="3"') +
      rect(208, bar - 14, 12, 34, '#111', 'rx="3"') +
      person(rnd(seed), 160, 200, 1.6, false) +
      rect(0, 0, WIDTH, 24, '#000', 'opacity="0.25"'),
  );
}

/**
 * Both runners draw from the same `random`, one after the other, so the second one's colours
 * depend on the first having been drawn.
 */
export function run(seed: number): string {
  const random = rnd(seed);
  return scene(
    sky('#ffb37a', '#ffe5c4') +
      rect(0, 80, 60, 100, '#8d7f9c') +
      rect(250, 64, 70, 116, '#7a6c8a') +
      rect(70, 100, 40, 80, '#a497b2') +
      rect(0, 170, WIDTH, 70, '#5c5f66') +
      rect(0, 200, WIDTH, 4, '#f5f5f5') +
      person(random, 150, 210, 1.5, false) +
      person(random, 190, 212, 1.4, false),
  );
}

/**
 * Holds both the gradient and the rectangle filled with it, and covers the whole scene, so it has
 * to come first.
 */
const sky = (top: string, bottom: string): string =>
  gradient('sky', top, bottom) + rect(0, 0, WIDTH, 240, 'url(#sky)');

/**
 * Draws from left to right, so a shared `random` is used up in a fixed order and a neighbour to
 * the right overlaps the one before. A count of 0 gives an empty text.
 */
const row = (count: number, draw: (at: number) => string): string =>
  Array.from({ length: count }, (_, at) => draw(at)).join('');

// The box itself: walls, floor and rim, and the lid in two halves that part along the gap of the mark.
import { BRAND } from '../../../brand-mark.ts';
import { sstep } from '../motion/curves.ts';
import { type ClipView, viewTransform } from '../motion/projection.ts';
import type { BoxGeometry } from './geometry.ts';
import { element } from './stage-parts.ts';

export interface BoxDrawing {
  draw(view: ClipView, lidO: number): void;
}

/**
 * The turn of each half at `lidO` 1. It is more than 90, so an open half leans outwards past
 * upright.
 */
const OPEN_DEG = 112;
/** The mark's share of the lid's shorter side. */
const MARK = 0.42;

/** Draws the box anew into the world, behind and before the deck. */
export function buildBox(world: HTMLElement, deck: HTMLElement, g: BoxGeometry): BoxDrawing {
  const { W, D, H, t } = g;
  // The last translate moves a wall back by half its own size, so `transform` names the place of
  // its middle and not of its corner.
  const wall = (name: string, width: number, height: number, transform: string): HTMLElement => {
    const made = element(`tmb-wall ${name}`);
    Object.assign(made.style, {
      width: `${width}px`,
      height: `${height}px`,
      transform: `${transform} translate(-50%,-50%)`,
    });
    return made;
  };
  // The rim lies at z 0 and the floor at -H, so the middle of an upright wall is half the height
  // below the rim.
  const down = `translate3d(0,0,${-H / 2}px)`;
  const behind = element(
    'tmb-group behind',
    wall('ground', W * 1.16, D * 1.12, `translate3d(0,${D * 0.04}px,${-H - 1}px)`),
    wall('floor', W, D, `translate3d(0,0,${-H}px)`),
    wall('back', W, H, `translate3d(0,${-D / 2}px,0) ${down} rotateX(-90deg)`),
    wall('left', D, H, `translate3d(${-W / 2}px,0,0) ${down} rotateZ(90deg) rotateX(-90deg)`),
    wall('right', D, H, `translate3d(${W / 2}px,0,0) ${down} rotateZ(-90deg) rotateX(-90deg)`),
    wall('rim', W, D, ''),
  );
  // Not among the walls behind: it has to come after the deck to cover the cards that stand in the
  // box.
  const front = wall('front', W, H, `translate3d(0,${D / 2}px,0) ${down} rotateX(-90deg)`);
  front.append(markOf(H * 0.5, 'mine', 'theirs'));
  const before = element('tmb-group before', front, wall('edge', W, t, `translate3d(0,${D / 2 - t / 2}px,0)`));
  const halves = (['mine', 'theirs'] as const).map((half) => lidHalf(half, W, D));
  const lid = element('tmb-group lid', ...halves);
  // buildBox() runs again on each resize. The old groups go, while the deck element stays with its
  // cards.
  for (const old of world.querySelectorAll('.tmb-group')) old.remove();
  deck.before(behind);
  deck.after(before, lid);

  // The last state written. A frame in which neither the view nor the lid has changed touches no
  // styles.
  let last = '';
  return {
    draw(view, lidO) {
      const place = viewTransform(view);
      const now = `${place} ${lidO.toFixed(3)}`;
      if (now === last) return;
      last = now;
      for (const group of [behind, before, lid]) group.style.transform = place;
      halves.forEach((half, at) => {
        // The halves turn in opposite directions: at `lidO` 0.5 the first stands at -56 degrees
        // and the second at 56.
        const angle = (at === 0 ? -1 : 1) * lidO * OPEN_DEG;
        // The first half starts at the left wall and the second in the middle; both lie 1 px above
        // the rim, so that they don't share its plane.
        half.style.transform = `translate3d(${at === 0 ? -W / 2 : 0}px,${-D / 2}px,1px) rotateY(${angle.toFixed(2)}deg)`;
        half.style.opacity = (1 - sstep(0.5, 0.96, lidO)).toFixed(3);
      });
      // The fade above has its upper bound at 0.96, so the lid is taken out of the picture just
      // after it.
      lid.style.visibility = lidO > 0.97 ? 'hidden' : '';
    },
  };
}

/** Each half shows its own part of the mark, whose gap lies where the halves meet. */
function lidHalf(half: 'mine' | 'theirs', W: number, D: number): HTMLElement {
  // A lid of 300 by 200 px gets a mark of 84 px.
  const size = Math.min(W, D) * MARK;
  const mark = markOf(size, half);
  const made = element(`tmb-lid ${half}`, mark);
  Object.assign(made.style, { width: `${W / 2}px`, height: `${D}px` });
  // Both halves hold a square of the full size, and the two squares meet at the same place. With W
  // 300 and a size of 84, the first lies 108 px into a half that starts at -150, the second 42 px
  // before a half that starts at 0: both begin at -42.
  mark.style.cssText = `top:${(D - size) / 2}px;left:${half === 'mine' ? W / 2 - size / 2 : -size / 2}px`;
  return made;
}

/**
 * The front wall asks for both paths in one drawing, each lid half for its own path only.
 */
function markOf(size: number, ...halves: ('mine' | 'theirs')[]): SVGSVGElement {
  const mark = document.createElementNS(SVG, 'svg');
  mark.setAttribute('viewBox', BRAND.view);
  mark.setAttribute('width', String(size));
  mark.setAttribute('height', String(size));
  for (const half of halves) {
    const path = document.createElementNS(SVG, 'path');
    path.setAttribute('d', BRAND[half]);
    mark.append(path);
  }
  return mark;
}

/**
 * It may stand below its use, because it is read only when a box is built, after the module has
 * loaded.
 */
const SVG = 'http://www.w3.org/2000/svg';

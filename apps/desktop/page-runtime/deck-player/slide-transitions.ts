/** How one slide gives way to the next. Both lie over each other, the next one above, while this runs. */
import type { MotionTransition } from '#shared/motion/transitions.ts';
import { startMorph } from './morph.ts';
import { prefersCalm } from './played.ts';

/**
 * The animations keep their last picture when they are over, so the slides stay as they ended
 * until end is called.
 */
export interface RunningTransition {
  animations: Animation[];
  /** Takes back all that it did to the slides. */
  end(): void;
}

/** `layOver` puts one more slide where the old one lies. */
export function startTransition(
  old: HTMLElement,
  next: HTMLElement,
  { effect, duration }: MotionTransition,
  layOver: (slide: HTMLElement) => void,
): RunningTransition {
  if (effect === 'morph' && !prefersCalm()) return startMorph(old, next, duration, layOver);
  // An effect without an entry fades, and so does every effect for a person who wants less motion.
  // Moves without leaves give the old slide an animation with no keyframes: it stays as it is
  // under the next one.
  const {
    leaves = [],
    enters = [],
    easing = EASING,
  } = MOVES[prefersCalm() ? 'fade' : effect]?.(next.offsetWidth) ?? MOVES.fade!(0);
  const options = { duration, easing, fill: 'both' } as const;
  const animations = [old.animate(leaves, options), next.animate(enters, options)];
  // The grain only shows through the mask that MOTION_CSS ties to this attribute.
  if (effect === 'dissolve') next.setAttribute(DISSOLVING_ATTR, '');
  return {
    animations,
    end() {
      for (const animation of animations) animation.cancel();
      next.removeAttribute(DISSOLVING_ATTR);
    },
  };
}

interface Moves {
  leaves?: Keyframe[];
  enters?: Keyframe[];
  easing?: string;
}

export const DISSOLVING_ATTR = 'data-lxp-dissolving';
const EASING = 'cubic-bezier(0.4, 0, 0.15, 1)';

/** `width` is that of the slides, in pixels. */
const MOVES: Record<string, (width: number) => Moves> = {
  fade: () => ({ enters: [{ opacity: 0 }, { opacity: 1 }], easing: 'ease-in-out' }),
  dissolve: () => ({ enters: [{ '--lxp-grain': '0%' }, { '--lxp-grain': '100%' }], easing: 'linear' }),
  'slide-right': () => push(1),
  'slide-left': () => push(-1),
  // Both backs are hidden, so the slides swap halfway, when the old one stands at 90 degrees and
  // the next one at -90.
  flip: (width) => ({
    leaves: [turned(width, 0, 0), turned(width, 0, 180)],
    enters: [turned(width, 0, -180), turned(width, 0, 0)],
  }),
  // Both are sides of one cube, which stands as deep as it is wide.
  cube: (width) => ({
    leaves: [turned(width, width / 2, 0), turned(width, width / 2, -90)],
    enters: [turned(width, width / 2, 90), turned(width, width / 2, 0)],
  }),
  gallery: (width) => ({
    leaves: [hung(width, 0), { offset: 0.3, ...hung(width, -12, 0.82) }, hung(width, -118, 0.82)],
    enters: [hung(width, 118, 0.82), { offset: 0.7, ...hung(width, 12, 0.82) }, hung(width, 0)],
    easing: 'ease-in-out',
  }),
  zoom: () => ({
    leaves: [{ scale: 1 }, { scale: 1.9, opacity: 0 }],
    enters: [
      { scale: 0.55, opacity: 0 },
      { opacity: 1, offset: 0.7 },
      { scale: 1, opacity: 1 },
    ],
  }),
  blur: () => ({
    leaves: [{ filter: 'blur(0)' }, { filter: 'blur(2cqw)', offset: 0.5 }, { filter: 'blur(2cqw)' }],
    enters: [{ filter: 'blur(2cqw)', opacity: 0 }, { opacity: 1, offset: 0.6 }, { filter: 'blur(0)' }],
    easing: 'ease-in-out',
  }),
  wipe: () => ({ enters: [{ clipPath: 'inset(0 0 0 100%)' }, { clipPath: 'inset(0 0 0 0)' }] }),
  // A radius of 75% is enough to reach the corners, which lie at about 70.7% from the middle
  // whatever the shape of the slide.
  iris: () => ({ enters: [{ clipPath: 'circle(0 at 50% 50%)' }, { clipPath: 'circle(75% at 50% 50%)' }] }),
};

/**
 * With way 1 the old slide leaves to the left while the next one comes from the right, edge to
 * edge.
 */
function push(way: 1 | -1): Moves {
  return {
    leaves: [{ translate: '0 0' }, { translate: `${-100 * way}% 0` }],
    enters: [{ translate: `${100 * way}% 0` }, { translate: '0 0' }],
  };
}

/**
 * Turns the slide round an upright axis that lies depth pixels behind it. With a width of 1000, a
 * depth of 500 and 90 degrees, its middle ends up 500 pixels to the right and 500 back, as the
 * right side of a cube. Keyframes share one list of functions, so the angle itself is
 * interpolated.
 */
function turned(width: number, depth: number, degrees: number): Keyframe {
  return {
    transform: `perspective(${width * 2}px) translateZ(${-depth}px) rotateY(${degrees}deg) translateZ(${depth}px)`,
    backfaceVisibility: 'hidden',
  };
}

/**
 * The further aside a slide hangs, the more it turns: 118% to the right gives -14.75 degrees, and
 * 0 leaves it flat.
 */
function hung(width: number, aside: number, size = 1): Keyframe {
  return {
    transform: `perspective(${width * 2}px) translateX(${aside}%) rotateY(${aside / -8}deg) scale(${size})`,
  };
}

// How each effect looks, as key frames: for boxes on a slide, and in small wherever an effect is offered.
import { familyOf, motionEffect } from './effects.ts';

/** Styles at one moment. `scale` and `rotate` come on top of how the box stands anyway. */
export type MotionFrame = Record<string, string | number>;

/** How far things move, as lengths: out of sight on each side, and just enough to be noticed. */
export interface MotionReach {
  left: string;
  right: string;
  top: string;
  bottom: string;
  near: string;
}

type Side = 'left' | 'right' | 'top' | 'bottom';

const LAND = 'cubic-bezier(0.2, 0.7, 0.2, 1)';
const LEAVE = 'cubic-bezier(0.5, 0, 0.8, 0.4)';
const MARK = 'color-mix(in srgb, #f6b21b 42%, transparent)';

const IN_SMALL: MotionReach = { left: '-160%', right: '160%', top: '-160%', bottom: '160%', near: '20%' };
const MINI_MS = 620;

/** An effect's preview. Without frames the effect can't be seen in small, or there is no such effect. */
export function miniEffect(id: string): { frames: MotionFrame[]; ms: number; easing: string } {
  const isTyped = id === 'typewriter';
  const frames = isTyped ? uncovered('left') : effectFrames(id, IN_SMALL);
  return { frames, ms: MINI_MS, easing: isTyped ? 'steps(2)' : effectEasing(id) };
}

/**
 * The frames of an effect. One that brings a box in ends with the box as it is written; one that takes it away ends with
 * the box in its place, unseen. Typing, counting and drawing need more than styles: here they fade.
 */
export function effectFrames(id: string, reach: MotionReach): MotionFrame[] {
  const family = familyOf(id);
  const side = id.slice((family?.length ?? 0) + 1) as Side;
  if (family === 'fly-in') return [{ translate: away(side, reach) }, { translate: '0 0' }];
  if (family === 'wipe-in') return uncovered(side);
  if (family === 'fly-out') return gone([{ translate: '0 0' }, { translate: away(side, reach) }]);
  switch (id) {
    case 'appear':
      return [{ opacity: 0 }, { opacity: 1, offset: 0.001 }, { opacity: 1 }];
    case 'rise-in':
      return [{ opacity: 0, translate: `0 ${reach.near}` }, { translate: '0 0' }];
    case 'zoom-in':
      return [{ opacity: 0, ...scaled(0.4) }, scaled(1)];
    case 'pop-in':
      return [
        { opacity: 0, ...scaled(0.5) },
        { opacity: 1, offset: 0.6, ...scaled(1.07) },
        { opacity: 1, ...scaled(1) },
      ];
    case 'blur-in':
      return [{ opacity: 0, filter: 'blur(0.6em)' }, { filter: 'blur(0)' }];
    case 'pulse':
      return [scaled(1), { offset: 0.4, ...scaled(1.08) }, scaled(1)];
    case 'spin':
      return [turned(0), turned(360)];
    case 'shake':
      return [0, -1, 1, -1, 1, 0].map((way) => ({ translate: `calc(${way} * ${reach.near} / 3) 0` }));
    case 'grow':
      return [scaled(1), scaled(1.15)];
    case 'highlight':
      return [
        { boxShadow: '0 0 0 0 transparent' },
        { offset: 0.3, backgroundColor: MARK, boxShadow: `0 0 0 0.3em ${MARK}` },
        { offset: 0.7, backgroundColor: MARK, boxShadow: `0 0 0 0.3em ${MARK}` },
        { boxShadow: '0 0 0 0 transparent' },
      ];
    case 'disappear':
      return [{ opacity: 0 }, { opacity: 0 }];
    case 'fade-out':
      return [{ opacity: 1 }, { opacity: 0 }];
    case 'zoom-out':
      return gone([scaled(1), { opacity: 0, ...scaled(0.4) }]);
  }
  return motionEffect(id) ? [{ opacity: 0 }, { opacity: 1 }] : [];
}

export function effectEasing(id: string): string {
  const kind = motionEffect(id)?.kind;
  return kind === 'entrance' ? LAND : kind === 'exit' ? LEAVE : 'ease-in-out';
}

function away(side: Side, reach: MotionReach): string {
  return side === 'left' || side === 'right' ? `${reach[side]} 0` : `0 ${reach[side]}`;
}

function uncovered(from: Side): MotionFrame[] {
  const covered = { left: '0 100% 0 0', right: '0 0 0 100%', top: '0 0 100% 0', bottom: '100% 0 0 0' };
  return [{ clipPath: `inset(${covered[from]})` }, { clipPath: 'inset(0 0 0 0)' }];
}

/** What has left comes back to its place at the very end, where nobody sees it: it may enter again. */
function gone(frames: [MotionFrame, MotionFrame]): MotionFrame[] {
  const still = { translate: '0 0', opacity: 0, ...scaled(1) };
  return [frames[0], { ...frames[1], offset: 0.999 }, still];
}

function scaled(by: number): MotionFrame {
  return { scale: by };
}

function turned(degrees: number): MotionFrame {
  return { rotate: `${degrees}deg` };
}

// Where a result ends: over the field, with its closing line below it, or beside it where the window is low.
import { clamp } from '../motion/curves.ts';
import type { BoxStage } from '../stage/box-stage.ts';
import { askBand, isShort } from '../stage/geometry.ts';
import type { StageElements } from '../stage/stage-parts.ts';
import { fitHero } from './fit-hero.ts';

export interface HeroPlace {
  /** Its width, the height of its picture, and its whole height. */
  w: number;
  mh: number;
  h: number;
  /** The middle of its picture, and the scale of the whole. */
  fcx: number;
  fcy: number;
  fit: number;
}

const MOST_WIDTH = 620;
const GAP = 16;
const ROOM_FOR_TWO = 600;

/** Sizes the result, and tells the stage where the box lies beneath it. */
export function placeHero({ g, elements, options }: BoxStage): HeroPlace {
  const isBeside = isShort(g.vh) && g.vw >= ROOM_FOR_TWO;
  const top = isShort(g.vh) ? GAP : clamp(0.07 * g.vh, 20, 64);
  const beside = isBeside ? Math.min(240, 0.32 * g.vw) : 0;
  afterSide(elements.after, isBeside, options.rtl ? GAP : g.vw - beside - GAP, beside);
  const taken = beside && beside + GAP;
  const below = isBeside ? 0 : elements.after.offsetHeight + GAP;
  const avail = g.vh - top - askBand(g.vh) - below;

  const size = { w: 0, mh: 0, h: 0 };
  const { fit } = fitHero(measured(elements, size), avail, Math.min(MOST_WIDTH, g.vw - 2 * GAP - taken));
  const free = Math.max(0, avail - size.h * fit) / 2;
  const middle = (g.vw - taken) / 2;
  g.tileS = Math.min(g.sRead, (size.w * fit) / g.W);
  g.tileY = top + free + (size.h * fit) / 2;
  return {
    ...size,
    fit,
    fcx: options.rtl && isBeside ? g.vw - middle : middle,
    fcy: top + free + (size.mh * fit) / 2,
  };
}

function measured({ hero, heroFace, media }: StageElements, size: Pick<HeroPlace, 'w' | 'mh' | 'h'>) {
  return {
    aspect: Number(media.dataset.aspect) || 4 / 3,
    measure(width: number, height: number): number {
      hero.style.width = `${Math.round(width)}px`;
      media.style.height = `${height}px`;
      Object.assign(size, { w: Math.round(width), mh: media.offsetHeight, h: heroFace.offsetHeight });
      return size.h;
    },
  };
}

/** Across below the result, where it isn't beside it. */
function afterSide(after: HTMLElement, isBeside: boolean, x: number, width: number): void {
  after.classList.toggle('beside', isBeside);
  after.style.left = isBeside ? `${x}px` : '';
  after.style.width = isBeside ? `${width}px` : '';
}

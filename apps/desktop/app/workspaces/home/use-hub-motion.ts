// Lets the stage lean towards the pointer and the reel glide while the hub scrolls. It draws only while something moves.
import { type RefObject, useEffect, useRef } from 'react';
import {
  follow,
  pointerIn,
  reelGlide,
  reelRoom,
  type StagePose,
  scrollAway,
  settled,
  stagePose,
} from './stage-motion.ts';

export interface HubMotion {
  stage: RefObject<HTMLButtonElement | null>;
  reel: RefObject<HTMLUListElement | null>;
}

type Shown = StagePose & { glide: number };

const UNITS: Record<keyof Shown, string> = {
  rx: 'deg',
  ry: 'deg',
  y: 'px',
  gx: 'px',
  gy: 'px',
  sx: '',
  sy: '',
  glide: 'px',
};
/** The reel has so much free room at its beginning: its first page is never cut off. */
const GLIDE_MOST = 16;

export function useHubMotion(scroller: RefObject<HTMLElement | null>, isStill: boolean): HubMotion {
  const stage = useRef<HTMLButtonElement>(null);
  const reel = useRef<HTMLUListElement>(null);
  useEffect(() => {
    const ground = scroller.current;
    if (isStill || !ground) return;
    const rtl = getComputedStyle(ground).direction === 'rtl';
    const pointer = { px: 0, py: 0 };
    let wanted: Shown = { ...stagePose(0, 0, 0, rtl), glide: 0 };
    const shown = { ...wanted };
    let [frame, before] = [0, 0];

    const draw = (now: number): void => {
      const share = follow(now - before);
      before = now;
      let isMoving = false;
      for (const name of Object.keys(UNITS) as (keyof Shown)[]) {
        const next = shown[name] + (wanted[name] - shown[name]) * share;
        const isThere = settled(next, wanted[name]);
        shown[name] = isThere ? wanted[name] : next;
        isMoving ||= !isThere;
        const place = name === 'glide' ? reel.current : stage.current;
        place?.style.setProperty(`--${name}`, shown[name].toFixed(3) + UNITS[name]);
      }
      frame = isMoving ? requestAnimationFrame(draw) : 0;
    };
    const aim = (): void => {
      const scrolled = ground.scrollTop;
      const room = reel.current ? reelRoom(reel.current) : 0;
      wanted = {
        ...stagePose(pointer.px, pointer.py, scrollAway(scrolled), rtl),
        glide: reelGlide(scrolled, room, rtl ? -1 : 1, undefined, GLIDE_MOST),
      };
      if (frame) return;
      before = performance.now();
      frame = requestAnimationFrame(draw);
    };
    const lean = ({ pointerType, clientX, clientY }: PointerEvent): void => {
      if (pointerType !== 'mouse' || scrollAway(ground.scrollTop) === 1) return;
      Object.assign(pointer, pointerIn(clientX, clientY, ground.getBoundingClientRect()));
      aim();
    };
    const straighten = (): void => {
      Object.assign(pointer, { px: 0, py: 0 });
      aim();
    };
    const stop = new AbortController();
    const { signal } = stop;
    ground.addEventListener('scroll', aim, { signal, passive: true });
    ground.addEventListener('pointermove', lean, { signal, passive: true });
    ground.addEventListener('pointerleave', straighten, { signal });
    return () => {
      stop.abort();
      cancelAnimationFrame(frame);
      for (const name of Object.keys(UNITS)) {
        stage.current?.style.removeProperty(`--${name}`);
        reel.current?.style.removeProperty(`--${name}`);
      }
    };
  }, [scroller, isStill]);
  return { stage, reel };
}

// The pictures of the filmstrip: each scene as the player draws it once all of it is there.
import { type ReactNode, useLayoutEffect, useRef } from 'react';
import type { MotionPlayer } from '#shared/motion/explainer/dom/player-api.ts';
import { settledAt } from '#shared/motion/explainer/timing.ts';
import { createLogger } from '../../core/log/logger.ts';
import { cloneSceneFrame } from '../player/scene-frames.ts';
import type { PlannedScene } from './strip-layout.ts';

export interface Stills {
  plan: PlannedScene[];
  frames: ReadonlyMap<string, HTMLElement>;
}

/** The size at which the player lays its scenes out. */
const [WIDE, HIGH] = [1600, 900];

const log = createLogger('motion');

/** The player shows the same moment afterwards as before. */
export function takeStills(player: MotionPlayer): Stills {
  const { t, script } = player;
  const plan: PlannedScene[] = [];
  const frames = new Map<string, HTMLElement>();
  try {
    for (const time of player.scenes) {
      const { id } = time.sc;
      plan.push({ id, start: time.start, dur: time.dur, lead: time.lead, speech: time.speech || 0 });
      try {
        player.render(lookTime(time));
        const frame = cloneSceneFrame(player, id, script.theme || 'paper');
        frame.classList.add('vs-still');
        frames.set(id, frame);
      } catch (error) {
        log.warn('[motion-studio] a still could not be drawn', String(error).slice(0, 100));
      }
    }
  } finally {
    player.render(t);
  }
  return { plan, frames };
}

/** The moment at which a scene is looked at. */
export function lookTime(scene: { start: number; dur: number }): number {
  return settledAt(scene);
}

/** The still covers the slot, whatever size that has. */
export function StillSlot({ still }: { still: HTMLElement | null | undefined }): ReactNode {
  const slot = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const el = slot.current!;
    if (!still) {
      el.replaceChildren();
      return;
    }
    const place = () => {
      const [width, height] = [el.clientWidth || 160, el.clientHeight || 90];
      const scale = Math.max(width / WIDE, height / HIGH);
      const [x, y] = [(width - WIDE * scale) / 2, (height - HIGH * scale) / 2];
      still.style.transform = `translate(${x}px, ${y}px) scale(${scale})`;
    };
    if (still.parentElement !== el) el.replaceChildren(still);
    place();
    const sizes = new ResizeObserver(place);
    sizes.observe(el);
    return () => sizes.disconnect();
  }, [still]);
  return <div ref={slot} className="vs-thumb" aria-hidden="true" />;
}

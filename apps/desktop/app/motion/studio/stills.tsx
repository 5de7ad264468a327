// The pictures of the filmstrip: each scene as the player draws it once all of it is there.
import { type ReactNode, useLayoutEffect, useRef } from 'react';
import type { MotionPlayer } from '#shared/motion/explainer/dom/player-api.ts';
import type { ExplainerScene, ExplainerScript } from '#shared/motion/explainer/script.ts';
import { settledAt } from '#shared/motion/explainer/timing.ts';
import { createLogger } from '../../core/log/logger.ts';
import { cloneSceneFrame } from '../player/scene-frames.ts';
import type { PlannedScene } from './strip-layout.ts';

export interface Stills {
  plan: PlannedScene[];
  frames: ReadonlyMap<string, HTMLElement>;
  /** Some scenes are still to be drawn. */
  isPartial?: boolean;
}

/** The size at which the player lays its scenes out. */
const [WIDE, HIGH] = [1600, 900];

const log = createLogger('motion');

/**
 * The player shows the same moment afterwards as before. A scene that looks as it did in `before` keeps its still, and after
 * `until` no more are drawn: whoever wants the others calls again.
 */
export function takeStills(player: MotionPlayer, before?: Stills, until = Number.POSITIVE_INFINITY): Stills {
  const { t, script } = player;
  const frames = new Map<string, HTMLElement>();
  let isPartial = false;
  let hasDrawn = false;
  try {
    for (const time of player.scenes) {
      const { id } = time.sc;
      const look = lookOf(script, time.sc);
      const old = before?.frames.get(id);
      if (old) frames.set(id, old);
      if (old && looks.get(old) === look) continue;
      if (hasDrawn && performance.now() > until) {
        isPartial = true;
        continue;
      }
      hasDrawn = true;
      try {
        player.render(lookTime(time));
        const frame = cloneSceneFrame(player, id, script.theme || 'paper');
        frame.classList.add('vs-still');
        frame.dir = getComputedStyle(player.root).direction;
        looks.set(frame, look);
        frames.set(id, frame);
      } catch (error) {
        log.warn('[motion-studio] a still could not be drawn', String(error).slice(0, 100));
      }
    }
  } finally {
    if (hasDrawn) player.render(t);
  }
  return { plan: planOf(player), frames, isPartial };
}

export function planOf({ scenes }: MotionPlayer): PlannedScene[] {
  return scenes.map(({ sc, start, dur, lead, speech }) => ({
    id: sc.id,
    start,
    dur,
    lead,
    speech: speech || 0,
  }));
}

/** What each still was drawn of. */
const looks = new WeakMap<HTMLElement, string>();

/** All that a scene's picture depends on; its sound isn't part of that. */
function lookOf({ scenes, theme, _kit3d }: ExplainerScript, scene: ExplainerScene): string {
  const { audio: _audio, audioDur: _length, clips: _clips, hold: _hold, ...seen } = scene;
  const shown: unknown[] = [theme, _kit3d, seen];
  let { visual } = scene;
  for (let step = 0; visual?.kind === 'use' && step < 16; step++) {
    const { ref } = visual;
    visual = scenes.find(({ id }) => id === ref)?.visual;
    shown.push(visual);
  }
  return JSON.stringify(shown);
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

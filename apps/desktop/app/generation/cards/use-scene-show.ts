// Plays what there is of an explainer that is being made, over and over, and draws a still of each scene. What is new is
// shown next.
import { type RefObject, useEffect, useRef, useState } from 'react';
import type { MotionPlayer, MotionPlayerApi } from '#shared/motion/explainer/dom/player-api.ts';
import type { LiveDto } from '#shared/motion/explainer/live-reading.ts';
import { liveChanges, liveView } from '#shared/motion/explainer/live-view.ts';
import { playerScript } from '#shared/motion/explainer/player-script.ts';
import { settledAt } from '#shared/motion/explainer/timing.ts';
import { prefersReducedMotion } from '../../core/kit/movement/reduced-motion.ts';
import { createLogger } from '../../core/log/logger.ts';
import { loadMotionRuntime, releasePlayer } from '../../motion/player/load-runtime.ts';
import { explainerFileUrl } from '../../motion/player/media-files.ts';
import { drawSceneFrames } from '../../motion/player/scene-frames.ts';

export interface SceneShow {
  /** The scene that plays; null while there is none. */
  shownId: string | null;
  /**
   * By scene id. Replaced as a whole with each drawing, so scenes that are gone leave no still
   * behind.
   */
  stills: ReadonlyMap<string, HTMLElement>;
}

/** The time in which a scene is seen; one with a model needs longer. */
const SHOT_SECONDS = 4;
const MODEL_SHOT_SECONDS = 7;

const log = createLogger('VideoLiveBuild');
const NOTHING: SceneShow = { shownId: null, stills: new Map() };

/**
 * One effect looks after the end of the show, the other compares each new `dto` with the last one
 * taken up and, if something changed, draws the stills and replaces the player.
 */
export function useSceneShow(dto: LiveDto, place: RefObject<HTMLElement | null>): SceneShow {
  const [show, setShow] = useState(NOTHING);
  // Both the base for the next comparison and the sign by which an older drawing sees that it has
  // been overtaken.
  const drawn = useRef<LiveDto | null>(null);
  const running = useRef<Shots | null>(null);
  const isThere = useRef(true);
  useEffect(() => {
    // Set again here, since React's strict mode runs the cleanup and then the effect once more on
    // the same refs.
    isThere.current = true;
    return () => {
      isThere.current = false;
      running.current?.end();
      running.current = null;
      drawn.current = null;
    };
  }, []);
  useEffect(() => {
    const news = liveChanges(drawn.current, dto);
    const isNew = [news.added, news.drawn, news.removed, news.built].some(({ length }) => length > 0);
    // Returning before `drawn` is set lets a drawing under way remain the latest, and the running
    // show isn't restarted.
    if (!isNew) return;
    drawn.current = dto;
    const isLatest = () => isThere.current && drawn.current === dto;
    const draw = async () => {
      const runtime = await loadMotionRuntime();
      const frames = isLatest() ? await drawSceneFrames(runtime, dto, { narrated: dto.brief?.narrated }) : [];
      const stills = await filmStills(dto);
      // Asked again after the waiting: a newer `dto` or the unmounting may have come in between,
      // and this drawing must not replace what is there.
      if (!isLatest() || !place.current) return;
      setShow((now) => ({ ...now, stills: new Map(frames.map(({ id, node }) => [id, node])) }));
      // The last of the newly drawn scenes goes first, then the last built one. Otherwise the
      // scene now playing is taken up again, so this must be read before the old show ends.
      const first = [...news.built, ...news.drawn].at(-1) ?? running.current?.shownId ?? null;
      running.current?.end();
      running.current = playShots(runtime, place.current, dto, { first, stills }, (shownId) =>
        setShow((now) => ({ ...now, shownId })),
      );
    };
    // `drawn` keeps this `dto` after a failure, so the next attempt comes with the next change.
    draw().catch((error) => log.warn('the scenes can’t be shown', error));
  }, [dto, place]);
  return show;
}

interface Shots {
  shownId: string | null;
  end(): void;
}

function playShots(
  runtime: MotionPlayerApi,
  place: HTMLElement,
  dto: LiveDto,
  { first, stills }: { first: string | null; stills: ReadonlyMap<string, string> },
  tell: (sceneId: string | null) => void,
): Shots {
  const ready = liveView(dto).tiles.filter(({ state }) => state === 'ready' || state === 'written');
  // With nothing to play, `end` does nothing, so the caller may call it in either case.
  const shots: Shots = { shownId: null, end: () => {} };
  if (ready.length === 0) {
    tell(null);
    return shots;
  }
  const { script, clipSeconds } = playerScript(dto, { narrated: dto.brief?.narrated, stills });
  const options = { lang: script.lang, captions: false, renderMode: true, clipSeconds } as const;
  const player: MotionPlayer = runtime.mount(place, script, options);
  const seconds = dto.kit3d ? MODEL_SHOT_SECONDS : SHOT_SECONDS;
  const isCalm = prefersReducedMotion();
  let frame = 0;
  // A scene that isn't among the ready ones, or no scene at all, gives -1 and so the first.
  let at = Math.max(
    0,
    ready.findIndex(({ id }) => id === first),
  );
  // 0 means not begun: the next frame sets it to its own time.
  let began = 0;
  const step = (now: number) => {
    began ||= now;
    // `n` counts from 1 over the whole video, while `at` only counts the ready scenes.
    const time = player.scenes[ready[at]!.n - 1]!;
    // At least the usual time, or half of a long scene, but never beyond its end: with 4 seconds,
    // a scene of 3 gets 3, one of 6 gets 4 and one of 20 gets 10.
    const length = Math.min(Math.max(seconds, time.dur / 2), time.dur);
    const within = (now - began) / 1000;
    if (within >= length) {
      // Goes round to the first after the last; a single scene starts over. Nothing is rendered in
      // this frame.
      at = (at + 1) % ready.length;
      began = 0;
    } else player.render(isCalm ? settledAt(time) : time.start + within);
    // This runs in every frame, but `tell` sets React state, so it is called only when the scene
    // changes.
    if (shots.shownId !== ready[at]!.id) {
      shots.shownId = ready[at]!.id;
      tell(shots.shownId);
    }
    frame = requestAnimationFrame(step);
  };
  frame = requestAnimationFrame(step);
  shots.end = () => {
    // The frame is cancelled first, so that no step renders on a released player.
    cancelAnimationFrame(frame);
    releasePlayer(runtime, player);
  };
  return shots;
}

/** A film is shown by its poster until it plays in its own page. */
async function filmStills({ scenes, folder = '' }: LiveDto): Promise<Map<string, string>> {
  const found = await Promise.all(
    scenes.map(
      async ({ id, film }) => [id, film ? await explainerFileUrl(folder, film.poster) : null] as const,
    ),
  );
  // Scenes without a film, or without an address for its poster, are left out.
  return new Map(found.flatMap(([id, url]) => (url ? [[id, url] as const] : [])));
}

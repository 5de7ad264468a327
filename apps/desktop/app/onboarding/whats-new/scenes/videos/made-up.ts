// The video that the scenes pretend to make, as the service would tell of it.
import { type LiveDto, readLiveDto } from '#shared/motion/explainer/live-reading.ts';
import type { GenRun } from '#shared/service/generation.ts';

/** Whether a beat has come. */
export type Reached = (beat: string) => boolean;

/**
 * Goes by position with `IDS`: the scene "b" gets "sun". A further id needs a further icon.
 */
const ICONS = ['droplets', 'sun', 'cloud-rain'];
/**
 * Also the keys under which the spoken and the full length of each scene are looked up.
 */
const IDS = ['a', 'b', 'c'];
const SPOKEN_S = 3;
const SCENE_S = 4.5;

/**
 * Before "draw-1" there is only the brief, with no title, theme or scenes. Then all three scenes
 * are there at once, and `at` goes from 2 to 5 as their lines are spoken.
 */
export function makeLive(reached: Reached, isStill: boolean, topic: string): LiveDto {
  const isWritten = isStill || reached('draw-1');
  const voiced = voicedLines(reached, isStill);
  // The `!` rests on the reader accepting this record. If a change here made it return null, the
  // scene would break where the result is used.
  return readLiveDto({
    v: 1,
    at: isWritten ? 2 + voiced : 1,
    brief: { length: 'standard', voice: 'warm-female', narrated: true, audience: null },
    writing: !isWritten,
    title: isWritten ? topic : null,
    theme: isWritten ? 'sunrise' : null,
    lang: null,
    scenes: isWritten
      ? IDS.map((id, at) => ({
          id,
          layout: at === 0 ? 'title' : 'center',
          transition: 'fade',
          title: topic,
          narration: topic,
          visual: { kind: 'icon', icon: ICONS[at] },
        }))
      : [],
    drawing: [],
    voiced: Object.fromEntries(IDS.slice(0, voiced).map((id) => [id, SPOKEN_S])),
    sec: Object.fromEntries(IDS.map((id) => [id, SCENE_S])),
    next: null,
  })!;
}

/**
 * "voice-2" means that the first line is finished and the second begun, so it counts as 1, and
 * "voice-1" as 0. Later beats are asked first because earlier ones stay reached.
 */
function voicedLines(reached: Reached, isStill: boolean): number {
  if (isStill || reached('done') || reached('assemble')) return 3;
  if (reached('voice-3')) return 2;
  return reached('voice-2') ? 1 : 0;
}

export type MadeUpRow = Pick<GenRun, 'state' | 'narration' | 'progress'>;

/**
 * The same beats as a row of the run. A finished one has no `progress`.
 */
export function makeRow(reached: Reached, isStill: boolean): MadeUpRow {
  if (isStill || reached('done')) return { state: 'done', narration: true };
  const row = (stage: string, done: number, total: number): MadeUpRow => ({
    state: 'running',
    narration: true,
    progress: { stage, done, total },
  });
  // A stage's beats mark beginnings, so the third one means two done: "draw-3" gives 2/3.
  const count = (third: string, second: string): number => (reached(third) ? 2 : reached(second) ? 1 : 0);
  // The latest stage has to be asked first; with "draw-1" on top, the row would stay at the
  // diagrams until "done".
  if (reached('assemble')) return row('assemble', 0, 1);
  if (reached('voice-1')) return row('narration', count('voice-3', 'voice-2'), 3);
  if (reached('draw-1')) return row('diagrams', count('draw-3', 'draw-2'), 3);
  return row('script', 0, 1);
}

// How the timelines of the news are written down: "idle 0, aim-send 450, tap-send 1150".
import { type SceneBeat, type SceneLoop, STILL } from './loop.ts';

/** Each beat with its time from the start of the pass. */
export function fixedLoop(duration: number, beats: string): SceneLoop {
  return { duration, phases: beatsOf(beats), still: STILL };
}

export function beatsOf(beats: string): SceneBeat[] {
  return beats.split(', ').map((beat) => {
    const [id, at] = beat.split(' ');
    return { id: id!, at: Number(at) };
  });
}

/** Each of `following` comes so long after the one before, the first after `from`; the pass is over `lasts` after the last. */
export function loopAfter(
  opening: readonly SceneBeat[],
  from: number,
  following: string,
  lasts: number,
): SceneLoop {
  let at = from;
  const phases = [...opening];
  for (const { id, at: after } of beatsOf(following)) {
    at += after;
    phases.push({ id, at });
  }
  return { duration: at + lasts, phases, still: STILL };
}

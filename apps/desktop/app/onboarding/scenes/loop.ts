// The timeline of an animated scene: a list of beats. A scene is drawn from the name of its beat alone, so that it can be
// looked at, tested and stopped at each of them.

export interface SceneBeat {
  id: string;
  /** Milliseconds from the start of the pass. */
  at: number;
}

/** The first beat is "idle" at 0, times never go back, and the last beat begins before `duration` is over. */
export interface SceneLoop {
  duration: number;
  phases: readonly SceneBeat[];
  still: typeof STILL;
}

/** The finished picture: for those who want no motion, and once the scene has been played. */
export const STILL = 'still';

/** Is that beat the one of now, or over? Never in the still picture: who asks looks for that first. */
export function phaseReached(loop: SceneLoop, phase: string, id: string): boolean {
  const place = placeOf(loop, id);
  return place >= 0 && place <= placeOf(loop, phase);
}

/**
 * Adds "type-1" to "type-N", one interval apart. Answers the time one interval after the last of them, from which what
 * follows is counted.
 */
export function pushTyping(
  phases: SceneBeat[],
  start: number,
  steps: number,
  interval: number,
  prefix = 'type',
): number {
  for (let step = 1; step <= steps; step++) {
    phases.push({ id: `${prefix}-${step}`, at: start + (step - 1) * interval });
  }
  return start + steps * interval;
}

/** How many of the typing steps have been taken at this beat. */
export function typedCount(loop: SceneLoop, phase: string, prefix: string, total: number): number {
  const step = phase.startsWith(`${prefix}-`) ? phase.slice(prefix.length + 1) : '';
  if (/^\d+$/.test(step)) return Math.min(Number(step), total);
  if (phase === STILL) return total;
  const first = placeOf(loop, `${prefix}-1`);
  return first >= 0 && placeOf(loop, phase) > first ? total : 0;
}

function placeOf({ phases }: SceneLoop, id: string): number {
  return phases.findIndex((beat) => beat.id === id);
}

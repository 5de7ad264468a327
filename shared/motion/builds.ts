// What a slide shows at which click. A build is one step of one box, or of one of its parts; builds that follow a click by
// themselves belong to it.
import type { MotionStep } from './steps.ts';

export interface Build<Key> {
  key: Key;
  step: MotionStep;
  /** The paragraph that it is about, for a box whose paragraphs play one after another. */
  part: number | null;
  /** How many of them the box has. */
  parts: number;
  start: MotionStep['start'];
}

/** `partsOf` answers how many paragraphs a box has; with fewer than two, the box plays whole. */
export function buildsOf<Key>(
  sequence: readonly { key: Key; step: MotionStep }[],
  partsOf: (key: Key) => number,
): Build<Key>[] {
  return sequence.flatMap(({ key, step }): Build<Key>[] => {
    const parts = step.byParagraph ? partsOf(key) : 1;
    if (parts < 2) return [{ key, step, part: null, parts: 1, start: step.start }];
    const next = step.start === 'click' ? 'click' : 'after';
    return Array.from({ length: parts }, (_, part) => {
      return { key, step, part, parts, start: part ? next : step.start };
    });
  });
}

/** The end of the builds that play together with the one at `from`. */
export function endOfClick(builds: readonly Pick<Build<unknown>, 'start'>[], from: number): number {
  const next = builds.findIndex(({ start }, index) => index > from && start === 'click');
  return next < 0 ? builds.length : next;
}

/** When each build of one click begins, in milliseconds after it. */
export function delaysOf(builds: readonly Pick<Build<unknown>, 'start' | 'step'>[]): number[] {
  let begun = 0;
  let ended = 0;
  return builds.map(({ start, step }, index) => {
    if (index && start !== 'with') begun = ended;
    ended = begun + step.duration;
    return begun;
  });
}

// About how long a film will be, before anybody has spoken.
import { spokenSeconds } from '#shared/motion/explainer/timing.ts';
import { splitPhrases } from '#shared/motion/sound/phrases.ts';
import type { Storyboard } from '#shared/motion/video/storyboard.ts';

const AROUND_SECONDS = 1.3;
const GAP_SECONDS = 0.3;
const SHORTEST_SECONDS = 3;

/**
 * Only included scenes count, and a silent one takes the shortest time. A single phrase of 5
 * seconds gives 5 + 0.3 + 1.3 = 6.6; one of 1 second gives 2.6 and is raised to 3.
 */
export function estimateSeconds({ scenes }: Pick<Storyboard, 'scenes'>): number {
  return scenes
    .filter(({ include }) => include)
    .reduce((sum, { narration: { mode, text } }) => {
      const parts = mode === 'silent' ? [] : splitPhrases(text);
      const said = parts.reduce(
        (length, part) => length + ('pause' in part ? part.pause : spokenSeconds(part.text) + GAP_SECONDS),
        0,
      );
      return sum + Math.max(SHORTEST_SECONDS, said + AROUND_SECONDS);
    }, 0);
}

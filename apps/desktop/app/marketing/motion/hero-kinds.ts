// The typed asks above the feed, as a loop that plays while somebody sees it.
import { type RefObject, useMemo } from 'react';
import { prefersReducedMotion } from '../../core/kit/movement/reduced-motion.ts';
import { createLoop, type Loop } from './loop-clock.ts';
import { useLoopLife } from './loop-life.ts';
import { beatAt, buildKindScript, type Ghost, kindGhostAt, kindRestAt } from './typed-asks.ts';

export interface KindSnapshot extends Ghost {
  /** Which ask it is. */
  index: number;
}

/** Under reduced motion the first ask stands there whole. */
export function createKindLoop(
  asks: readonly string[],
  reduced: boolean,
  playTimes?: readonly number[],
): Loop<KindSnapshot> {
  const script = buildKindScript(asks, playTimes);
  const at = (time: number): KindSnapshot => ({
    ...kindGhostAt(script, asks, time),
    index: beatAt(script, time)?.index ?? 0,
  });
  return createLoop({
    total: script.total,
    reduced,
    rest: (time) => kindRestAt(script, time),
    show: (time, _holds, last) => {
      const next = reduced ? { text: asks[0] ?? '', resting: true, index: 0 } : at(time);
      const isSame =
        last && last.text === next.text && last.resting === next.resting && last.index === next.index;
      return isSame ? last : next;
    },
  });
}

/** A new list with the same texts keeps the running loop. */
export function useHeroKinds(
  asks: readonly string[],
  watched: readonly RefObject<Element | null>[],
  playTimes?: readonly number[],
): Loop<KindSnapshot> {
  // biome-ignore lint/correctness/useExhaustiveDependencies: the texts count, not the list.
  const loop = useMemo(
    () => createKindLoop(asks, prefersReducedMotion(), playTimes),
    [asks.join('\u0001'), playTimes?.join(',')],
  );
  useLoopLife(loop, watched);
  return loop;
}

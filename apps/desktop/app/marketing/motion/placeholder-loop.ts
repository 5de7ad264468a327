// The typed placeholder of a field, as a loop. While the person looks at the field, a whole phrase stands there.
import { type RefObject, useMemo } from 'react';
import { prefersReducedMotion } from '../../core/kit/movement/reduced-motion.ts';
import { createLoop, type Loop } from './loop-clock.ts';
import { useLoopLife } from './loop-life.ts';
import {
  placeholderAt,
  placeholderPhraseAt,
  placeholderRestAt,
  placeholderScript,
} from './placeholder-script.ts';
import { withinScript } from './typed-asks.ts';

export interface PlaceholderSnapshot {
  ghost: string;
  resting: boolean;
  suggestion: string;
  /** Which phrase it is. */
  index: number;
  /** The person is looking at the field. */
  held: boolean;
}

export function createPlaceholderLoop(phrases: readonly string[], reduced: boolean): Loop<PlaceholderSnapshot> {
  const script = placeholderScript(phrases);
  /** What is being typed, whole. */
  const wholeAt = (time: number): string => {
    const now = withinScript(time, script.total);
    const at = script.beats.findIndex(({ end }) => end > now);
    return phrases[(at + 1) % phrases.length] ?? '';
  };
  return createLoop({
    total: script.total,
    reduced,
    rest: (time) => placeholderRestAt(script, time),
    show: (time, holds, last) => {
      const held = holds.has('focus') || holds.has('use');
      const now = placeholderAt(script, time);
      const ghost = held && !now.resting ? wholeAt(time) : now.text;
      const resting = now.resting || held;
      const index = held && last ? last.index : placeholderPhraseAt(script, time);
      const isSame =
        last?.ghost === ghost && last.resting === resting && last.index === index && last.held === held;
      return isSame ? last : { ghost, resting, suggestion: '', index, held };
    },
  });
}

/** A new list with the same phrases keeps the running loop. */
export function usePlaceholderLoop(
  phrases: readonly string[],
  watched: RefObject<Element | null>,
): Loop<PlaceholderSnapshot> {
  // biome-ignore lint/correctness/useExhaustiveDependencies: the texts count, not the list.
  const loop = useMemo(() => createPlaceholderLoop(phrases, prefersReducedMotion()), [phrases.join('\u0001')]);
  useLoopLife(loop, [watched]);
  return loop;
}

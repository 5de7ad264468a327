// Presses that come quickly one after the other: by the second one, something else may stand under the pointer.
import { useLayoutEffect, useRef } from 'react';

/** Nobody reads what is new there and presses it in less. */
const READ_MS = 600;

/** Of two quick presses, whether it is the first. Keys count by themselves. */
export const isFirstPress = ({ detail: presses }: { detail: number }): boolean => presses <= 1;

/** Answers whether a press is meant for `what` stands there now, not for what stood there a moment ago. */
export function useMeantPress(what: unknown): () => boolean {
  const first = useRef(true);
  const since = useRef(Number.NEGATIVE_INFINITY);
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is about the change itself.
  useLayoutEffect(() => {
    if (!first.current) since.current = performance.now();
    first.current = false;
  }, [what]);
  return () => performance.now() - since.current >= READ_MS;
}

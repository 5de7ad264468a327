// How a file on its way stands now. What was seen of it stays known when its row gives way to another one.
import { useEffect, useReducer } from 'react';
import { type ArrivalEvent, subscribeArrival } from './bus.ts';
import { type ArrivalState, reduceArrival, WAITING } from './reduce-arrival.ts';

const MOST = 40;

/** By target, the newest last. */
const known = new Map<string, ArrivalState>();

export function useArrival(targetId: string): ArrivalState {
  const [, draw] = useReducer((count: number) => count + 1, 0);
  useEffect(() => {
    const hear = (event: ArrivalEvent): void => {
      const last = known.get(targetId) ?? WAITING;
      // It is fetched once more.
      const before = last.phase === 'failed' && event.is === 'header' ? WAITING : last;
      const now = reduceArrival(before, event);
      if (now === last) return;
      known.delete(targetId);
      known.set(targetId, now);
      if (known.size > MOST) known.delete(known.keys().next().value!);
      draw();
    };
    return subscribeArrival(targetId, hear);
  }, [targetId]);
  return known.get(targetId) ?? WAITING;
}

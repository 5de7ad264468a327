// How a file on its way stands now.
import { useEffect, useReducer } from 'react';
import { subscribeArrival } from './bus.ts';
import { type ArrivalState, reduceArrival, WAITING } from './reduce-arrival.ts';

export function useArrival(targetId: string): ArrivalState {
  const [state, hear] = useReducer(reduceArrival, WAITING);
  useEffect(() => subscribeArrival(targetId, hear), [targetId]);
  return state;
}

import { useLayoutEffect, useState } from 'react';

export interface Rest {
  /** In place of what still waits. `isLeaving`: its component goes before the time has come. */
  soon(work: (isLeaving: boolean) => void): void;
  /** Something else was chosen: what still waits isn't meant any more. */
  drop(): void;
}

/** For what counts only once the person rests on it: a colour picker tells of every shade that the pointer passes over. */
export function useRest(restMs: number): Rest {
  const [{ leave, ...rest }] = useState(() => resting(restMs));
  useLayoutEffect(() => leave, [leave]);
  return rest;
}

function resting(restMs: number): Rest & { leave(): void } {
  let timer = 0;
  let waiting: ((isLeaving: boolean) => void) | null = null;
  const drop = () => {
    clearTimeout(timer);
    waiting = null;
  };
  const end = (isLeaving: boolean) => {
    const work = waiting;
    drop();
    work?.(isLeaving);
  };
  return {
    soon(work) {
      drop();
      waiting = work;
      timer = window.setTimeout(end, restMs, false);
    },
    drop,
    leave: () => end(true),
  };
}

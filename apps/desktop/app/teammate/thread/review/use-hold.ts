// What was swiped is held for a moment, in which it can be taken back.
import { useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { SWIPE_UNDO_MS } from './review-input.ts';

export interface Hold<Thing> {
  held: Thing | null;
  hold(thing: Thing): void;
  /** It is taken back. */
  release(): void;
}

/** `end` gets it when the time is over, or when the person goes elsewhere meanwhile: they have meant it. */
export function useHold<Thing>(end: (thing: Thing) => void): Hold<Thing> {
  const [held, setHeld] = useState<{ thing: Thing } | null>(null);
  const finish = useLatest(() => {
    if (!held) return;
    setHeld(null);
    end(held.thing);
  });
  useEffect(() => {
    if (!held) return;
    const timer = setTimeout(finish, SWIPE_UNDO_MS);
    return () => clearTimeout(timer);
  }, [held, finish]);
  useEffect(() => finish, [finish]);
  return {
    held: held?.thing ?? null,
    hold: (thing) => setHeld({ thing }),
    release: () => setHeld(null),
  };
}

/** Always the same function, which does what the last one given does. */
function useLatest(act: () => void): () => void {
  const latest = useRef(act);
  useLayoutEffect(() => {
    latest.current = act;
  });
  return useCallback(() => latest.current(), []);
}

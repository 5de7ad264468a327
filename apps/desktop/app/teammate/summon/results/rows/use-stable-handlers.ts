import { useLayoutEffect, useRef } from 'react';

type Handler<Given extends unknown[]> = (...given: Given) => void;
type Held<Given extends unknown[]> = { call: Handler<Given>; latest: Handler<Given> };

/**
 * Rows whose handlers stay the same needn't be drawn anew. For each key it gives one caller, which always runs the handler
 * that was given last; those that aren't asked for any more are forgotten.
 */
export function useStableHandlers<Given extends unknown[] = []>(): (
  key: string,
  handler: Handler<Given> | undefined,
) => Handler<Given> | undefined {
  const held = useRef(new Map<string, Held<Given>>());
  const given = new Map<string, Held<Given>>();
  useLayoutEffect(() => {
    held.current = given;
  });
  return (key, handler) => {
    if (!handler) return undefined;
    const one = held.current.get(key) ?? stable(handler);
    one.latest = handler;
    given.set(key, one);
    return one.call;
  };
}

function stable<Given extends unknown[]>(latest: Handler<Given>): Held<Given> {
  const one: Held<Given> = { latest, call: (...given) => one.latest(...given) };
  return one;
}

// The area "nearby", as windows ask it.
import type { AgentCore } from '../agent-core.ts';
import { AgentError } from '../agent-error.ts';
import type { Verbs } from '../areas.ts';
import { makeNearby, type Nearby } from './nearby.ts';

/** One for each agent. */
const made = new WeakMap<AgentCore, Promise<Nearby>>();

/**
 * The promise is put into the map in the same turn, before it settles, so callers that come while
 * makeNearby still works share one Nearby.
 */
export function nearbyOf(core: AgentCore): Promise<Nearby> {
  let nearby = made.get(core);
  if (!nearby) {
    nearby = makeNearby(core);
    made.set(core, nearby);
  }
  return nearby;
}

export async function nearbyVerbs(core: AgentCore): Promise<Verbs> {
  const nearby = await nearbyOf(core);
  return {
    state: nearby.state,
    start: nearby.start,
    stop: nearby.stop,
    search: (given) => nearby.search(textIn(given, 'peer'), textIn(given, 'text')),
    fetch: (given) => nearby.fetch(textIn(given, 'peer'), textIn(given, 'ref')),
    show: (given) => nearby.show(textIn(given, 'savedId')),
  };
}

/**
 * Object() turns null and undefined into an empty object, so a call without arguments ends in
 * BAD_ASK and not in a TypeError, and nothing goes to the other computer.
 */
function textIn(given: unknown, name: string): string {
  const text = (Object(given) as Record<string, unknown>)[name];
  if (typeof text !== 'string') throw new AgentError('BAD_ASK', 400);
  return text;
}

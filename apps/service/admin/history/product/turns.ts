// What people say to the AI partner in chat, and what comes of it. Each message is answered by one AI call.

import { aiCalls } from '../ai-calls.ts';
import { chancesOf, pick } from '../chance-of.ts';
import { eventDays } from '../event-days.ts';
import type { AiCall } from '../events.ts';
import type { ChatTurn, CreateRun } from '../product-events.ts';
import { createRuns } from './create-runs.ts';
import { doerOf } from './doer.ts';

const MINUTE_MS = 60_000;

export const turns = eventDays<ChatTurn>((day) => {
  const builds = new Map(createRuns.on(day).map((run) => [`${run.id}-reply`, run]));
  return aiCalls.on(day).flatMap((call) => {
    if (call.callId !== 'chat.reply' || !call.person) return [];
    const build = builds.get(call.id);
    if (!build) return turnOf(call, call.person, call.at);
    return { ...turnOf(call, call.person, builtAt(build)), id: `turn-${build.id}` };
  });
});

/** Null for a page that was begun and never made: there is nothing to be opened. */
const builtAt = ({ outcome, endedAt }: CreateRun): number | null => (outcome === 'completed' ? endedAt : null);

function turnOf(call: AiCall, person: string, madeAt: number | null): ChatTurn {
  const { id, at, outcome, costUsd, makes } = call;
  const next = chancesOf('turn', id);
  // Most have one thing that they use chat for.
  const own = pick(INTENTS, chancesOf('intent', person)());
  const intent = makes === 'page' ? 'make_page' : next() < 0.6 ? own : pick(INTENTS, next());
  const made = outcome === 'success' ? (makes ?? 'answer') : null;
  const thingAt = made !== null && made !== 'answer' ? madeAt : null;
  const openedAt =
    thingAt !== null && next() < 0.74 ? thingAt + Math.floor((1 + next() * 20) * MINUTE_MS) : null;
  const savedAt = openedAt && next() < 0.58 ? openedAt + Math.floor(next() * 30 * MINUTE_MS) : null;
  return {
    id: `turn-${id}`,
    at,
    ...doerOf(person),
    call: id,
    costUsd,
    intent,
    surface: pick(SURFACES, next()),
    attachment: pick(ATTACHMENTS, next()),
    made,
    openedAt,
    savedAt,
  };
}

const INTENTS = [
  ['write', 24],
  ['rewrite', 16],
  ['explain', 14],
  ['ideas', 11],
  ['summarize', 9],
  ['make_page', 7],
  ['translate', 6],
  ['find_file', 5],
  ['calculate', 3],
  ['picture', 2],
  ['help', 2],
  ['small_talk', 1],
] as const;
const SURFACES = [
  ['panel', 48],
  ['page', 26],
  ['home', 18],
  ['phone', 8],
] as const;
const ATTACHMENTS = [
  ['none', 71],
  ['page', 14],
  ['document', 8],
  ['picture', 5],
  ['sheet', 2],
] as const;

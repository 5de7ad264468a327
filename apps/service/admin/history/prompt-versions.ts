// What is added to the prompts of some calls, such as what earlier pages have taught. It changes every few weeks, and each
// version is known by its hash.
import { chanceOf } from './chance-of.ts';
import { DAY_MS } from './event-days.ts';
import type { AiCall } from './events.ts';

const VERSION_MS = 18 * DAY_MS;
/** One in so many goes without it, to compare. */
const PLAIN_EVERY = 10;

export interface PromptVersion {
  hash: string;
  /** So long is what it adds. */
  tokens: number;
}

const ADDED_TO = ['page.plan', 'chat.file-create', 'chat.element-edit', 'page.verify-repair'];
/** Not all of them change on the same day. By call, with each version once it was worked out, by its period. */
const known = new Map(
  ADDED_TO.map((callId) => {
    const shift = chanceOf('first version', callId) * VERSION_MS;
    return [callId, { shift, versions: new Map<number, PromptVersion>() }];
  }),
);

/** Null for a call whose prompt is never added to. */
export function promptVersionAt(callId: string, at: number): PromptVersion | null {
  const call = known.get(callId);
  if (!call) return null;
  const period = Math.floor((at + call.shift) / VERSION_MS);
  const version = call.versions.get(period) ?? newVersion(chanceOf('prompt version', callId, period));
  call.versions.set(period, version);
  return version;
}

function newVersion(chance: number): PromptVersion {
  const hash = Math.floor(chance * 2 ** 32).toString(16);
  return { hash: hash.padStart(8, '0'), tokens: 180 + Math.floor(chance * 700) };
}

/** Null where nothing was added. */
export function addedTo({ callId, at }: Pick<AiCall, 'callId' | 'at'>): PromptVersion | null {
  return at % PLAIN_EVERY === 0 ? null : promptVersionAt(callId, at);
}

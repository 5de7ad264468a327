// What is added to the prompts of some calls, such as what earlier pages have taught. It changes every few weeks, and each
// version is known by its hash.
import { chanceOf } from './chance-of.ts';
import { DAY_MS } from './event-days.ts';
import type { AiCall } from './events.ts';

const ADDED_TO: ReadonlySet<string> = new Set([
  'page.plan',
  'chat.file-create',
  'chat.element-edit',
  'page.verify-repair',
]);
const VERSION_MS = 18 * DAY_MS;
/** So many go without it, to compare. */
const PLAIN_SHARE = 0.1;

export interface PromptVersion {
  hash: string;
  /** So long is what it adds. */
  tokens: number;
}

/** Null for a call whose prompt is never added to. */
export function promptVersionAt(callId: string, at: number): PromptVersion | null {
  if (!ADDED_TO.has(callId)) return null;
  // Not all of them change on the same day.
  const period = Math.floor((at + chanceOf('first version', callId) * VERSION_MS) / VERSION_MS);
  const chance = chanceOf('prompt version', callId, period);
  const hash = Math.floor(chance * 2 ** 32).toString(16);
  return { hash: hash.padStart(8, '0'), tokens: 180 + Math.floor(chance * 700) };
}

/** Null where nothing was added. */
export function addedTo({ id, callId, at }: AiCall): PromptVersion | null {
  return chanceOf('plain prompt', id) < PLAIN_SHARE ? null : promptVersionAt(callId, at);
}

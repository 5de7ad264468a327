// How often kept answers of the AI were given again, in the last week, and how many are kept.
import type { ResultCache, WipeAnswer } from '#shared/service/admin/switches.ts';
import type { World } from '../../serving/area.ts';
import { callsBetween } from '../generation/all-runs.ts';
import { chanceOf } from '../history/chance-of.ts';
import type { AiCall } from '../history/events.ts';
import { touchedOf } from '../touched.ts';

const WEEK_MS = 7 * 86_400_000;
/** How many answers are kept of each call. */
const BUDGETS: Readonly<Record<string, number>> = {
  'page.plan': 500,
  'page.title': 2000,
  'chat.element-edit': 1000,
  'audio.speech': 200,
};

export function resultCacheAt(world: World, now: number): ResultCache {
  const touched = touchedOf(world);
  const callIds = Object.keys(BUDGETS);
  const asked = Map.groupBy(callsBetween(world, now - WEEK_MS, now), ({ callId }) => callId);
  const counts = callIds.map((callId) => {
    const calls = asked.get(callId) ?? [];
    return [callId, { hit: calls.reduce((sum, call) => sum + timesGivenAgain(call), 0), miss: calls.length }];
  });
  const sizes = callIds.map((callId) => {
    const { wipedAt = 0 } = touched.of(`ai-result-cache/${callId}`) as { wipedAt?: number };
    const kept = (asked.get(callId) ?? []).filter(({ at, outcome }) => at > wipedAt && outcome === 'success');
    const budget = BUDGETS[callId]!;
    return { callId, entries: Math.min(kept.length, budget), budget };
  });
  return { callIds, counts: Object.fromEntries(counts), sizes };
}

/** Of one call, or of all. Null for a call of which nothing is ever kept. */
export function wipeResults(world: World, now: number, callId?: unknown): Required<WipeAnswer> | null {
  const { sizes } = resultCacheAt(world, now);
  const wiped = sizes.filter((size) => callId === undefined || size.callId === callId);
  if (wiped.length === 0) return null;
  for (const size of wiped) touchedOf(world).change(`ai-result-cache/${size.callId}`, { wipedAt: now });
  return { wiped: wiped.map((size) => ({ callId: size.callId, deleted: size.entries })) };
}

const timesGivenAgain = ({ id }: AiCall): number => Math.floor(chanceOf('kept answer', id) * 3);

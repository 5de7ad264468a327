// How often the AI vendors were asked, what came of it, and what they bill for it.
import type { AiCallBucket, AiCallFigures, AiCallGroup } from '#shared/service/admin/generation.ts';
import type { AiCall } from '../history/events.ts';

const HOUR_MS = 3600_000;
const DAY_MS = 24 * HOUR_MS;

/** In hours for a single day, else in days. */
export function callFigures(calls: readonly AiCall[], since: number, now: number): AiCallFigures {
  // A span of exactly 24 hours still goes by hours; anything longer goes by days.
  const step = now - since > DAY_MS ? DAY_MS : HOUR_MS;
  // Buckets begin at full hours or days in UTC, so the first may begin before `since`. From 12:30
  // to 12:30 the next day they start at 12:00, and there are 25 of them.
  const first = Math.floor(since / step) * step;
  const buckets = Array.from({ length: Math.floor((now - first) / step) + 1 }, (_, index): AiCallBucket => {
    return { from: new Date(first + index * step).toISOString(), calls: {}, failed: 0, costUsd: 0 };
  });
  const groups = new Map<string, AiCallGroup>();
  for (const call of calls) {
    const { at, callId, vendor, outcome, fellBack, ms, tokensIn, tokensOut, costUsd } = call;
    // Each call must lie between `first` and `now`. For one outside there is no bucket, and the
    // next line throws.
    const bucket = buckets[Math.floor((at - first) / step)]!;
    bucket.calls[vendor] = (bucket.calls[vendor] ?? 0) + 1;
    bucket.failed += Number(outcome !== 'success');
    bucket.costUsd += costUsd;

    const key = `${callId}\n${vendor}`;
    const group = groups.get(key) ?? newGroup(callId, vendor);
    groups.set(key, group);
    group.calls += 1;
    group.outcomes[outcome] = (group.outcomes[outcome] ?? 0) + 1;
    group.fellBack += Number(fellBack);
    group.ms += ms;
    group.billed += isSpeech(vendor) ? tokensIn : tokensIn + tokensOut;
    group.costUsd += costUsd;
  }
  // Until here `ms` is a sum. A group is made together with its first call, so this never divides
  // by zero.
  const averaged = [...groups.values()].map((group) => ({ ...group, ms: Math.round(group.ms / group.calls) }));
  return { groups: averaged, buckets };
}

/** It bills by the letters that it reads aloud. */
const isSpeech = (vendor: string): boolean => vendor === 'elevenlabs';

function newGroup(callId: string, vendor: string): AiCallGroup {
  const outcomes = { success: 0, error: 0, rate_limit: 0 };
  const unit = isSpeech(vendor) ? 'chars' : 'tokens';
  return { callId, vendor, calls: 0, outcomes, fellBack: 0, ms: 0, billed: 0, unit, costUsd: 0 };
}

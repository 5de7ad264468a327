// What the additions to prompts do: how many calls had them, and how often those failed, beside the ones without.
import type { AugmentationRow } from '#shared/service/admin/switches.ts';
import type { AiCall } from '../history/events.ts';
import { addedTo, promptVersionAt } from '../history/prompt-versions.ts';

/** For each call, version and vendor. Calls that are never added to aren't there. */
export function augmentationRows(calls: readonly AiCall[]): AugmentationRow[] {
  const rows = new Map<string, AugmentationRow>();
  for (const call of calls) {
    const { callId, vendor, at, outcome } = call;
    const version = promptVersionAt(callId, at);
    if (!version) continue;
    const key = [callId, version.hash, vendor].join('\n');
    const row = rows.get(key) ?? {
      callId,
      vendor,
      version: version.hash,
      addedTokens: version.tokens,
      augmented: { calls: 0, failed: 0 },
      plain: { calls: 0, failed: 0 },
    };
    rows.set(key, row);
    const side = addedTo(call) ? row.augmented : row.plain;
    side.calls += 1;
    side.failed += Number(outcome !== 'success');
  }
  return [...rows.values()].sort((a, b) => b.augmented.calls - a.augmented.calls);
}

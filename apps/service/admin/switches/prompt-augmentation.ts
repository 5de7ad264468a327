// What the additions to prompts do: how many calls had them, and how often those failed, beside the ones without.
import type { AugmentationRow } from '#shared/service/admin/switches.ts';
import type { AiCall } from '../history/events.ts';
import { addedTo, type PromptVersion, promptVersionAt } from '../history/prompt-versions.ts';

/** For each call, its versions from the newest on, and each vendor. Calls that are never added to aren't there. */
export function augmentationRows(calls: readonly AiCall[]): AugmentationRow[] {
  const versions = new Map<PromptVersion, { lastAt: number; rows: Map<string, AugmentationRow> }>();
  for (const call of calls) {
    const { callId, vendor, at, outcome } = call;
    const version = promptVersionAt(callId, at);
    if (!version) continue;
    const known = versions.get(version) ?? { lastAt: at, rows: new Map() };
    versions.set(version, known);
    known.lastAt = Math.max(known.lastAt, at);
    const row = known.rows.get(vendor) ?? newRow(callId, vendor, version);
    known.rows.set(vendor, row);
    const side = addedTo(call) ? row.augmented : row.plain;
    side.calls += 1;
    side.failed += Number(outcome !== 'success');
  }
  return [...versions.values()]
    .sort((a, b) => b.lastAt - a.lastAt)
    .flatMap(({ rows }) => [...rows.values()].sort((a, b) => b.augmented.calls - a.augmented.calls))
    .sort((a, b) => a.callId.localeCompare(b.callId));
}

function newRow(callId: string, vendor: string, { hash, tokens }: PromptVersion): AugmentationRow {
  const none = { calls: 0, failed: 0 };
  return { callId, vendor, version: hash, addedTokens: tokens, augmented: { ...none }, plain: { ...none } };
}

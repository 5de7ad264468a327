// Under which key the words for one asked side of an ask stand.
import type { AskScope } from '#shared/teammate/records/asks.ts';

export interface StatusRow {
  stage: string;
  /** Null where the row stands for the whole team. */
  targetId: string | null;
  /** Of a file that is arriving, where it is known. */
  percent: number | null;
}

/** Said in the same words whoever was asked. */
const SHARED: ReadonlySet<string> = new Set(['declined', 'expired', 'cancelled']);

export function statusKey(scope: AskScope, { stage, targetId, percent }: StatusRow): string {
  const begin = 'teammate.thread.status.';
  if (SHARED.has(stage)) return begin + stage;
  const of = scope === 'self' ? 'self.' : scope === 'team' && targetId === null ? 'team.' : '';
  // One's own computers answer by themselves.
  const told = scope === 'self' && stage === 'byhand' ? 'searching' : stage;
  return `${begin}${of}${told}${told === 'arriving' && percent !== null ? 'Pct' : ''}`;
}

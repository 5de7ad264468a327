// What a teacher is told when seats of the grading panel have failed.
import type { FailedSeat } from '#shared/responses/grading.ts';

export interface SeatFailureNote {
  /** Of the text, which takes the count. */
  key: string;
  count: number;
  /** Asking the panel once more may help. */
  canRegrade: boolean;
}

export function seatFailureNote(failed: readonly FailedSeat[], isPartial: boolean): SeatFailureNote | null {
  const count = failed.length;
  if (count === 0) return null;
  const kinds = new Set(failed.map(kindOf));
  const kind = kinds.size === 1 ? [...kinds][0]! : 'error';
  if (kind === 'refused' && !isPartial)
    return { key: 'publish.gradeSeatsAllUnavailable', count, canRegrade: false };
  if (!isPartial) return null;
  return { key: TEXTS[kind][count === 1 ? 0 : 1], count, canRegrade: kind !== 'refused' };
}

type FailureKind = 'refused' | 'cancelled' | 'error';

const TEXTS: Record<FailureKind, readonly [one: string, many: string]> = {
  refused: ['publish.gradeSeatUnavailableOne', 'publish.gradeSeatUnavailableMany'],
  cancelled: ['publish.gradeSeatStoppedOne', 'publish.gradeSeatStoppedMany'],
  error: ['publish.gradeSeatFailedOne', 'publish.gradeSeatFailedMany'],
};

function kindOf({ kind }: FailedSeat): FailureKind {
  return kind === 'refused' || kind === 'cancelled' ? kind : 'error';
}

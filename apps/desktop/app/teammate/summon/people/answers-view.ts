// What has become of an ask: who said yes, and who is still to answer.
import type { TeammateAsk, TeammateTarget } from '#shared/teammate/records/asks.ts';

/**
 * The stacked rows of those who wait come in this order, because answersView maps over this list.
 */
const WAITING = ['looking', 'no-answer', 'settled'] as const;
export type WaitingState = (typeof WAITING)[number];

export type AnswerRow =
  | { kind: 'yes'; target: TeammateTarget; arrived: boolean }
  | { kind: 'wait'; state: WaitingState; targets: TeammateTarget[] };

export interface AnswersView {
  rows: AnswerRow[];
  yes: number;
  of: number;
  /** It is over, and nobody said yes. */
  closedEmpty: boolean;
  /**
   * The target whose yes has the earliest decidedAt, or null without a yes.
   */
  firstYesId: string | null;
}

/** From so many people on, those who wait share a row for each state. */
const STACK_FROM = 4;

export function answersView({ scope, status, targets }: TeammateAsk): AnswersView {
  // A missing or unreadable time parses to NaN and becomes Infinity, so that target sorts last.
  const decided = ({ decidedAt }: TeammateTarget) => Date.parse(decidedAt ?? '') || Infinity;
  // Two undated targets give Infinity - Infinity, which is NaN; the 0 makes it a tie, and they
  // keep their given order. The filter has already made a new array, so sorting leaves the ask's
  // own targets as they were.
  const yes = targets.filter(isYes).sort((a, b) => decided(a) - decided(b) || 0);
  const isOver = status !== 'OPEN';
  // Once the ask is over with a yes, even a target still marked 'waiting' counts as settled.
  const waits = targets
    .filter((target) => !isYes(target))
    .map((target) => ({
      target,
      state: yes.length > 0 && isOver ? ('settled' as const) : waitingState(target),
    }));
  // Those who said yes count, too: of four targets with three yes, the last one still gets a
  // stacked row.
  const isStacked = scope === 'team' || targets.length >= STACK_FROM;
  const waitRows: AnswerRow[] = isStacked
    ? WAITING.map((state) => ({
        kind: 'wait' as const,
        state,
        targets: waits.filter((one) => one.state === state).map(({ target }) => target),
      })).filter((row) => row.targets.length > 0)
    : waits.map(({ target, state }) => ({ kind: 'wait', state, targets: [target] }));
  return {
    rows: [
      ...yes.map((target) => ({ kind: 'yes' as const, target, arrived: target.status === 'sent' })),
      ...waitRows,
    ],
    yes: yes.length,
    of: targets.length,
    closedEmpty: isOver && yes.length === 0,
    firstYesId: yes[0]?.id ?? null,
  };
}

function isYes({ status }: TeammateTarget): boolean {
  return status === 'arriving' || status === 'sent';
}

function waitingState({ status, delivered }: TeammateTarget): WaitingState {
  if (status !== 'waiting') return 'settled';
  return delivered ? 'looking' : 'no-answer';
}

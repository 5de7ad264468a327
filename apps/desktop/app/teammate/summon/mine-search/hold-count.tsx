// Counts down while a send can still be undone.
import type { ReactNode } from 'react';
import { useNow } from '../../../core/kit/use-now.ts';
import type { Translate } from '../../../core/words/translate.ts';

const HOLD_MS = 5000;
const TICK_MS = 250;

export function undoSecondsLeft(heldAt: number, now: number): number {
  // Rounds up, so 100 ms after `heldAt` it still says 5, at 4001 ms it says 1, and 0 comes only
  // when all five seconds are over. Any later time stays at 0.
  return Math.max(0, Math.ceil((heldAt + HOLD_MS - now) / 1000));
}

export function HoldCount({ t, heldAt }: { t: Translate; heldAt: number }): ReactNode {
  const now = useNow(TICK_MS);
  return (
    <span aria-hidden="true">
      {t('teammate.mine.send.secondsLeft', { count: String(undoSecondsLeft(heldAt, now)) })}
    </span>
  );
}

// What was pressed on a file of a drive that wasn't there is done once the drive is back, unless that takes too long.
import { useCallback, useEffect, useRef } from 'react';
import type { FindRow } from '#shared/asks/records/find-row.ts';
import { errCode } from '#shared/crypto/err-code.ts';
import type { DriveFacts } from '#shared/teammate/records/drive-facts.ts';
import type { Translate } from '../../../core/words/translate.ts';

export interface KeptPress {
  drive: string;
  ref: string;
  /** In milliseconds. */
  at: number;
  /** Does what was pressed. */
  act(): void;
}

export type KeepPress = (press: Omit<KeptPress, 'at'>) => void;

export const PRESS_WAIT_MS = 10 * 60_000;

/** Only the newest is done: the others of that drive are dropped. */
export function pressesDue<Press extends Pick<KeptPress, 'drive' | 'at'>>(
  waiting: readonly Press[],
  back: readonly string[],
  now: number,
): { due: Press[]; still: Press[] } {
  const fresh = waiting.filter(({ at }) => now - at <= PRESS_WAIT_MS);
  const isBack = ({ drive }: Press) => back.includes(drive);
  const due = fresh.filter(isBack).sort((a, b) => b.at - a.at);
  return { due: due.slice(0, 1), still: fresh.filter((press) => !isBack(press)) };
}

export function useKeptPresses(drives: DriveFacts | undefined): KeepPress {
  const waiting = useRef<KeptPress[]>([]);
  const back = drives?.back;
  useEffect(() => {
    if (!back) return;
    const { due, still } = pressesDue(waiting.current, back, Date.now());
    waiting.current = still;
    for (const press of due) press.act();
  }, [back]);
  return useCallback((press) => void waiting.current.push({ ...press, at: Date.now() }), []);
}

/** Says that what has failed is done later. Null where it isn't the drive that is missing: nothing is kept then. */
export function keepWhileAway(
  error: unknown,
  row: FindRow | undefined,
  { t, keepPress, act }: { t: Translate; keepPress: KeepPress; act(): void },
): string | null {
  if (!row?.drive || errCode(error) !== 'DRIVE_OFFLINE') return null;
  const { ref, name, drive } = row;
  keepPress({ drive, ref, act });
  return t('teammate.drives.opensOnceBack', { name, drive });
}

// The time that an ask has named and none of the files is from. It is said above those that come closest.
import type { RowCut } from '#shared/asks/records/find-row.ts';
import type { FoundFile } from '../agent-core.ts';
import { isMadeThen } from './asked-time.ts';
import type { UnderstoodAsk } from './understood-ask.ts';

export type MissedTime = Pick<RowCut, 'missed' | 'missedWhen'>;

/** Null where one of them may be from it. */
export function missedTime(
  { times, timeSaid }: Pick<UnderstoodAsk, 'times' | 'timeSaid'>,
  rows: readonly FoundFile[],
): MissedTime | null {
  const isOther = ({ checks, shotAt, modifiedAt }: FoundFile): boolean => {
    const [takenMs, mtimeMs] = [Date.parse(shotAt ?? ''), Date.parse(modifiedAt ?? '')];
    return checks !== undefined || (takenMs > 0 && !isMadeThen({ takenMs, mtimeMs }, times, 0));
  };
  if (times.length === 0 || rows.length === 0 || !rows.every(isOther)) return null;
  return { missed: 'time', ...(timeSaid && { missedWhen: timeSaid }) };
}

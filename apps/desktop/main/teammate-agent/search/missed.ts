// What an ask has named and none of the files has: a kind, a time, a length or a device. It is said above those that come
// closest.
import type { RowCut } from '#shared/asks/records/find-row.ts';
import type { FoundFile } from '../agent-core.ts';
import { isMadeThen } from './asked-time.ts';
import type { FileIndex } from './file-index.ts';
import { wordsOf } from './index-words.ts';
import { hasAttributes, wantedKinds } from './narrowed.ts';
import type { UnderstoodAsk } from './understood-ask.ts';

export type Missed = Pick<RowCut, 'missed' | 'missedWhen' | 'missedKind'>;

/** As the screens name them, where the asks do otherwise. */
const SHOWN_AS: Readonly<Record<string, string>> = { image: 'photo', recording: 'audio' };

/** `rows` are the best ones. Null where one of them may have all of it. */
export function missedIn(index: FileIndex, ask: UnderstoodAsk, rows: readonly FoundFile[]): Missed | null {
  if (rows.length === 0) return null;
  return missedKind(ask, rows) ?? missedTime(ask, rows) ?? missedRest(index, ask, rows);
}

function missedKind(ask: UnderstoodAsk, rows: readonly FoundFile[]): Missed | null {
  const kinds = wantedKinds(ask);
  if (kinds.length === 0 || rows.some(({ kind = '' }) => kinds.includes(kind))) return null;
  const [said = ''] = ask.asked.constraints.kinds.length > 0 ? ask.asked.constraints.kinds : ask.kinds;
  return { missed: 'kind', missedKind: SHOWN_AS[said] ?? said };
}

function missedTime({ times, timeSaid }: UnderstoodAsk, rows: readonly FoundFile[]): Missed | null {
  const isOther = ({ checks, shotAt, modifiedAt }: FoundFile): boolean => {
    const [takenMs, mtimeMs] = [Date.parse(shotAt ?? ''), Date.parse(modifiedAt ?? '')];
    return checks !== undefined || (takenMs > 0 && !isMadeThen({ takenMs, mtimeMs }, times, 0));
  };
  if (times.length === 0 || !rows.every(isOther)) return null;
  return { missed: 'time', ...(timeSaid && { missedWhen: timeSaid }) };
}

function missedRest(index: FileIndex, ask: UnderstoodAsk, rows: readonly FoundFile[]): Missed | null {
  const files = index.byRefs(rows.map(({ ref }) => ref));
  const measured = index.measured();
  if (files.length > 0 && !files.some((file) => hasAttributes(ask, file, measured.get(file.id)!)))
    return { missed: 'attribute' };
  // The last word may go on, and what a picture shows has no words.
  const typed = wordsOf(ask.text).at(-1);
  const isNamed = ask.words.some((word) => word !== typed);
  return isNamed && rows.every(({ why = [] }) => why.length === 0) ? { missed: 'absent' } : null;
}

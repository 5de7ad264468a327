// Searches by words alone on a phone whose program reads no filters: once for the ask's words, and once for each stretch of
// time that it names.
import { type AskCell, cellText } from '../asks/cell-text.ts';
import { deviceTzMinAt, type PhoneAsk } from '../asks/read-phone-ask.ts';
import type { PhoneHit } from '../native/photo-records.ts';

/** It answers slowly. */
export const OLD_SHELL_CAP: Record<'ios' | 'android', number> = { ios: 60, android: 60 };
const MOST_CELLS = 6;

export interface OldShellAnswer {
  hits: PhoneHit[];
  /** There may be others. */
  partial: boolean;
  /** All that lies in the library was looked at. */
  whole: boolean;
}

export async function askOldShell(
  search: (text: string, max: number) => Promise<PhoneHit[]>,
  ask: PhoneAsk,
  now: number,
  cap: number,
  isAlive: () => boolean,
): Promise<OldShellAnswer> {
  const texts = new Set([ask.text, ...cellsOf(ask, now).map((cell) => cellText(ask, cell))]);
  const found = new Map<string, PhoneHit>();
  let isCut = false;
  for (const text of texts) {
    if (!isAlive()) break;
    const hits = await search(text, cap);
    isCut ||= hits.length >= cap;
    for (const hit of hits) if (!found.has(hit.id)) found.set(hit.id, hit);
  }
  return { hits: [...found.values()], partial: isCut, whole: !isCut };
}

function cellsOf({ wire: { months = [], windows = [] } }: PhoneAsk, now: number): AskCell[] {
  const cells = windows.map(([from, to]): AskCell => {
    const ys = new Set<number>();
    const ms = new Set<number>();
    const wall = (instant: number): Date => new Date(instant + deviceTzMinAt(instant) * 60_000);
    const last = wall(Math.min(to, now));
    const day = wall(from);
    // An open start names no years.
    if (last.getUTCFullYear() - day.getUTCFullYear() > MOST_CELLS) return { ys: [], ms: [] };
    day.setUTCDate(1);
    for (; day <= last; day.setUTCMonth(day.getUTCMonth() + 1)) {
      ys.add(day.getUTCFullYear());
      ms.add(day.getUTCMonth() + 1);
    }
    return { ys: [...ys], ms: ms.size < 12 ? [...ms] : [] };
  });
  if (months.length > 0) cells.push({ ys: [], ms: months });
  return cells.filter(({ ys, ms }) => ys.length + ms.length > 0).slice(0, MOST_CELLS);
}

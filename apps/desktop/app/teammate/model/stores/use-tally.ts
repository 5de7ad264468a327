// A phone and a browser count a few uses a day themselves: how often somebody searches and finds, never what. The counts
// stay here until the day is over, and travel as whole numbers. A computer's own program counts for itself.
import { hasAnalyticsConsent } from '../../../core/consent/cookies.ts';
import { isBrowser } from '../../../core/host/host.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { USE_TALLY_KEY as STORE_KEY } from '../../../core/session/kept-of-person.ts';
import { quietStorage } from './quiet-storage.ts';
import { type DayCounts, mergeCounts, parseTally, type Tally, type UseKey } from './use-report.ts';

export interface TallyStorage {
  get(): string | null;
  set(text: string): void;
  remove(): void;
}

/** Days that nobody could be told of are forgotten after a month. */
const DAYS_MAX = 31;

/** What can't be stored isn't counted. */
export function localTallyStorage(): TallyStorage {
  const { clear: remove, ...kept } = quietStorage(STORE_KEY);
  return { ...kept, remove };
}

export function tallyUse(name: UseKey): void {
  if (isCounting()) mergeUse(dayOf(new Date()), { [name]: 1 });
}

/** Whether uses are counted here at the moment. */
export function isCounting(storage: TallyStorage = localTallyStorage()): boolean {
  return countingAllowed() && !parseTally(storage.get()).off;
}

export function mergeUse(day: string, counts: DayCounts, storage: TallyStorage = localTallyStorage()): void {
  const tally = parseTally(storage.get());
  const days = { ...tally.days, [day]: mergeCounts(tally.days[day], counts) };
  const kept = Object.entries(days)
    .sort(([a], [b]) => (a < b ? -1 : 1))
    .slice(-DAYS_MAX);
  save({ ...tally, days: Object.fromEntries(kept) }, storage);
}

/** The person's switch, for a host that has no program of its own. Off erases what was counted. */
export const useCounts = {
  get: async () => ({ available: countingAllowed(), on: isCounting() }),
  async set(on: boolean) {
    save(on ? { ...parseTally(localTallyStorage().get()), off: undefined } : { v: 1, off: true, days: {} });
    return useCounts.get();
  },
};

/** Tells of each day that is over, once. What the service refuses is dropped; what doesn't get through waits. */
export async function reportDays(
  send: (day: string, counts: DayCounts) => Promise<unknown>,
  storage: TallyStorage = localTallyStorage(),
): Promise<void> {
  if (!isCounting(storage)) return;
  const today = dayOf(new Date());
  for (const [day, counts] of Object.entries(parseTally(storage.get()).days)) {
    if (day >= today) continue;
    try {
      if (Object.keys(counts).length > 0) await send(day, counts);
    } catch (error) {
      const { status } = Object(error) as { status?: number };
      log.warn('[tm-use] day not reported', { status });
      if (!status || status < 400 || status >= 500 || status === 408 || status === 429) return;
    }
    const { [day]: _, ...days } = parseTally(storage.get()).days;
    save({ ...parseTally(storage.get()), days }, storage);
  }
}

function countingAllowed(): boolean {
  return isBrowser() && hasAnalyticsConsent();
}

function save(tally: Tally, storage: TallyStorage = localTallyStorage()): void {
  if (!tally.off && Object.keys(tally.days).length === 0) storage.remove();
  else storage.set(JSON.stringify(tally));
}

/** In the person's own time. */
function dayOf(date: Date): string {
  const two = (number: number) => String(number).padStart(2, '0');
  return `${date.getFullYear()}-${two(date.getMonth() + 1)}-${two(date.getDate())}`;
}

const log = createLogger('TeammateUse');

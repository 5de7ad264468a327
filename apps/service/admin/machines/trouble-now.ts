import type { Trouble } from '../history/events.ts';
import { historyUntil } from '../history/history.ts';

/** No trouble lasts longer. */
const LONGEST_MS = 3600_000;

/** The one that lasts at this moment. */
export function troubleNow(now: number, hits: Trouble['hits']): Trouble | undefined {
  const lately = historyUntil(now).troubles(now - LONGEST_MS);
  return lately.find((trouble) => trouble.hits === hits && now < trouble.to);
}

/** While all of its connections are taken, nobody reaches the database, and nobody can measure it either. */
export function databaseOutage(now: number): Trouble | undefined {
  const trouble = troubleNow(now, 'database');
  return trouble?.signature.startsWith('POOL_EXHAUSTED') ? trouble : undefined;
}

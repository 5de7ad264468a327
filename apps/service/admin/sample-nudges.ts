// Tells the staff at once when something of the sample past has just failed, as long as one of them is there.
import type { World } from '../serving/area.ts';
import { historyUntil } from './history/history.ts';

const EVERY_MS = 5000;

/** Answers the function that ends it. */
export function nudgeForSamples({ hasOperators, tellOperators }: World): () => void {
  let last = Date.now();
  const timer = setInterval(() => {
    const now = Date.now();
    const since = last + 1;
    last = now;
    if (!hasOperators()) return;
    const past = historyUntil(now);
    if (past.troubles(since).length > 0) tellOperators('alert');
    else if (past.requests(since).some(({ trouble }) => trouble)) tellOperators('error');
  }, EVERY_MS).unref();
  return () => clearInterval(timer);
}

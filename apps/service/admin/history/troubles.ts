// When more fails than usual: a vendor's limit in each afternoon, a bad release on Tuesdays, and some minutes of each half
// hour, so that whoever watches sees an alert come and go.
import { chancesOf } from './chance-of.ts';
import { DAY_MS, type Day, eventDays, inOrder } from './event-days.ts';
import type { Trouble } from './events.ts';

const MINUTE_MS = 60_000;
const HOUR_MS = 60 * MINUTE_MS;
const TUESDAY = 2;

const SIGNATURES: Record<Trouble['hits'], readonly string[]> = {
  vendor: ['VENDOR_RATE_LIMIT: the vendor answered 429', 'VENDOR_TIMEOUT: no answer within 60 s'],
  release: ["TypeError: Cannot read properties of undefined (reading 'blocks')"],
  database: ['POOL_EXHAUSTED: no connection within 5 s', 'DEADLOCK: two saves waited for each other'],
};

/** In order of their beginnings, which are their `at`, too. */
export const troubles = eventDays<Trouble & { at: number }>((day) => {
  const next = chancesOf('troubles', day.date);
  const found = [trouble(day, 13 * HOUR_MS + next() * 3 * HOUR_MS, 25 + next() * 20, 'vendor', next())];
  if (new Date(day.from).getUTCDay() === TUESDAY)
    found.push(trouble(day, 10 * HOUR_MS + next() * HOUR_MS, 50, 'release', next()));
  const kinds = ['vendor', 'database', 'release'] as const;
  for (let slot = 0; slot < DAY_MS; slot += HOUR_MS / 2) {
    const kind = kinds[Math.floor(next() * kinds.length)]!;
    found.push(trouble(day, slot + next() * 22 * MINUTE_MS, 6, kind, next()));
  }
  return inOrder(found);
});

function trouble(
  { date, from }: Day,
  after: number,
  minutes: number,
  hits: Trouble['hits'],
  chance: number,
): Trouble & { at: number } {
  const at = Math.floor(from + after);
  const signatures = SIGNATURES[hits];
  return {
    id: `trouble-${date}-${Math.floor(after / MINUTE_MS)}-${hits}`,
    at,
    from: at,
    to: Math.floor(at + minutes * MINUTE_MS),
    hits,
    signature: signatures[Math.floor(chance * signatures.length)]!,
  };
}

/** The one that something meets at this moment of the day. */
export function troubleAt(day: Day, time: number, hits: readonly Trouble['hits'][]): Trouble | undefined {
  return troubles.on(day).find((one) => one.from <= time && time < one.to && hits.includes(one.hits));
}

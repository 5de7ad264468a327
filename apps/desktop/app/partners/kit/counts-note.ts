import type { CountsMeta } from '#shared/service/partners/affiliates.ts';

const DAY: Intl.DateTimeFormatOptions = { day: 'numeric', month: 'short', timeZone: 'UTC' };

/** From which day a set of counts has everybody in it. Null where nothing is to be said. */
export function countsNote({ countsSince, source }: CountsMeta): string | null {
  if (!/^\d{4}-\d\d-\d\d$/.test(countsSince ?? '')) return null;
  const since = new Date(`${countsSince}T00:00:00Z`);
  if (Number.isNaN(since.getTime())) return null;
  const day = since.toLocaleDateString('en-GB', DAY);
  return source === 'everyone'
    ? `Counts: everyone since ${day}`
    : `Counts: only those who allowed analytics; everyone from ${day}`;
}

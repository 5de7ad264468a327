// What the phone has found, held to the ask: filtered once more, with the reasons that the filters give, in the order and
// number that were asked for. An older program overlooks filters.
import { deviceTzMinAt, isDated, type PhoneAsk } from '../asks/read-phone-ask.ts';
import type { PhoneAskWire, PhoneHit, TimeWindow } from '../native/photo-records.ts';

/**
 * Filters, prefers, tags, sorts and cuts, in that order. The cut has to come last: of "v-, p9, v2,
 * v5, v3", the three newest videos are v5, v3 and v2 only because sorting came first.
 */
export function applyPhoneAsk(
  hits: readonly PhoneHit[],
  { text, wire, primary, count }: Pick<PhoneAsk, 'text' | 'wire' | 'primary' | 'count'>,
  tzMinAt: (instant: number) => number = deviceTzMinAt,
): PhoneHit[] {
  const { kinds, windows, sort } = wire;
  const fitting = hits.filter(
    (hit) =>
      (!kinds || kinds.includes(kindOf(hit))) &&
      isInMonths(hit, wire.months, tzMinAt) &&
      isAsLong(hit, wire.dur) &&
      (!windows || isWithin(hit, windows)),
  );
  // Preferred times narrow the hits only if something lies in them; otherwise all that fit remain.
  const preferred = fitting.filter((hit) => isWithin(hit, primary));
  // The kind counts as a reason only when the ask has no words of its own.
  const reasons = [...(isDated(wire) ? ['date'] : []), ...(!text && kinds ? ['kind'] : [])];
  const tagged = (preferred.length > 0 ? preferred : fitting).map((hit) => withWhy(hit, reasons));
  const sorted = sort ? sortedBy(tagged, sort) : tagged;
  return count === null ? sorted : sorted.slice(0, count);
}

/** What its words have found in the windows first, then all else that lies in them, then the other words' hits. */
export function mergeOccasion(
  wordHits: readonly PhoneHit[],
  takenHits: readonly PhoneHit[],
  windows: readonly TimeWindow[],
): PhoneHit[] {
  const both = wordHits.filter((hit) => isWithin(hit, windows));
  const known = new Set(both.map(({ id }) => id));
  // The filter has made a new array, so sorting it in place leaves the caller's hits as they were.
  const taken = takenHits
    .filter((hit) => !known.has(hit.id) && isWithin(hit, windows))
    .sort((a, b) => (b.takenAt ?? 0) - (a.takenAt ?? 0));
  const others = wordHits.filter((hit) => !isWithin(hit, windows));
  return [...[...both, ...taken].map((hit) => withWhy(hit, ['date'])), ...others];
}

function kindOf({ kind, screenshot }: PhoneHit): NonNullable<PhoneAskWire['kinds']>[number] {
  return kind === 'video' ? 'video' : screenshot ? 'screenshot' : 'photo';
}

function isWithin({ takenAt }: PhoneHit, windows: readonly TimeWindow[]): boolean {
  // Both ends belong to the window. A hit without a date lies in none, and an empty list of
  // windows holds nothing.
  return takenAt !== null && windows.some(([from, to]) => takenAt >= from && takenAt <= to);
}

function isInMonths(
  { takenAt }: PhoneHit,
  months: PhoneAskWire['months'],
  tzMinAt: (instant: number) => number,
): boolean {
  if (!months) return true;
  if (takenAt === null) return false;
  // Shifts the instant by the device's offset and then reads it as UTC, which gives the month on
  // the device's clock. 20:00 UTC on 31 May with 420 minutes becomes 03:00 on 1 June, so 6; the
  // months of a Date start at 0.
  return months.includes(new Date(takenAt + tzMinAt(takenAt) * 60_000).getUTCMonth() + 1);
}

function isAsLong({ kind, duration }: PhoneHit, dur: PhoneAskWire['dur']): boolean {
  if (!dur) return true;
  // A photo never fits an ask for a length, nor does a video whose length isn't known.
  if (kind !== 'video' || typeof duration !== 'number') return false;
  // Both limits are exclusive, and a missing one leaves its side open.
  return duration > (dur.gt ?? -Infinity) && duration < (dur.lt ?? Infinity);
}

function withWhy(hit: PhoneHit, reasons: readonly string[]): PhoneHit {
  const why = [...new Set([...hit.why, ...reasons])];
  // Gives back the same hit when no reason is new, and otherwise a copy, so the caller's hits are
  // not changed.
  return why.length === hit.why.length ? hit : { ...hit, why };
}

/** Those without the value come last in each order. */
function sortedBy(hits: readonly PhoneHit[], sort: NonNullable<PhoneAskWire['sort']>): PhoneHit[] {
  const isLength = sort === 'longest' || sort === 'shortest';
  const isFalling = sort === 'longest' || sort === 'newest';
  const last = isFalling ? -Infinity : Infinity;
  const value = ({ takenAt, duration }: PhoneHit): number => (isLength ? duration : takenAt) ?? last;
  return hits.toSorted((a, b) => {
    const [one, other] = isFalling ? [value(b), value(a)] : [value(a), value(b)];
    // Two hits without the value are both infinite, and their difference would be NaN. Comparing
    // first makes them equal, and they keep their order.
    return one === other ? 0 : one - other;
  });
}

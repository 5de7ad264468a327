// When somebody can still come: the free times of the next two weeks, and taking one of them.
import { zoneTzMin } from '#shared/asks/time/zones.ts';
import type { BookingCard, BookingWish, CardService } from '#shared/service/booking.ts';
import { cellCapacity, clockTime, minutesOf, type Slot, slotsOfDay } from '#shared/service/booking-hours.ts';
import { type Booking, rulesOf } from './bookings.ts';

export const DAYS_AHEAD = 14;

export function cardOf(booking: Booking, now: Date): BookingCard {
  const { name, profile, timeZone, services } = booking;
  // Most services take equally long, and each day has many minutes.
  const known = new Map<number, CardService['days']>();
  const daysFor = (minutes: number) => {
    const days = known.get(minutes) ?? freeDays(booking, minutes, now);
    known.set(minutes, days);
    return days;
  };
  return {
    name,
    timeZone,
    depositCents: profile.depositEnabled ? (profile.depositAmountCents ?? null) : null,
    services: services.map(({ name, durationMinutes, priceCents }): CardService => {
      const days = daysFor(durationMinutes);
      return { name, durationMinutes, ...(priceCents !== undefined && { priceCents }), days };
    }),
  };
}

/** Whether exactly this was booked before, by a wish whose reply was lost. */
export function isBooked({ taken }: Booking, { id, service, date, time, name }: BookingWish): boolean {
  const start = minutesOf(time);
  return taken.some(
    (one) =>
      id &&
      one.id === id &&
      one.service === service &&
      one.date === date &&
      one.start === start &&
      one.name === name,
  );
}

/** Answers whether the time was still free. What the same wish has booked before is given back for it. */
export function takeTime(booking: Booking, wish: BookingWish, now: Date): boolean {
  const before = booking.taken;
  booking.taken = before.filter(({ id }) => !id || id !== wish.id);
  const isTaken = takeFreeTime(booking, wish, now);
  if (!isTaken) booking.taken = before;
  return isTaken;
}

function takeFreeTime(booking: Booking, wish: BookingWish, now: Date): boolean {
  const service = booking.services.find(({ name }) => name === wish.service);
  if (!service) return false;
  const day = freeDays(booking, service.durationMinutes, now).find(({ date }) => date === wish.date);
  if (!day?.times.includes(wish.time)) return false;
  const start = minutesOf(wish.time);
  const slots = slotsOfDay(rulesOf(booking), weekdayOf(wish.date), service.durationMinutes);
  const slot = slots.find((one) => one.start === start)!;
  booking.taken.push({
    service: service.name,
    date: wish.date,
    ...slot,
    name: wish.name,
    ...(wish.id && { id: wish.id }),
  });
  return true;
}

function freeDays(booking: Booking, minutes: number, now: Date): CardService['days'] {
  const rules = rulesOf(booking);
  const [today, clock] = wallClock(now, booking.timeZone);
  const days = Array.from({ length: DAYS_AHEAD }, (_, after) => {
    const date = dayAfter(today, after);
    const weekday = weekdayOf(date);
    const free = slotsOfDay(rules, weekday, minutes).filter(
      (slot) =>
        (after > 0 || slot.start > clock) &&
        takenAtOnce(booking, date, slot) < cellCapacity(rules, weekday, slot),
    );
    return { date, times: free.map(({ start }) => clockTime(start)) };
  });
  return days.filter(({ times }) => times.length > 0);
}

/** How many are there at the fullest moment of a slot. */
function takenAtOnce({ taken }: Booking, date: string, { start, end }: Slot): number {
  const others = taken.filter((one) => one.date === date && one.start < end && one.end > start);
  const moments = [start, ...others.map((one) => Math.max(start, one.start))];
  return Math.max(...moments.map((at) => others.filter((one) => one.start <= at && one.end > at).length));
}

/** The date and the minutes after midnight that a clock on the wall there shows. */
function wallClock(now: Date, timeZone: string): [date: string, minutes: number] {
  const there = new Date(now.getTime() + (zoneTzMin(now.getTime(), timeZone) ?? 0) * 60_000);
  return [there.toISOString().slice(0, 10), there.getUTCHours() * 60 + there.getUTCMinutes()];
}

/** From 0, Sunday. */
const weekdayOf = (date: string): number => new Date(`${date}T00:00Z`).getUTCDay();

export function dayAfter(date: string, days: number): string {
  const later = new Date(`${date}T00:00Z`);
  later.setUTCDate(later.getUTCDate() + days);
  return later.toISOString().slice(0, 10);
}

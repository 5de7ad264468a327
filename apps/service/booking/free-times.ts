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
  const there = thereByMinute(booking);
  const daysFor = (minutes: number) => {
    const days = known.get(minutes) ?? freeDays(booking, there, minutes, now);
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
  const there = thereByMinute(booking);
  const day = freeDays(booking, there, service.durationMinutes, now).find(({ date }) => date === wish.date);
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

/** How many are there in each minute after midnight, by the day. */
type ThereByMinute = ReadonlyMap<string, readonly number[]>;

function freeDays(booking: Booking, there: ThereByMinute, minutes: number, now: Date): CardService['days'] {
  const rules = rulesOf(booking);
  const [today, clock] = wallClock(now, booking.timeZone);
  const days = Array.from({ length: DAYS_AHEAD }, (_, after) => {
    const date = dayAfter(today, after);
    const weekday = weekdayOf(date);
    const free = slotsOfDay(rules, weekday, minutes).filter(
      (slot) =>
        (after > 0 || slot.start > clock) &&
        atFullestMoment(there.get(date), slot) < cellCapacity(rules, weekday, slot),
    );
    return { date, times: free.map(({ start }) => clockTime(start)) };
  });
  return days.filter(({ times }) => times.length > 0);
}

/** A hall takes thousands at once: each booking is looked at once, not once for each time that is free. */
function thereByMinute({ taken }: Booking): ThereByMinute {
  const days = new Map<string, number[]>();
  for (const { date, start, end } of taken) {
    const minutes = days.get(date) ?? [];
    days.set(date, minutes);
    minutes[start] = (minutes[start] ?? 0) + 1;
    minutes[end] = (minutes[end] ?? 0) - 1;
  }
  for (const minutes of days.values()) {
    let count = 0;
    for (let at = 0; at < minutes.length; at++) minutes[at] = count += minutes[at] ?? 0;
  }
  return days;
}

function atFullestMoment(minutes: readonly number[] = [], { start, end }: Slot): number {
  return minutes.slice(start, end).reduce((most, count) => Math.max(most, count), 0);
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

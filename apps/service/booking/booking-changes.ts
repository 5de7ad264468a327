// What the dashboard changes of a booking. It sends plain JSON: whatever makes no sense is refused, and changes nothing.
import { randomUUID } from 'node:crypto';
import { zoneFormat } from '#shared/asks/time/zones.ts';
import type { BookingPatch, BookingService, BookingTools } from '#shared/service/booking.ts';
import { DAY_NAMES_SHORT, minutesOf } from '#shared/service/booking-hours.ts';
import { isAddress } from '../accounts/addresses.ts';
import type { Booking } from './bookings.ts';

/** Answers whether the change was made. */
export function runTool(booking: Booking, name: string, told: Record<string, unknown>): boolean {
  const tool = Object.hasOwn(TOOLS, name) ? TOOLS[name as keyof BookingTools] : null;
  return tool?.(booking, told) ?? false;
}

export function patchProfile({ profile }: Booking, patch: Record<string, unknown>): boolean {
  const known = Object.entries(patch).filter(([field]) => Object.hasOwn(FIELDS, field));
  if (!known.every(([field, value]) => FIELDS[field as keyof BookingPatch](value))) return false;
  Object.assign(profile, Object.fromEntries(known));
  profile.id ??= randomUUID();
  return true;
}

type Tool = (booking: Booking, told: Record<string, unknown>) => boolean;

const TOOLS: Record<keyof BookingTools, Tool> = {
  setBusinessIdentity(booking, { category, uiGroup, timezone }) {
    if (!isText(category) || !isTimeZone(timezone)) return false;
    const { profile } = booking;
    profile.id ??= randomUUID();
    profile.category = category;
    profile.metadata = { ...profile.metadata, ...(isText(uiGroup) && { uiGroup }) };
    booking.timeZone = timezone;
    return true;
  },
  setServices(booking, { services }) {
    if (!Array.isArray(services) || !services.every(isService)) return false;
    booking.services = services.slice(0, 50);
    return true;
  },
  setHours(booking, { weekly }) {
    if (!Array.isArray(weekly) || !weekly.every(isOpening)) return false;
    for (const { day, start, end } of weekly) {
      const at = DAY_NAMES_SHORT.indexOf(day);
      booking.hours[at] = { start, end, capacity: booking.hours[at]?.capacity || 1 };
    }
    return true;
  },
  setCapacity(booking, { default: usual, overrides = [] }) {
    if (!isCount(usual) || !Array.isArray(overrides)) return false;
    DAY_NAMES_SHORT.forEach((day, at) => {
      const own = overrides.find((one) => one?.day === day)?.value;
      const hours = booking.hours[at] ?? { start: '09:00', end: '17:00' };
      booking.hours[at] = { ...hours, capacity: isCount(own) ? own : usual };
    });
    return true;
  },
  setDepositPolicy({ profile }, { enabled, amountCents }) {
    if (typeof enabled !== 'boolean' || (enabled && !isCount(amountCents))) return false;
    profile.depositEnabled = enabled;
    profile.depositAmountCents = enabled ? (amountCents as number) : null;
    return true;
  },
};

const isTextOrNone = (value: unknown): boolean => value === null || isText(value);
const isSwitch = (value: unknown): boolean => typeof value === 'boolean';

const FIELDS: Record<keyof BookingPatch, (value: unknown) => boolean> = {
  zip: isTextOrNone,
  city: isTextOrNone,
  serviceRadiusMiles: isCount,
  autoBackfillEnabled: isSwitch,
  notifyEmail: (value) => value === null || (isText(value) && isAddress(value)),
  notifyPhone: isTextOrNone,
  calendarSyncEnabled: isSwitch,
};

function isText(value: unknown): value is string {
  return typeof value === 'string' && value.trim() !== '' && value.length <= 200;
}

function isCount(value: unknown): value is number {
  return Number.isInteger(value) && (value as number) >= 0;
}

function isService(value: Partial<BookingService> | null): boolean {
  if (!value || !isText(value.name) || !isText(value.serviceMode)) return false;
  const { durationMinutes: minutes } = value;
  return isCount(minutes) && minutes > 0 && (value.priceCents === undefined || isCount(value.priceCents));
}

function isOpening(value: BookingTools['setHours']['weekly'][number] | null): boolean {
  if (!value || !DAY_NAMES_SHORT.includes(value.day)) return false;
  return minutesOf(String(value.start)) < minutesOf(String(value.end));
}

function isTimeZone(value: unknown): value is string {
  return isText(value) && zoneFormat(value) !== undefined;
}

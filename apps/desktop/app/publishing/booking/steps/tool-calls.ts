// What the service is told when the person changes how a booking works.
import type { BookingPatch, BookingProfile, BookingService, BookingTools } from '#shared/service/booking.ts';
import { DAY_NAMES_SHORT, dayDefaultCapacity, type WeeklyRule } from '#shared/service/booking-hours.ts';
import { parseNumericText, pointedThousands } from '#shared/sheets/formula/numeric-text.ts';
import { translateStandalone } from '../../../core/words/translate.ts';
import type { BusinessGroup, UsualService } from '../groups.ts';

/** In minutes; the last one is a whole day. */
export const APPOINTMENT_LENGTHS = [15, 30, 45, 60, 90, 120, 180, 1440] as const;

export const USUAL_FEE_CENTS = 5000;

const STANDARD = 'STANDARD';
const MOST_ZIP = /^[\p{L}\p{N} -]{3,12}$/u;
const LONGEST_CITY = 100;

/** In the language of whoever sets the booking up: visitors read it as it was kept. */
const nameOf = (name: UsualService): string => translateStandalone(`booking.service.${name}`);

/** Every service gets the new length; without any, there is one. */
export function withLength(services: readonly BookingService[], durationMinutes: number): BookingService[] {
  const known = services.length > 0 ? services : [{ name: nameOf('appointment') }];
  return known.map((service) => ({ ...service, durationMinutes, serviceMode: STANDARD }));
}

export function servicesOfGroup({ defaultServices }: BusinessGroup): BookingService[] {
  return defaultServices.map(({ priceDollars, name, ...service }) => ({
    ...service,
    name: nameOf(name),
    ...(priceDollars !== undefined && { priceCents: Math.round(priceDollars * 100) }),
  }));
}

/** One day takes `value` people at once, and the others as many as before. */
export function capacityCall(
  rules: readonly WeeklyRule[],
  day: number,
  value: number,
): BookingTools['setCapacity'] {
  return {
    default: Math.max(1, value),
    overrides: DAY_NAMES_SHORT.map((name, at) => ({
      day: name,
      value: at === day ? value : dayDefaultCapacity(rules, at),
    })),
  };
}

export type DayHours = Pick<WeeklyRule, 'start' | 'end'>;

/** Null for a day that is closed, or that only practitioners have hours on. */
export function hoursOfDay(rules: readonly WeeklyRule[], day: number): DayHours | null {
  const own = rules.find(({ dayOfWeek, practitionerId }) => dayOfWeek === day && !practitionerId);
  return own ? { start: own.start, end: own.end } : null;
}

/** One day has other hours, and the others those that they had. Closed days aren't named: they stay closed. */
export function hoursCall(
  rules: readonly WeeklyRule[],
  day: number,
  hours: DayHours,
): BookingTools['setHours'] {
  return {
    weekly: DAY_NAMES_SHORT.flatMap((name, at) => {
      const own = at === day ? hours : hoursOfDay(rules, at);
      return own ? [{ day: name, ...own }] : [];
    }),
  };
}

/** Cents of an amount in dollars; null for what is none. No fee has three decimals: "1.200" is twelve hundred. */
export function centsOf(text: string): number | null {
  const dollars = text.includes('%') ? null : (pointedThousands(text) ?? parseNumericText(text));
  return dollars !== null && dollars >= 0 ? Math.round(dollars * 100) : null;
}

export function dollarsOf(cents: number | null | undefined): string {
  return typeof cents === 'number' ? String(cents / 100) : '';
}

export interface AreaTexts {
  zip: string;
  city: string;
  radius: string;
}

/** The fields that have changed and make sense. */
export function areaPatch({ zip, city, radius }: AreaTexts, profile: BookingProfile): BookingPatch {
  const patch: BookingPatch = {};
  if (zip.trim() !== (profile.zip ?? '') && isZip(zip)) patch.zip = zip.trim() || null;
  if (city.trim() !== (profile.city ?? '') && isCity(city)) patch.city = city.trim() || null;
  const miles = milesOf(radius);
  if (miles !== null && miles !== profile.serviceRadiusMiles) patch.serviceRadiusMiles = miles;
  return patch;
}

export const isZip = (text: string): boolean => text.trim() === '' || MOST_ZIP.test(text.trim());
export const isCity = (text: string): boolean => [...text.trim()].length <= LONGEST_CITY;

/** The whole number that a text begins with. */
export function milesOf(text: string): number | null {
  const digits = /^\s*(\d+)/.exec(text)?.[1];
  return digits === undefined ? null : Number(digits);
}

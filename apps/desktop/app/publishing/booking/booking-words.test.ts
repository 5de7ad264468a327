/*
 * Checks the plain functions behind the booking screens: how times and hours are worded, which
 * kind of business a profile belongs to, what edits turn into before they are sent, and what a
 * page is told about the business. No component is rendered; fixed values go in and the results
 * are compared. The lookup of places is the one part that needs the network, so its test puts a
 * stub in place of `fetch`.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { BookingProfile } from '#shared/service/booking.ts';
import type { Translate } from '../../core/words/translate.ts';
import { enrichWithFoursquare, profileToFieldContext } from './field-context.ts';
import { uiGroupForProfile } from './groups.ts';
import { shownTime } from './steps/day-name.ts';
import { areaPatch, capacityCall, centsOf, withLength } from './steps/tool-calls.ts';
import { format12Hour, formatMinutes, formatWeeklyRulesForDisplay } from './times.ts';

// Puts the real `fetch` back, also when a test fails halfway.
afterEach(() => vi.unstubAllGlobals());

/**
 * One rule for each day, in the order given, so that tests can pass days unsorted.
 */
const rules = (...days: number[]) =>
  days.map((dayOfWeek) => ({ dayOfWeek, start: '09:00', end: '17:30', capacity: 2 }));

test('times, lengths and opening hours read as people say them', () => {
  // Minutes from midnight, wrapped into one day both ways: 1500 is 60 past 1440, so 1AM, and -60
  // becomes 1380, so 11PM.
  expect([0, 570, 720, 785, 1500, -60].map(format12Hour)).toEqual([
    ...['12AM', '9:30AM', '12PM', '1:05PM', '1AM', '11PM'],
  ]);
  // Answers with the last part of the key and the count, so the results show which words were
  // chosen without depending on a language.
  const t: Translate = (key, { count = '' } = {}) => `${key.split('.').at(-1)} ${count}`.trim();
  // Hours are rounded to one decimal: 100 minutes are 1.67 hours, shown as 1.7. Under an hour, 45
  // stays in minutes.
  expect([1440, 120, 90, 100, 45].map((minutes) => formatMinutes(minutes, t))).toEqual([
    ...['fullDay', 'hours 2', 'hours 1.5', 'hours 1.7', 'minutes 45'],
  ]);
  // Days given out of order still join into one range.
  expect(formatWeeklyRulesForDisplay(rules(3, 1, 5, 2, 4))).toBe('Mon–Fri · 9AM–5:30PM');
  const short = { dayOfWeek: 6, start: '10:00', end: '12:00' };
  // Days with a gap between them are listed singly, and Monday's group comes before Saturday
  // although it was passed later.
  expect(formatWeeklyRulesForDisplay([short, ...rules(3, 1)])).toBe('Mon, Wed · 9AM–5:30PM; Sat · 10AM–12PM');
  // A rule with no start and end counts like no rules at all.
  expect([[], undefined, [{ dayOfWeek: 1 }]].map((one) => formatWeeklyRulesForDisplay(one))).toEqual([
    null,
    null,
    null,
  ]);
});

// A `uiGroup` in the metadata wins over the category. `constructor` is there because every plain
// object inherits that name, so a careless lookup would take it for a known group.
test.each<[BookingProfile | null, string | null]>([
  [null, null],
  [{ category: 'other' }, null],
  [{ category: 'hair-salon' }, 'beauty'],
  [{ category: 'hair-salon', metadata: { uiGroup: 'classes' } }, 'classes'],
  [{ category: 'pet-grooming', metadata: { uiGroup: 'constructor' } }, 'other'],
])('the kind of business of %j is %s', (profile, group) => {
  expect(uiGroupForProfile(profile)).toBe(group);
});

// Each is compared with a saved city of Bergen and a radius of 5. An unchanged value is left out,
// as is one that makes no sense, such as zip `21` or radius `-3`. `12 miles` is read as 12, and an
// emptied city becomes null, which clears it.
test.each([
  [{ zip: '21', city: 'Oslo', radius: '' }, { city: 'Oslo' }],
  [
    { zip: 'SW1A 1AA', city: 'Bergen', radius: '12 miles' },
    { zip: 'SW1A 1AA', serviceRadiusMiles: 12 },
  ],
  [{ zip: '', city: '', radius: '-3' }, { city: null }],
  [{ zip: '<b>', city: 'x'.repeat(101), radius: '5' }, {}],
])('of %j, what has changed and makes sense is %j', (typed, patch) => {
  expect(areaPatch(typed, { city: 'Bergen', serviceRadiusMiles: 5 })).toEqual(patch);
});

test('a closed day leaves the others as they are, and a new length keeps names and prices', () => {
  // Day 2 is set to 0 while day 1 keeps its 2. The overrides cover all seven days from Sunday, and
  // days without a rule get 0.
  const { default: usual, overrides } = capacityCall(rules(1, 2), 2, 0);
  expect([usual, overrides?.map(({ value }) => value)]).toEqual([1, [0, 2, 0, 0, 0, 0, 0]]);
  const service = { name: 'Cut', durationMinutes: 45, serviceMode: 'GROUP', priceCents: 100 };
  // The mode goes back to STANDARD along with the new length; with no service to change, one is
  // made.
  expect(withLength([service], 30)).toEqual([{ ...service, durationMinutes: 30, serviceMode: 'STANDARD' }]);
  expect(withLength([], 30)).toEqual([{ name: 'Appointment', durationMinutes: 30, serviceMode: 'STANDARD' }]);
  // A comma before three digits groups thousands, otherwise it marks decimals: `1,200` is 120000
  // cents and `12,5` is 1250. Zero is a real price, unlike the null for empty or unreadable text.
  expect(['12.50', '12,5', '1,200', '0', '', '-1', 'x'].map(centsOf)).toEqual([
    ...[1250, 1250, 120_000, 0, null, null, null],
  ]);
});

test('a page says what the dataset tells, then the business, then a lookup of places', async () => {
  const profile = { city: 'Oslo', zip: '0150', metadata: { businessName: 'Salon', phone: '1' } };
  const dataset = { name: 'Evenings', bookingConfig: { metadata: { phone: '2' } } };
  // The dataset's phone `2` beats the profile's `1`, and the profile's `Salon` beats both the
  // dataset's name and `Typed`.
  const context = profileToFieldContext(profile, dataset, [], 'Typed', 'bk');
  expect(context).toEqual({
    datasetPublicId: 'bk',
    businessName: 'Salon',
    phone: '2',
    email: null,
    address: 'Oslo, 0150',
    hours: null,
  });
  const asked: unknown[] = [];
  vi.stubGlobal('fetch', async (_: string, { body }: RequestInit) => {
    // Wrapping the body in a `Response` reads it as text whatever kind of body was passed.
    asked.push(JSON.parse(await new Response(body).text()));
    return Response.json({ profile: { name: 'Other', phone: '3', address: '4 Quay', hours: 'Daily' } });
  });
  const ask = (about: BookingProfile) => enrichWithFoursquare(context, { profile: about, workspaceId: 'w' });
  // With nothing known about the place, the very same object comes back and no request is made, as
  // the single entry in `asked` confirms.
  expect(await ask({})).toBe(context);
  // The lookup fills only what was null: `hours` is taken, while its name, phone and address do
  // not replace those already known.
  expect(await ask(profile)).toEqual({ ...context, hours: 'Daily' });
  expect(asked).toEqual([{ name: 'Salon', location: 'Oslo' }]);
});

test('the week shows its hours by the clock of the window’s language', () => {
  // 870 minutes are 14 hours and 30 minutes.
  expect(['en', 'de', 'ja'].map((locale) => shownTime(870, locale))).toEqual(['2:30PM', '14:30', '14:30']);
});

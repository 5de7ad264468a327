// The samples that can be booked: a hair salon that the studio runs, and its evenings for colour.
import type { Booking } from './bookings.ts';

/**
 * Bookings adds to and removes from this array and changes its entries in place, so each call
 * hands out a deep copy; otherwise one workspace's changes would reach the constants below.
 */
export function sampleBookings(workspaceId: string): Booking[] {
  return workspaceId === 'ws-harbour' ? structuredClone([SALON, COLOUR_EVENINGS]) : [];
}

/**
 * Capacity is what freeDays measures a slot's fullest moment against. At 0, rulesOf would leave
 * the day out.
 */
const WORKDAY = { start: '09:00', end: '18:00', capacity: 2 };
const SATURDAY = { start: '10:00', end: '14:00', capacity: 1 };

const PROFILE = {
  category: 'hair-salon',
  addressLine1: '4 Quay Street',
  city: 'Harbourton',
  zip: '2150',
  notifyEmail: 'dana@lumivex.test',
};

/**
 * Hours are indexed from Sunday as 0, so this one is closed on Sunday and Monday, and index 6 is
 * the shorter Saturday. With category, place, services and hours all present, stateOf reports its
 * onboarding as complete.
 */
const SALON: Booking = {
  id: '7d3e9a14-21c5-4f60-8b7a-c90f5e2d1b38',
  isOwn: true,
  publicId: 'bk_salon',
  name: 'Salt & Scissors',
  profile: {
    ...PROFILE,
    id: 'salon',
    metadata: {
      uiGroup: 'beauty',
      phone: '+46 8 5550 0142',
      email: 'hello@salt-and-scissors.test',
    },
  },
  services: [
    { name: 'Haircut', durationMinutes: 45, serviceMode: 'STANDARD', priceCents: 4500 },
    { name: 'Beard trim', durationMinutes: 30, serviceMode: 'STANDARD', priceCents: 2000 },
    { name: 'Cut and colour', durationMinutes: 120, serviceMode: 'STANDARD', priceCents: 11000 },
  ],
  hours: [null, null, WORKDAY, WORKDAY, WORKDAY, WORKDAY, SATURDAY],
  timeZone: 'Europe/Stockholm',
  taken: [],
};

/**
 * Without isOwn it is a plain dataset, which the getter for the workspace's own passes over. Its
 * one open day is index 4, Thursday.
 */
const COLOUR_EVENINGS: Booking = {
  id: '0b1f6a52-7c1e-4d0a-9f3e-5a2c8d417e60',
  publicId: 'bk_colour',
  name: 'Colour evenings',
  profile: { ...PROFILE, id: 'colour', metadata: { uiGroup: 'beauty' } },
  services: [{ name: 'An evening for two', durationMinutes: 90, serviceMode: 'GROUP', priceCents: 6000 }],
  hours: [null, null, null, null, { start: '17:00', end: '20:00', capacity: 4 }, null, null],
  timeZone: 'Europe/Stockholm',
  taken: [],
};

// What can be booked with a workspace: its own booking, and its booking datasets. They lie with the workspace's files.
import { randomBytes, randomUUID } from 'node:crypto';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { BookingProfile, BookingService, BookingState } from '#shared/service/booking.ts';
import type { WeeklyRule } from '#shared/service/booking-hours.ts';
import { APP_DIR } from '../../desktop/main/workspace/local-store.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { sampleBookings } from './sample-bookings.ts';

export interface Booking {
  id: string;
  /** The workspace's own. It is listed among its datasets, too. */
  isOwn?: boolean;
  publicId: string;
  name: string;
  /** Where a dataset lies: a folder's path below the workspace. */
  folder?: string;
  profile: BookingProfile;
  services: BookingService[];
  /** By the day of the week. A day that takes nobody keeps its hours. */
  hours: (Omit<WeeklyRule, 'dayOfWeek'> | null)[];
  timeZone: string;
  taken: TakenTime[];
}

export interface TakenTime {
  service: string;
  /** "2026-03-14", and minutes after midnight there. */
  date: string;
  start: number;
  end: number;
  name: string;
}

/** One for each workspace. */
export function bookingsOf(workspace: Workspace): Bookings {
  const known = opened.get(workspace) ?? new Bookings(workspace);
  opened.set(workspace, known);
  return known;
}

const opened = new WeakMap<Workspace, Bookings>();

export class Bookings {
  readonly #place: string;
  #all: Booking[];

  constructor({ id, store }: Workspace) {
    this.#place = join(store.root, APP_DIR);
    this.#all = keptIn(this.#place) ?? sampleBookings(id);
  }

  get own(): Booking | undefined {
    return this.#all.find(({ isOwn }) => isOwn);
  }

  get datasets(): readonly Booking[] {
    return this.#all;
  }

  dataset(id: string): Booking | undefined {
    return this.datasets.find((booking) => booking.id === id);
  }

  withPublicId(publicId: string): Booking | undefined {
    return this.#all.find((booking) => booking.publicId === publicId);
  }

  addDataset(name: string, folder = ''): Booking {
    return this.#add({ name, folder });
  }

  /** The workspace's own, which is there from its first change on. */
  addOwn(name: string): Booking {
    return this.#add({ isOwn: true, name });
  }

  #add(booking: Pick<Booking, 'name'> & Partial<Booking>): Booking {
    const publicId = `bk_${randomBytes(9).toString('base64url')}`;
    const empty = { profile: { metadata: {} }, services: [], hours: [], timeZone: 'UTC', taken: [] };
    const added = { id: randomUUID(), publicId, ...empty, ...booking };
    this.#all.push(added);
    this.keep();
    return added;
  }

  remove(id: string): void {
    this.#all = this.#all.filter((booking) => booking.id !== id);
    this.keep();
  }

  /** To be called after each change. */
  keep(): void {
    mkdirSync(this.#place, { recursive: true });
    writeFileSync(join(this.#place, LIST), JSON.stringify(this.#all));
  }
}

export function rulesOf({ hours }: Booking): WeeklyRule[] {
  return hours.flatMap((rule, dayOfWeek) => (rule && rule.capacity > 0 ? [{ dayOfWeek, ...rule }] : []));
}

export function stateOf(booking: Booking): BookingState {
  const { isOwn, name, profile, services } = booking;
  const hasPlace = Boolean(profile.city || profile.zip || profile.serviceAreaZips?.length);
  const weeklyRules = rulesOf(booking);
  const onboardingComplete =
    Boolean(profile.category) && hasPlace && services.length > 0 && weeklyRules.length > 0;
  return {
    profile: {
      ...profile,
      ...(isOwn && { metadata: { ...profile.metadata, businessName: name } }),
      onboardingComplete,
    },
    services,
    weeklyRules,
    exceptions: [],
    dataset: { name },
  };
}

const LIST = 'bookings.json';

function keptIn(place: string): Booking[] | null {
  try {
    return JSON.parse(readFileSync(join(place, LIST), 'utf8'));
  } catch {
    return null;
  }
}

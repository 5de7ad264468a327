// What can be booked with a workspace: its own booking, and its booking datasets. They lie with the workspace's files.
import { randomBytes, randomUUID } from 'node:crypto';
import { isInside } from '#shared/files/drive-path.ts';
import type { BookingProfile, BookingService, BookingState } from '#shared/service/booking.ts';
import type { WeeklyRule } from '#shared/service/booking-hours.ts';
import { areAnswersOpen } from '../sharing/seen-answers.ts';
import type { WorkspaceBelonging } from '../workspaces/belongings.ts';
import { keptRecord } from '../workspaces/kept-record.ts';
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
  /** That of the wish. */
  id?: string;
}

/** One for each workspace. */
export function bookingsOf(workspace: Workspace): Bookings {
  const known = opened.get(workspace) ?? new Bookings(workspace);
  opened.set(workspace, known);
  return known;
}

const opened = new WeakMap<Workspace, Bookings>();

export class Bookings {
  readonly #workspace: Workspace;
  readonly #all: Booking[];

  constructor(workspace: Workspace) {
    this.#workspace = workspace;
    this.#all = kept.of(workspace);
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

  /** One that comes from another workspace. */
  takeIn(booking: Booking): void {
    this.#all.push(booking);
    this.keep();
  }

  remove(id: string): void {
    const at = this.#all.findIndex((booking) => booking.id === id);
    if (at >= 0) this.#all.splice(at, 1);
    this.keep();
  }

  /** To be called after each change. */
  keep(): void {
    kept.keep(this.#workspace);
  }
}

/** Those that are there for whoever has asked. */
export function seenBookings(workspace: Workspace): Booking[] {
  return bookingsOf(workspace).datasets.filter((booking) => areAnswersOpen(workspace, booking));
}

export function rulesOf({ hours }: Booking): WeeklyRule[] {
  return hours.flatMap((rule, dayOfWeek) => (rule && rule.capacity > 0 ? [{ dayOfWeek, ...rule }] : []));
}

export function stateOf(booking: Booking): BookingState {
  const { id, isOwn, name, profile, services } = booking;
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
    dataset: { id, name },
  };
}

/** The page that lists a dataset's bookings is written where the dataset lies. */
export function followedBookings(workspace: Workspace): WorkspaceBelonging {
  return {
    name: 'bookings',
    turn: 'first',
    moved(from, to) {
      const bookings = bookingsOf(workspace);
      const moved = bookings.datasets.filter(({ folder }) => folder && isInside(folder, from));
      for (const booking of moved) booking.folder = to + booking.folder!.slice(from.length);
      if (moved.length) bookings.keep();
    },
    /** Whoever has the folder now sees who comes. Cards find it wherever it lies. */
    carried(from, { workspace: other, rel }) {
      const bookings = bookingsOf(workspace);
      for (const booking of bookings.datasets.filter(({ folder }) => folder && isInside(folder, from))) {
        bookingsOf(other).takeIn({ ...booking, folder: rel + booking.folder!.slice(from.length) });
        bookings.remove(booking.id);
      }
    },
    // They can still be taken, and are listed at the workspace's top from then on.
    dropped(rel) {
      const bookings = bookingsOf(workspace);
      const left = bookings.datasets.filter(({ folder }) => folder && isInside(folder, rel));
      for (const booking of left) booking.folder = '';
      if (left.length) bookings.keep();
    },
  };
}

const kept = keptRecord<Booking[]>('bookings.json', ({ id }) => sampleBookings(id));

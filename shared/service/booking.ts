// Taking bookings: what its dashboard, a booking card on a page and the service say to each other. A workspace has one
// booking of its own; each booking dataset is another one, with its own name and rules.
import type { Weekday, WeeklyRule } from './booking-hours.ts';

export interface BookingProfile {
  /** As soon as the service has a profile. */
  id?: string;
  /** Such as "hair-salon"; "other" for what has none. */
  category?: string | null;
  metadata?: BusinessFacts & { uiGroup?: string | null };
  addressLine1?: string | null;
  city?: string | null;
  state?: string | null;
  zip?: string | null;
  serviceRadiusMiles?: number | null;
  serviceAreaZips?: string[];
  /** A time that somebody gives back is offered to others. */
  autoBackfillEnabled?: boolean;
  notifyEmail?: string | null;
  notifyPhone?: string | null;
  calendarSyncEnabled?: boolean;
  depositEnabled?: boolean;
  depositAmountCents?: number | null;
  onboardingComplete?: boolean;
}

export interface BusinessFacts {
  businessName?: string | null;
  phone?: string | null;
  email?: string | null;
}

/** A kind of appointment. */
export interface BookingService {
  name: string;
  durationMinutes: number;
  serviceMode: string;
  priceCents?: number;
}

export interface BookingState {
  profile?: BookingProfile | null;
  services?: BookingService[];
  weeklyRules?: WeeklyRule[];
  exceptions?: unknown[];
  /** With its id, the workspace's own booking can be named, too. */
  dataset?: { id?: string; name?: string };
}

/** The page that lists the bookings speaks the language of whoever opens it. */
export interface BookingViewWords {
  lang: string;
  isRtl: boolean;
  day: string;
  time: string;
  what: string;
  who: string;
  /** Stands there as long as nobody has booked. */
  none: string;
  build: string;
}

export interface BookingDataset {
  id: string;
  /** Booking cards carry it. */
  publicId: string;
  name: string;
  bookingConfig?: { metadata?: BusinessFacts };
}

/** The changes that the service makes to a booking, each with what it is told. */
export interface BookingTools {
  setBusinessIdentity: { category: string; uiGroup?: string; timezone: string };
  setServices: { services: BookingService[] };
  setHours: { weekly: { day: Weekday; start: string; end: string }[] };
  setCapacity: { default: number; overrides?: { day: Weekday; value: number }[] };
  setDepositPolicy: { enabled: boolean; amountCents: number | null };
}

export type BookingPatch = Partial<
  Pick<
    BookingProfile,
    | 'zip'
    | 'city'
    | 'serviceRadiusMiles'
    | 'autoBackfillEnabled'
    | 'notifyEmail'
    | 'notifyPhone'
    | 'calendarSyncEnabled'
  >
>;

/** Of GET `/booking-cards/<id>`: what visitors may choose from. The id is a dataset's, or names a workspace. */
export interface BookingCard {
  name: string;
  /** In it, the times are told. */
  timeZone: string;
  services: CardService[];
  /** Asked for each booking; null without one. */
  depositCents: number | null;
  /** On a published site: the page that tells the visitor's role. */
  roleProbe?: string;
}

export interface CardService {
  name: string;
  durationMinutes: number;
  priceCents?: number;
  /** Only those on which something is free. */
  days: { date: string; times: string[] }[];
}

/** Of POST `/booking-cards/<id>/bookings`. 409: the time has been taken meanwhile. */
export interface BookingWish {
  service: string;
  /** "2026-03-14" and "09:30". */
  date: string;
  time: string;
  name: string;
  /** The same when it is sent again because the reply was lost: then it takes the place of what it has booked before. */
  id?: string;
}

/** What a change is called, and what it is told. */
interface ToolCall {
  name: keyof BookingTools;
  arguments: BookingTools[keyof BookingTools];
}

export interface BookingRoutes {
  /** The workspace's own booking. The status 404 means that it isn't set up yet. */
  'GET /workspaces/:workspace/booking/profile': {
    answer: { profile?: BookingProfile | null; shareUrl?: string | null };
  };
  'GET /workspaces/:workspace/booking/services': { answer: BookingService[] };
  'GET /workspaces/:workspace/booking/bookings': { answer: unknown[] };
  'GET /workspaces/:workspace/booking/onboarding/state': { answer: BookingState };
  /** These answer the booking as it is afterwards. */
  'POST /workspaces/:workspace/booking/tools': { body: ToolCall; answer: BookingState };
  'PATCH /workspaces/:workspace/booking/profile': { body: BookingPatch; answer: BookingState };

  'GET /workspaces/:workspace/booking-datasets': { answer: { datasets: BookingDataset[] } };
  'POST /workspaces/:workspace/booking-datasets': {
    body: { name: string; folderId?: string; createdFromFilePath?: string; createdFromPageId: string | null };
    answer: { dataset: BookingDataset };
  };
  'PATCH /workspaces/:workspace/booking-datasets/:dataset': { body: { name: string }; answer: unknown };
  'GET /workspaces/:workspace/booking-datasets/:dataset/state': { answer: BookingState };
  'POST /workspaces/:workspace/booking-datasets/:dataset/tools': { body: ToolCall; answer: BookingState };
  'PATCH /workspaces/:workspace/booking-datasets/:dataset/profile': {
    body: BookingPatch;
    answer: BookingState;
  };
  /** The page that lists its bookings; it is written when there is none. */
  'POST /workspaces/:workspace/booking-datasets/:dataset/ensure-view': {
    body: BookingViewWords;
    answer: { pageId?: string; rawViewPageId?: string };
  };
}

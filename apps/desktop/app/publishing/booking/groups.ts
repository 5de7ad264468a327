// The kinds of business that a booking can be set up for, each with what most of them need to begin with.
import type { BookingProfile, BookingService } from '#shared/service/booking.ts';

/** What is booked, as its text is called. */
export type UsualService = 'appointment' | 'class' | 'visit';

export interface BusinessGroup {
  id: string;
  /** As the service calls this kind of business. */
  serverCategory: string;
  labelKey: string;
  examplesKey: string;
  /** How long an appointment takes. */
  slotMinutes: number;
  defaultServices: (Omit<BookingService, 'priceCents' | 'name'> & {
    name: UsualService;
    priceDollars?: number;
  })[];
  defaultStart: string;
  defaultEnd: string;
  /** How many can come at once. */
  capacityPerWindow: number;
  /** A fee is asked for each booking. */
  basicFee: boolean;
  basicFeeCents: number;
}

/** What they offer has a name that fits any of them, and no price: visitors take both at their word. */
export const GROUPS: readonly BusinessGroup[] = [
  group('home-services', 'home-services', 120, ['08:00', '17:00'], 1, 'visit', 5000),
  group('beauty', 'hair-salon', 45, ['09:00', '18:00'], 2, 'appointment'),
  group('wellness', 'therapist', 60, ['09:00', '17:00'], 1, 'appointment'),
  group('classes', 'fitness-studio', 60, ['07:00', '20:00'], 12, 'class', 0, 'GROUP'),
  group('advice', 'other', 30, ['09:00', '17:00'], 1, 'appointment'),
  group('other', 'other', 60, ['09:00', '17:00'], 1, 'appointment'),
];

export const VALID_UI_GROUPS: readonly string[] = GROUPS.map(({ id }) => id);

export function groupWithId(id: string | null | undefined): BusinessGroup | null {
  return GROUPS.find((one) => one.id === id) ?? null;
}

/** The group's id. What the category doesn't tell is not guessed. */
export function uiGroupForProfile(profile: BookingProfile | null | undefined): string | null {
  const named = profile?.metadata?.uiGroup;
  if (named && VALID_UI_GROUPS.includes(named)) return named;
  return GROUP_OF_CATEGORY.get(profile?.category ?? '') ?? null;
}

const GROUP_OF_CATEGORY = new Map([
  ['home-services', 'home-services'],
  ['hair-salon', 'beauty'],
  ['fitness-studio', 'wellness'],
  ['therapist', 'wellness'],
  ['pet-grooming', 'other'],
]);

function group(
  id: string,
  serverCategory: string,
  slotMinutes: number,
  [defaultStart, defaultEnd]: [string, string],
  capacityPerWindow: number,
  service: UsualService,
  basicFeeCents = 0,
  serviceMode = 'STANDARD',
): BusinessGroup {
  return {
    id,
    serverCategory,
    slotMinutes,
    defaultStart,
    defaultEnd,
    capacityPerWindow,
    basicFeeCents,
    labelKey: `booking.group.${id}`,
    examplesKey: `booking.group.${id}.examples`,
    basicFee: basicFeeCents > 0,
    defaultServices: [{ name: service, durationMinutes: slotMinutes, serviceMode }],
  };
}

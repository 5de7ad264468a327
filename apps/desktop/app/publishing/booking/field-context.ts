// What a booking page says of the business: from the booking's own settings, and what they lack from a lookup of places.
import type { BookingDataset, BookingProfile } from '#shared/service/booking.ts';
import type { WeeklyRule } from '#shared/service/booking-hours.ts';
import { apiFetch } from '../../core/service/api-client.ts';
import { formatWeeklyRulesForDisplay } from './times.ts';

export interface FieldContext {
  datasetPublicId: string;
  businessName: string | null;
  phone: string | null;
  email: string | null;
  /** In lines. */
  address: string | null;
  /** In one line. */
  hours: string | null;
}

/**
 * For each field the first text that isn't empty wins, and null means that there is none. An empty
 * string counts as missing, so it never hides a later source.
 */
export function profileToFieldContext(
  profile: BookingProfile | null | undefined,
  dataset: Partial<BookingDataset> | null | undefined,
  weeklyRules: readonly WeeklyRule[] | undefined,
  bookingName: string | null | undefined,
  datasetPublicId: string,
): FieldContext {
  const [own, general] = [dataset?.bookingConfig?.metadata, profile?.metadata];
  // Parts that are missing leave no stray comma: Oslo without a state but with the zip 0150 gives
  // "Oslo, 0150", which goes on the line below the street.
  const place = [profile?.city, profile?.state, profile?.zip].filter(Boolean).join(', ');
  return {
    datasetPublicId,
    businessName: own?.businessName || general?.businessName || dataset?.name || bookingName || null,
    phone: own?.phone || general?.phone || null,
    email: own?.email || general?.email || null,
    address: [profile?.addressLine1, place].filter(Boolean).join('\n') || null,
    hours: formatWeeklyRulesForDisplay(weeklyRules),
  };
}

/** Never fails: without an answer, the context is as it was. */
export async function enrichWithFoursquare(
  context: FieldContext,
  options: { bookingName?: string | null; profile?: BookingProfile | null; workspaceId: string },
): Promise<FieldContext> {
  const { bookingName, profile, workspaceId } = options;
  const name = (context.businessName || bookingName || '').trim();
  // The zip is used only when neither city nor state is known.
  const location = [profile?.city, profile?.state].filter(Boolean).join(', ') || profile?.zip;
  // Without both a name and a location, nothing is asked.
  if (!name || !location) return context;
  try {
    const route = `/workspaces/${encodeURIComponent(workspaceId)}/booking/onboarding/lookup`;
    const found = await apiFetch<{ profile?: FoundPlace } | null>('POST', route, { name, location });
    const place = found?.profile ?? {};
    // Only gaps are filled; what the booking itself says is never replaced. The email isn't looked
    // up and stays as it was.
    return {
      ...context,
      businessName: context.businessName || textOf(place.name),
      phone: context.phone || textOf(place.phone),
      address: context.address || textOf(place.address),
      hours: context.hours || textOf(place.hours),
    };
  } catch {
    return context;
  }
}

/**
 * Unknown values, because the answer is not checked on arrival; textOf lets only real text
 * through.
 */
type FoundPlace = Partial<Record<'name' | 'phone' | 'address' | 'hours', unknown>>;

function textOf(value: unknown): string | null {
  return typeof value === 'string' && value ? value : null;
}

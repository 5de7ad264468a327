// The booking screens over whatever is on screen. A page on which people can book is made from the workspace's own booking.
import type { ReactNode } from 'react';
import { bookingHostHtml } from '#shared/page/making/booking-host-page.ts';
import { customizeBookingTemplate } from '#shared/page/making/booking-template.ts';
import type { OverlayProps } from '../../core/overlays/known-screens.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { templatePage } from '../../create/templates/make-from-template.ts';
import { useReturnToWriting } from '../../editor/view/keyboard-return.ts';
import { BookingDashboard } from '../../publishing/booking/booking-dashboard.tsx';
import { BookingDatasetPicker } from '../../publishing/booking/booking-dataset-picker.tsx';
import { enrichWithFoursquare, profileToFieldContext } from '../../publishing/booking/field-context.ts';
import type { BookingFacts } from '../../publishing/booking/requests.ts';
import { createNamedPage, openToWrite, type PageWords } from '../files/new-page.ts';
import { openWhenMade } from '../open-page/open-when-made.ts';
import { type BookingDashboardRequest, type BookingPickerRequest, bookingDashboard } from './booking-doors.ts';

export function BookingDashboardScreen({ about }: OverlayProps<BookingDashboardRequest>): ReactNode {
  useReturnToWriting();
  const words = useTranslation();
  const make = async (facts: BookingFacts, name: string): Promise<void> => {
    if (await makeBookingPage(about, facts, name, words)) bookingDashboard.close();
  };
  return <BookingDashboard {...about} onMakePage={about.datasetId ? undefined : make} />;
}

export function BookingPickerScreen({ about, onClose }: OverlayProps<BookingPickerRequest>): ReactNode {
  useReturnToWriting();
  return <BookingDatasetPicker {...about} onClose={onClose} />;
}

const TEMPLATE = 'booking-page';

/** Answers the new page's path; null when it couldn't be made, and the person knows. */
async function makeBookingPage(
  { workspaceId, workspaceSlug }: BookingDashboardRequest,
  { profile, weeklyRules }: BookingFacts,
  bookingName: string,
  words: PageWords,
): Promise<string | null> {
  const open = openWhenMade(openToWrite);
  // A card that names the workspace by its id stays right when the workspace gets another address.
  const known = profileToFieldContext(profile, null, weeklyRules, bookingName, workspaceId);
  const context = await enrichWithFoursquare(known, { bookingName, profile, workspaceId });
  const title = words.t('booking.makePage.name');
  const template = await templatePage(TEMPLATE, title, words.locale);
  const page = template ? customizeBookingTemplate(template, context) : bookingHostHtml(title, workspaceId);
  return createNamedPage(workspaceSlug, title, words, page, open);
}

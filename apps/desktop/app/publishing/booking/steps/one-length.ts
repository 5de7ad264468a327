// One press gives all appointments the same length. Where they have different ones, these would be gone: the person is asked.
import type { BookingService } from '#shared/service/booking.ts';
import { showConfirmOverlay } from '../../../core/kit/notices/notices.ts';
import type { Translate } from '../../../core/words/translate.ts';
import { formatMinutes } from '../times.ts';

/** False when the lengths are to stay. */
export async function mayGetOneLength(
  services: readonly BookingService[],
  minutes: number,
  t: Translate,
): Promise<boolean> {
  const lengths = new Set(services.map(({ durationMinutes }) => durationMinutes));
  if (lengths.size < 2) return true;
  const now = services.map(({ name, durationMinutes }) => `${name} (${formatMinutes(durationMinutes, t)})`);
  return showConfirmOverlay(t('booking.setup.oneLength.body', { services: now.join(', ') }), {
    title: t('booking.setup.oneLength.title', { length: formatMinutes(minutes, t) }),
    confirmLabel: t('booking.setup.oneLength.confirm'),
  });
}

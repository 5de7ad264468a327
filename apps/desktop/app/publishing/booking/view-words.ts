// What stands on the page that lists a booking's bookings. The service writes it, and has no words of other languages.
import type { BookingViewWords } from '#shared/service/booking.ts';
import { translateStandalone } from '../../core/words/translate.ts';

export function bookingViewWords(): BookingViewWords {
  const { lang, dir } = document.documentElement;
  return {
    lang: lang || 'en',
    isRtl: dir === 'rtl',
    day: translateStandalone('booking.view.day'),
    time: translateStandalone('booking.view.time'),
    what: translateStandalone('booking.view.what'),
    who: translateStandalone('booking.view.who'),
    none: translateStandalone('booking.view.none'),
    build: translateStandalone('booking.view.build'),
  };
}

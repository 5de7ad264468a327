// One press on another kind of business opens the whole week as is usual there. Where somebody has set hours of their own, or closed
// days, these would be gone: the person is asked.
import type { WeeklyRule } from '#shared/service/booking-hours.ts';
import { showConfirmOverlay } from '../../../core/kit/notices/notices.ts';
import type { Translate } from '../../../core/words/translate.ts';
import type { BusinessGroup } from '../groups.ts';
import { formatWeeklyRulesForDisplay } from '../times.ts';
import { shownTime, weekdayName } from './day-name.ts';

/** False when the hours are to stay. `now` is the kind of business until now. */
export async function mayGetUsualHours(
  rules: readonly WeeklyRule[],
  now: BusinessGroup | null,
  picked: BusinessGroup,
  { t, locale }: { t: Translate; locale: string },
): Promise<boolean> {
  if (!now || now.id === picked.id || !hasOwnHours(rules, now)) return true;
  const hours = formatWeeklyRulesForDisplay(rules, {
    day: (day) => weekdayName(day, locale, 'short'),
    time: (minutes) => shownTime(minutes, locale),
  });
  return showConfirmOverlay(t('booking.setup.usualHours.body', { hours: hours ?? '' }), {
    title: t('booking.setup.usualHours.title', { kind: t(picked.labelKey) }),
    confirmLabel: t('booking.setup.usualHours.confirm'),
  });
}

function hasOwnHours(rules: readonly WeeklyRule[], usual: BusinessGroup): boolean {
  const isUsual = ({ start, end, capacity }: WeeklyRule): boolean =>
    start === usual.defaultStart && end === usual.defaultEnd && capacity === usual.capacityPerWindow;
  return rules.length > 0 && !(rules.length === 7 && rules.every(isUsual));
}

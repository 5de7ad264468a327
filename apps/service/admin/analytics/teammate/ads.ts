// What each advertisement of the teammate brings, and what somebody who finds a file by it has cost.
import type { TeammateAds } from '#shared/service/admin/analytics/teammate-ads.ts';
import { DAY_MS } from '../../history/event-days.ts';
import type { Landing } from '../../history/product-events.ts';
import type { TeammateStart } from '../../history/teammate-events.ts';
import { inRange } from '../measures/counted.ts';
import { landingsIn } from '../measures/landings.ts';
import type { Question } from '../measures/question.ts';
import { daysInWeek, daysUsed, isPastDay } from './newcomers.ts';

/**
 * Sets what the clicks on each advertisement cost against the people who signed up by it and got
 * an answer within two days. Landings and sign-ups are grouped by the same key, so a row appears
 * when either side has one. Cost and qualified people are then cut at the same moment, `until`
 * less these two days.
 */
const SOON_MS = 2 * DAY_MS;

export function teammateAds(question: Question): TeammateAds {
  const { history, since, until, window } = question;
  const landings = landingsIn(question, 'teammate').filter(({ campaign }) => campaign);
  const starts = inRange(question, history.teammateStarts).filter(({ campaign }) => campaign);
  const landed = Map.groupBy(landings, keyOf);
  const started = Map.groupBy(starts, keyOf);
  const days = daysUsed(question, since);
  const rows = [...new Set([...landed.keys(), ...started.keys()])].map((key) => {
    const [clicks, those] = [landed.get(key) ?? [], started.get(key) ?? []];
    // The key comes from one of the two maps, and a group holds at least one entry, so one of the
    // two is there.
    const { campaign, ad } = (clicks[0] ?? those[0])!;
    const qualified = those.filter(({ at, steps: { answered } }) => {
      return answered !== null && answered <= Math.min(until, at + SOON_MS);
    });
    // What was clicked since then has cost something already, and may still bring somebody.
    const isOver = ({ at }: { at: number }): boolean => at + SOON_MS <= until;
    // With clicks of 300 cents from three days before `until`, 200 cents from the day before it
    // and two qualified who signed up three days before, this gives 300 / 2 = 150 cents for each.
    const cents = clicks.filter(isOver).reduce((sum, click) => sum + click.cents, 0);
    const judged = qualified.filter(isOver).length;
    const pastDay7 = those.filter((start) => isPastDay(start, 7, until));
    return {
      campaign: campaign ?? '',
      ad: ad ?? '',
      landings: clicks.length,
      signups: those.length,
      qualified: qualified.length,
      returned: pastDay7.filter((start) => daysInWeek(days, start, 1) > 0).length,
      returnBase: pastDay7.length,
      perQualifiedCents: judged > 0 ? cents / judged : null,
    };
  });
  return { window, ads: rows };
}

const keyOf = ({ campaign, ad }: Landing | TeammateStart): string => `${campaign}\n${ad}`;

// The program for computers: who fetches it, and who uses it.
import type { DesktopUse } from '#shared/service/admin/analytics/desktop-use.ts';
import { DAY_MS } from '../../history/event-days.ts';
import type { Doer, Download, Session } from '../../history/product-events.ts';
import { byDay, countriesOf, inPeriodBefore, inRange, peopleOf, tally } from '../measures/counted.ts';
import { countryOf, type Question } from '../measures/question.ts';

/**
 * Sets desktop sessions, downloads and installs of the range beside those of the period before,
 * then spreads the current ones over days and countries. Sessions are narrowed to the desktop
 * surface first, while downloads count as they are. Installs are derived from downloads by the
 * time of installation, and the previous span ends just before `since` so that none counts twice.
 */
export function desktopUse(question: Question): DesktopUse {
  const { history, isVisitor, since, until, previousSince } = question;
  const everywhere = inRange(question.anywhere, history.sessions, question.anywhere.isVisitor);
  const opened = onComputers(inRange(question, history.sessions, isVisitor));
  const openedBefore = onComputers(inPeriodBefore(question, history.sessions, isVisitor));
  const downloads = inRange(question, history.downloads, isVisitor);
  const downloadsBefore = inPeriodBefore(question, history.downloads, isVisitor);
  const installs = installedIn(question, since, until);
  // The buckets below pair these lists with the downloads by index, so all three must come from
  // `byDay` with the same question.
  const days = { opened: byDay(question, opened), installs: byDay(question, installs) };
  return {
    window: question.window,
    countries: countriesOf(onComputers(everywhere)),
    counts: {
      people: { current: peopleOf(opened).size, previous: peopleOf(openedBefore).size },
      opened: { current: opened.length, previous: openedBefore.length },
      downloads: { current: downloads.length, previous: downloadsBefore.length },
      installs: {
        current: installs.length,
        previous: installedIn(question, previousSince, since - 1).length,
      },
    },
    buckets: byDay(question, downloads).map(({ day, events }, index) => ({
      day,
      opened: countries(days.opened[index]!.events),
      downloads: countries(events),
      installs: countries(days.installs[index]!.events),
    })),
    versions: versionsOf(question, opened),
  };
}

const onComputers = (sessions: readonly Session[]): Session[] =>
  sessions.filter(({ surface }) => surface === 'desktop');

/** It may have been fetched the day before. Both ends count. */
function installedIn({ history, isVisitor }: Question, from: number, to: number): (Download & Doer)[] {
  // Reading starts a day early, so a download at 23:50 that was installed at 00:10 on the first
  // day is still found.
  return history.downloads(from - DAY_MS).flatMap((download) => {
    const at = download.installedAt;
    // `at` is overwritten with the time of installation, so `byDay` files the event under the day
    // it was installed, not fetched. A download without an installation gives nothing.
    return at !== null && at >= from && at <= to && isVisitor(download) ? [{ ...download, at }] : [];
  });
}

const countries = (events: readonly Pick<Doer, 'country'>[]): Record<string, number> =>
  Object.fromEntries(tally(events, countryOf));

/** The one that each person has opened last. */
function versionsOf({ history }: Question, opened: readonly Session[]): DesktopUse['versions'] {
  // A version that no release knows keeps its raw value as its name.
  const names = new Map(history.releases.map(({ version, name }) => [version, name]));
  // Later sessions overwrite earlier ones, so this relies on `opened` being in ascending order. A
  // person who opened two versions counts only for the later one.
  const last = new Map(opened.map(({ person, version }) => [person, version]));
  return tally([...last.values()], (version) => version).map(([version, computers]) => ({
    version: names.get(version) ?? version,
    computers,
  }));
}

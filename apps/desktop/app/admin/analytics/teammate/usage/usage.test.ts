/*
 * Checks the sheet's wording, ordering and arithmetic through plain functions, without drawing a
 * component. Small made-up answers go in, and the finished sentences, row fields or orders that
 * come out are compared. Most cases sit on an edge: a zero, a null, a tie, a singular or a
 * rounding limit. The expected sentences are written out in full, so a change of wording has to be
 * made here too.
 */
import { expect, test } from 'vitest';
import type { PlaceRow, TeammateUsage } from '#shared/service/admin/analytics/teammate-usage.ts';
import { deviceExtras, updateStatesLine, versionRows } from './computers.ts';
import { addressLine, hiddenLine, unsortedLine } from './hidden-lines.ts';
import { dropLine, pathRows, setupRows } from './path-rows.ts';
import { filterPeopleLine, nextSort, notCollectedLine, placeTotals, sortPlaces } from './places.ts';
import { change, duration } from './spans.ts';
import { cohortGrid, outcomeSegments } from './weekly.ts';

// The edges of each unit. 0.001 minutes is 0.06 seconds, which would round to 0 and is lifted to
// 1. 59.6 is still under 60, so it stays in minutes and reads "60 min". 2880 minutes are exactly
// 48 hours, the first value told in days, and its ".0" is dropped.
test.each([
  [undefined, '—'],
  [0.001, '1 sec'],
  [0.2, '12 sec'],
  [59.6, '60 min'],
  [90, '1.5 h'],
  [600, '10 h'],
  [2880, '2 days'],
  [21_600, '15 days'],
])('%s minutes are %s', (minutes, text) => expect(duration(minutes)).toBe(text));

// A period before of 0 never reaches the division. 100 after 99 is 1.01% and rounds to 1; 1000
// after 1004 is about 0.4%, rounds to 0 and so counts as the same, though the numbers differ.
test.each([
  [5, 0, 'none the period before', 'up'],
  [0, 0, 'none the period before either', 'flat'],
  [100, 99, 'up 1% on the 7 days before', 'up'],
  [50, 100, 'down 50% on the 7 days before', 'down'],
  [1000, 1004, 'the same as the 7 days before', 'flat'],
])('%i after %i', (now, before, text, dir) => expect(change(now, before, 7)).toEqual({ text, dir }));

/**
 * A country with no figures at all. Its week1 of null with a week1Of of 0 means that nobody can be
 * judged, so a case about coming back has to set both.
 */
const place = (country: string, about: Partial<PlaceRow> = {}): PlaceRow => ({
  country,
  visitors: 0,
  downloads: 0,
  started: 0,
  devices7d: 0,
  active7d: 0,
  week1: null,
  week1Of: 0,
  accounts: 0,
  ...about,
});

// By cameBack, DE is worth 1/3, SE 0, and AT and BR -1 each, as they have nobody to judge.
test('places: nobody to judge is below nobody who came back; people without a country stand apart', () => {
  const places = [
    place('SE', { week1: 0, week1Of: 3 }),
    place('DE', { week1: 1 / 3, week1Of: 3, visitors: 2 }),
    place('?', { accounts: 1, visitors: 9 }),
    place('BR'),
    place('AT', { visitors: 1 }),
  ];
  // Reads the known countries alone; the '?' row is checked by itself further down.
  const order = (token: string | null) => sortPlaces(places, token).known.map(({ country }) => country);
  // AT and BR tie at -1, and AT's one visitor puts it first. The next order has AT before BR as
  // well, which shows that ties are not turned round with the column.
  expect(order('cameBack-up')).toEqual(['AT', 'BR', 'SE', 'DE']);
  expect(order('cameBack')).toEqual(['DE', 'SE', 'AT', 'BR']);
  // Not a column, though every object has a property of that name, so the order is by visitors: 2,
  // 1, 0, 0. BR and SE tie there and go by code.
  expect(order('constructor')).toEqual(['DE', 'AT', 'BR', 'SE']);
  expect(sortPlaces(places, null).unknown?.country).toBe('?');
  // The 12 visitors are 2 + 9 + 1, with the 9 from the row without a country. One of the 3 judged
  // in DE came back and none of the 3 in SE, hence 1 of 6.
  expect(placeTotals(places)).toMatchObject({ visitors: 12, kept: 1, of: 6 });
  expect(filterPeopleLine(places)).toMatch(/ 1 person has no country on record and is in no country\.$/);
  expect([nextSort(null, 'visitors'), nextSort('visitors-up', 'visitors')]).toEqual([
    'visitors-up',
    'visitors',
  ]);
});

// A date in May lies before the window and needs no note, so the first two cases name one figure
// only. The December date falls inside it. Equal dates share a phrase, and unequal notes get one
// each.
test.each([
  [null, '2026-05-04', 'Visitors are not collected yet.'],
  ['2026-05-04', null, 'Download clicks are not collected yet.'],
  ['2026-12-05', '2026-12-05', 'Visitors and download clicks are counted since 5 Dec.'],
  ['2026-12-05', null, 'Visitors are counted since 5 Dec and download clicks are not collected yet.'],
])('visitors since %s, clicks since %s', (visitors, downloads, text) => {
  const window = { days: 30, since: '2026-12-01T00:00:00.000Z', until: '' };
  const line = notCollectedLine({ growth: { recorded: { visitors, downloads } }, window });
  expect(line).toBe(`${text} Days before that were not collected, so they are not zeros.`);
});

test('what is hidden', () => {
  const total = (count: number) => ({ total: count });
  const visits = { total: 0, team: 0, test: 0, bot: 0, byAddress: 0 };
  // No visits are hidden here, but accounts are, which is the case where the first sentence has
  // nothing to count and the second still appears.
  const hidden = {
    visits,
    accounts: total(3),
    downloads: total(0),
    updateChecks: total(0),
    sharedKept: 2,
    unsorted: 1,
    sortedSince: '2026-10-12',
  };
  expect(hiddenLine(hidden, 'real')).toBe('No visits hidden in this range. Also hiding 3 accounts.');
  // Test runs stay at 0 and are missing from the expected reasons; the accounts go to 0 so that no
  // "Also" sentence follows.
  const some = { ...hidden, visits: { ...visits, total: 12, team: 10, bot: 2 }, accounts: total(0) };
  expect(hiddenLine(some, 'everyone')).toBe('Including 12 visits we would hide: our team 10, bots 2.');
  // One by address and two kept in: the singular of the first sentence and the plural of the
  // second, joined by a space.
  expect(addressLine({ ...hidden, visits: { ...visits, byAddress: 1 } })).toBe(
    '1 of these only shares an address with one of us that day, so it could be someone else. 2 visits from a busy address we also used are kept in, so they could be us.',
  );
  expect(unsortedLine(hidden)).toBe(
    '1 visit from before 12 Oct is not sorted, so they may still include some of us.',
  );
});

test('the way from a visit to the right file', () => {
  const step = { label: '', note: '', outside: 0, dropped: 0 };
  // There are more clicks than visitors, 6 to 4, so the bar would be 150 wide if it were not
  // capped at 100. 'answered' has more people than 'connected', so a later step may grow.
  const activation = {
    visits: { visitors: 4, downloadPeople: 6 },
    steps: [
      { ...step, key: 'started', people: 8 },
      { ...step, key: 'connected', people: 2, dropped: 6, outside: 1 },
      { ...step, key: 'answered', people: 3 },
    ],
    biggestDrop: 'connected',
  };
  const { visits, people } = pathRows({ activation });
  expect(visits.map(({ width }) => width)).toEqual([100, 100]);
  // 'searched' is not among the steps given; pathRows puts it in right after 'connected'.
  expect(people.map(({ key }) => key)).toEqual(['started', 'connected', 'searched', 'answered']);
  expect(people[1]).toMatchObject({
    share: '25% of the first step',
    drop: '6 fewer than the step before (75%)',
    outside: '1 of them skipped the step before',
    isBiggest: true,
  });
  expect(dropLine({ activation })).toBe('6 fewer than the step before (75%) · 2 of 8 got there');
  expect(dropLine({ activation: { ...activation, biggestDrop: '' } })).toBe('Nobody has dropped out yet.');
  const computers = { label: '', rateOfFirst: 0, dropped: 0 };
  // Nobody reaches the second step: 0 of 9 is a width of 0, which is raised to 2, while the share
  // still says 0%.
  const setup = [
    { ...computers, key: 'a', computers: 9 },
    { ...computers, key: 'b', computers: 0, dropped: 9 },
  ];
  expect(setupRows({ setup, setupDrop: 'b' })[1]).toMatchObject({
    width: 2,
    share: ' · 0%',
    drop: '9 stopped before this step',
  });
});

test('versions, updates and devices', () => {
  const install = (version: string, platform: string, arch: string, installs: number) => ({
    version,
    platform,
    arch,
    installs,
  });
  // 1.2.0 comes as two installs, 5 and 7, which have to be added up to 12 of 24, a share of 0.5.
  // '__proto__' is a name that a plain object used as a map would not keep as an ordinary key, and
  // 'plan9' is a platform that ends up under "Other".
  const versions = [
    install('1.2.0', 'mac', 'arm64', 5),
    install('__proto__', 'plan9', '', 12),
    install('1.2.0', 'windows', 'x64', 7),
  ];
  // The cast lets the case give just the health fields it is about.
  const rows = versionRows({ health: { versions, latestVersion: '1.2.0' } } as TeammateUsage);
  expect(rows[0]).toEqual({
    version: '1.2.0',
    installs: 12,
    share: 0.5,
    isNewest: true,
    computers: 'Windows 7 · Mac · Apple silicon 5',
  });
  expect(rows[1]).toMatchObject({ version: '__proto__', computers: 'Other 12' });
  // The arguments are, in order, computers seen, those that cannot update themselves and those
  // that do not say.
  const updates = (seen: number, cannot: number, unknown: number) =>
    updateStatesLine({ health: { updates: { seen, cannot, unknown } } });
  expect(updates(0, 0, 0)).toBe('No computer was online in the last 7 days.');
  expect(updates(9, 0, 2)).toBe('Every computer that says so updates itself (2 on apps too old to say).');
  expect(updates(9, 2, 0)).toBe('2 of 9 computers online this week cannot update themselves.');
  // All zero, which gives a dash; the case after it raises two counts and expects only those two
  // to be named.
  const nothing = {
    photoSearches: 0,
    summon: 0,
    shareSends: 0,
    widgetTaps: 0,
    drawerInserts: 0,
    drawerCards: 0,
  };
  expect(deviceExtras(nothing)).toBe('—');
  expect(deviceExtras({ ...nothing, summon: 1, drawerCards: 2 })).toBe('1 summon · 2 link cards in Messages');
});

test('weeks in which nobody began have no row, and an outcome that nobody had no part', () => {
  // The first week has a cell but a size of 0, and it is the size that leaves it out. In the
  // second, 0.125 is 12.5% and rounds up to 13, while null stays null and does not become 0.
  const cohorts = [
    { week: '2026-12-07', size: 0, cells: [0.2] },
    { week: '2026-12-14', size: 1, cells: [0.125, null] },
  ];
  const retention = { cohorts } as TeammateUsage['retention'];
  expect(cohortGrid({ retention })).toMatchObject({
    rows: [{ label: 'Week of 14 Dec', sub: '1 person', cells: [13, null] }],
    columns: ['Week 1', 'Week 2'],
  });
  // Without any cohort there are still 8 week columns.
  expect(cohortGrid({ retention: { ...retention, cohorts: [] } }).columns).toHaveLength(8);
  // Three of the five outcomes are 0 and get no part, so only the two with asks in them are left,
  // in the order shown.
  const outcomes = { sent: 4, declined: 0, expired: 0, open: 1, cancelled: 0 };
  expect(outcomeSegments({ engagement: { outcomes } }).map(({ label }) => label)).toEqual([
    'Sent',
    'Still open',
  ]);
});

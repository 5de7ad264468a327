/*
 * Checks how uses are counted, how a send is remembered, when something can be sent later and
 * which facts a problem report keeps. Clocks, counters and stores are handed in as closures, so a
 * test moves time by setting `now` and reads back what was written. `journal` gives the send tests
 * a store in memory that also counts its writes.
 */
import { expect, test } from 'vitest';
import { laterChoices } from './later-choices.ts';
import { sanitizeReportFacts } from './report-facts.ts';
import { drainDrawer, SearchRun } from './search-run.ts';
import { type JournalStore, readAll, setJournal } from './send-journal.ts';
import { type DayCounts, mergeCounts, parseTally, reportBody } from './use-report.ts';

// A fraction, a negative and an unknown name are dropped, while `widgetTaps` is cut to 10_000. A
// day whose counts all drop stays as an empty one; a day with a malformed key or with null goes.
test('a stored tally keeps known days and whole counts', () => {
  const days = {
    '2026-03-09': { searches: 2, found: 2.5, photoFound: -3, widgetTaps: 10 ** 9, words: 4 },
    '2026-3-9': { searches: 1 },
    '2026-03-10': { found: 0 },
    '2026-03-11': null,
  };
  expect(parseTally(JSON.stringify({ v: 1, off: 'yes', days, more: 1 }))).toEqual({
    v: 1,
    days: { '2026-03-09': { searches: 2, widgetTaps: 10_000 }, '2026-03-10': {} },
  });
  for (const text of [null, '{', '7', '[]']) expect(parseTally(text)).toEqual({ v: 1, days: {} });
  expect(mergeCounts({ searches: 1 }, { searches: 2, found: 1 })).toEqual({ searches: 3, found: 1 });
});

test('a report of a day has every count of its surface, and no more finds than searches', () => {
  const day = { deviceId: 'd', day: '2026-03-09', os: 'iOS 19', version: '4', setup: 'photos' };
  const counts = { searches: 5, found: 7.9, photoSearches: 1, photoFound: 3 };
  // 7.9 finds become 7 by rounding down, then 5 by the cap at `searches`. `photos` is no step of a
  // browser, so the setup falls back to the last step it has.
  expect(reportBody({ ...day, surface: 'browser', counts })).toEqual({
    deviceId: 'd',
    on: '2026-03-09',
    surface: 'browser',
    setup: 'notify',
    counts: { searches: 5, found: 5 },
  });
  expect(reportBody({ ...day, surface: 'phone', counts })).toMatchObject({
    os: 'iOS 19',
    setup: 'photos',
    counts: { photoFound: 1, drawerCards: 0 },
  });
});

test('letters typed one after the other are one search, and its results one find', () => {
  const counted: string[] = [];
  let now = 0;
  const run = new SearchRun(
    undefined,
    (name) => void counted.push(name),
    () => now,
  );
  // No search is open yet, so this counts no find.
  run.used();
  // The gaps are 200 and 48_800 ms, both within the minute, so the run stays open.
  for (const at of [1000, 1200, 50_000]) {
    now = at;
    run.searched();
  }
  run.used();
  run.used();
  expect(counted).toEqual(['searches', 'found']);
  // The find closed the run, so this counts although the clock stands still. The next one counts
  // because 60_001 ms is just over the gap.
  run.searched();
  now += 60_001;
  run.searched();
  expect(counted).toEqual(['searches', 'found', 'searches', 'searches']);
});

test("a phone's drawer is drained while uses are counted", async () => {
  const merged: [string, DayCounts][] = [];
  const told: boolean[] = [];
  const drain = (on: boolean) =>
    drainDrawer({
      drawer: {
        counts: async (isOn) => {
          told.push(isOn);
          return { '2026-03-09': { inserts: 2, cards: 0.5 }, '2026-03-10': {} };
        },
      },
      tally: { on: () => on, merge: (...day) => void merged.push(day) },
      log: console,
    });
  // While counting is off the drawer is still asked, with false, but nothing is merged.
  await drain(false);
  await drain(true);
  expect([told, merged]).toEqual([[false, true], [['2026-03-09', { drawerInserts: 2 }]]]);
});

function journal(text: string | null = null) {
  const store = { text, writes: 0 };
  const journalStore: JournalStore = {
    get: () => store.text,
    set: (next) => {
      store.writes++;
      store.text = next;
    },
    clear: () => {
      store.text = null;
    },
  };
  // The closures change this same object, so `kept.text` and `kept.writes` stay current.
  return Object.assign(store, { journalStore });
}

test('a send that was cut short is found again, and one that ended is not', () => {
  const kept = journal();
  let now = 1_000_000;
  const to = { owner: 'ada', n: 12, to: ['p:ben'], confirmedAll: true, now: () => now };
  const refs = Array.from({ length: 12 }, (_, index) => `file ${index}`);
  const cut = setJournal(kept.journalStore, { ...to, refs });
  const other = setJournal(kept.journalStore, { ...to, refs: ['a', 'a'] });
  expect(other.left).toBe(1);
  kept.writes = 0;
  // Ten files in 100 ms stay below the 500 ms between writes. The eleventh comes 600 ms after the
  // first write and is stored.
  for (const ref of refs.slice(0, 10)) {
    now += 10;
    cut.done(ref);
  }
  expect(kept.writes).toBe(0);
  now += 500;
  cut.done(refs[10]!);
  cut.done('unknown');
  other.done('a');
  expect(readAll(kept.journalStore, now)).toMatchObject([{ id: cut.id, owner: 'ada', left: ['file 11'] }]);
  // Eight days are over the limit of seven, so this read also clears the store.
  expect(readAll(kept.journalStore, now + 8 * 24 * 3_600_000)).toEqual([]);
  cut.end();
  cut.done('file 11');
  expect(kept.text).toBeNull();
});

test('a journal without its damaged sets', () => {
  const set = { v: 2, id: 'x', owner: 'ada', at: 0, n: 1, to: ['p:ben'], confirmedAll: false, left: ['a'] };
  const bad = [
    { owner: '' },
    { n: 1.5 },
    { left: [] },
    { left: ['a'.repeat(129)] },
    { to: ['../x'] },
    { to: ['p:../x'] },
  ];
  // Each fault breaks one rule of `isSet`, such as 129 characters where 128 are allowed; the one
  // good set has to outlive them all.
  const kept = journal(JSON.stringify({ v: 2, sets: [...bad.map((fault) => ({ ...set, ...fault })), set] }));
  expect(readAll(kept.journalStore, 1)).toEqual([set]);
  expect(JSON.parse(kept.text!).sets).toEqual([set]);
  const old = journal('{"v":1,"sets":[]}');
  expect([readAll(old.journalStore, 1), old.text]).toEqual([[], null]);
});

test.each([
  ['Sunday at 16:00', new Date(2026, 2, 8, 16), ['tonight 8 18', 'tomorrow 9 9']],
  ['Monday at 17:30', new Date(2026, 2, 9, 17, 30), ['tomorrow 10 9', 'monday 16 9']],
  ['the last day of an ask', new Date(2026, 2, 11, 10), ['tonight 11 18']],
])('times to send later: %s', (_, now, choices) => {
  // The case with one choice expires at 8 the next morning, before a send at 9 could go.
  const expires = choices.length === 1 ? new Date(2026, 2, 12, 8) : new Date(2026, 2, 30);
  const told = laterChoices(now, expires.getTime()).map(({ kind, at }) => {
    const date = new Date(at);
    return `${kind} ${date.getDate()} ${date.getHours()}`;
  });
  expect(told).toEqual(choices);
});

test('a report of a problem holds known facts only', () => {
  // A line break, an unknown name and tags of the wrong form are dropped one by one; `os` is only
  // trimmed.
  const facts = { os: ' macOS 15.2 ', tier: 'a\nb', name: 'Ada', errorTags: ['<b>', 7] };
  expect(sanitizeReportFacts(facts)).toEqual({ os: 'macOS 15.2' });
  expect(sanitizeReportFacts({ errorTags: ['auth-cookie', ''] })).toEqual({ errorTags: ['auth-cookie'] });
  expect(sanitizeReportFacts('os')).toEqual({});
});

// What is made, taken up and commented: the parts of each answer add up to its totals, and two answers never differ about the same.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { People } from '../../accounts/people.ts';
import type { World } from '../../serving/area.ts';
import { DAY_MS } from '../history/event-days.ts';
import type { CommentBox } from '../history/product-events.ts';
import { commentReturns } from './comments/comment-returns.ts';
import { commentStats } from './comments/comment-stats.ts';
import { desktopUse } from './desktop-use/desktop-use.ts';
import { explainerStats } from './explainers/explainer-stats.ts';
import { feedFunnel } from './feed-funnel/feed-funnel.ts';
import { generationStats } from './generations/generation-stats.ts';
import { type Asked, type Question, questionOf } from './measures/question.ts';
import { signUpsIn } from './measures/sign-ups.ts';
import { pageEditing } from './page-editing/page-editing.ts';

const folder = mkdtempSync(join(tmpdir(), 'lx-making-'));
const people = new People(join(folder, 'people.json'));
/**
 * Has just three fields of a World, hence the cast through unknown. Code under test that reads
 * another field of it would find undefined.
 */
const world = { people, workspaces: [], options: { folder } } as unknown as World;
afterAll(() => rmSync(folder, { recursive: true }));

/** A Tuesday. */
const now = Date.UTC(2026, 10, 17, 12);
const sum = <Row>(rows: readonly Row[], of: (row: Row) => number): number =>
  rows.reduce((total, row) => total + of(row), 0);
const sumOf = (counts: Record<string, number>): number => sum(Object.values(counts), (count) => count);

// Each case runs all the checks below on one question, so that a filter by people or country which
// one answer applies and another forgets shows up as a difference.
test.each([{ days: 30 }, { days: 7, people: 'everyone' }, { days: 30, country: 'DE' }] as Asked[])(
  '%o',
  (asked) => {
    const question = questionOf(world, { ...asked, now });
    const made = generationStats(question);
    // Edits have a row among the kinds but are not in totals.made, so they are left out here. The
    // days and doors are added up as they come.
    const isNew = ({ kind }: { kind: string }): boolean => kind !== 'edit';
    expect(sum(made.daily, (day) => sumOf(day.made))).toBe(made.totals.made);
    expect(sum(made.kinds.filter(isNew), (row) => row.made)).toBe(made.totals.made);
    expect(sum(made.doors, (door) => door.made)).toBe(made.totals.made);
    // Choosing a kind must narrow the doors as well as the kinds: both have to add up to the decks
    // alone.
    const decks = generationStats(question, new URLSearchParams('kind=deck'));
    expect(decks.kinds).toEqual(made.kinds.filter(({ kind }) => kind === 'deck'));
    expect(sum(decks.doors, (door) => door.made)).toBe(sum(decks.kinds, (row) => row.made));
    // Costs are fractions added up in different orders, so they are compared to six decimals and
    // not exactly.
    expect(sum(made.kinds, ({ costUsd }) => costUsd)).toBeCloseTo(made.totals.costUsd, 6);
    expect(made.totals.costUsd).toBeLessThan(made.totals.allAiUsd);
    // The list of countries stays whole even when one is chosen. With DE, only its row is compared
    // with the total, yet more than five rows must still be there.
    const countries = made.byCountry!;
    const own = asked.country ? countries.filter(({ country }) => country === asked.country) : countries;
    expect(sum(own, (row) => row.made)).toBe(made.totals.made);
    expect(countries.length).toBeGreaterThan(5);

    const { headline, funnel, unitCost, plays } = explainerStats(question);
    // The same explainers are counted by two answers: made and succeeded in the row of generations
    // have to match explainers and finished in the headline.
    const explainers = made.kinds.find(({ kind }) => kind === 'explainer')!;
    expect([headline.explainers, headline.finished]).toEqual([explainers.made, explainers.succeeded]);
    expect(headline.costUsd).toBeCloseTo(explainers.costUsd, 6);
    expect(funnel.inserted).toBeLessThanOrEqual(funnel.sample.finished!);
    // Engine, length and voice each split the same finished explainers, so each split has to reach
    // the full count, with no row that lacks a key.
    for (const rows of [unitCost.engine, unitCost.length, unitCost.voice]) {
      expect(rows.map(({ key }) => key)).not.toContain('');
      expect(sum(rows, ({ finished }) => finished)).toBe(headline.finished);
      // The mean is taken over explainers, not over rows: rows that cost 2 and 4 for three
      // explainers together give 2, whatever the means of the rows are.
      const each = sum(rows, ({ costUsd }) => costUsd) / headline.finished;
      expect(each).toBeCloseTo(unitCost.all.mean!, 6);
    }
    expect(sum(plays.surfaces, ({ begun }) => begun)).toBe(plays.begun);

    const feed = feedFunnel(question);
    expect(sum(feed.campaigns, ({ landings }) => landings)).toBe(feed.totals.landings);
    expect(sum(feed.segments.device, ({ sessions }) => sessions)).toBe(feed.totals.landings);
    expect(feed.coverage!.signupsTotal).toBe(signUpsIn(question).length);

    const { counts, buckets } = desktopUse(question);
    for (const kind of ['opened', 'downloads', 'installs'] as const)
      expect(sum(buckets, (bucket) => sumOf(bucket[kind]))).toBe(counts[kind].current);

    const { surfaces, totals, ui, deletes, ...comments } = commentStats(question);
    expect(sum(surfaces, (surface) => surface.comments)).toBe(totals.comments);
    // Deleted ones are in no count.
    expect(deletes.length).toBeGreaterThan(0);
    // The same comments seen twice: as the end of the funnel of doors, and as the row of the
    // editor among the surfaces.
    expect(ui?.doors?.converted).toBe(surfaces.find(({ surface }) => surface === 'EDITOR')!.comments);
    // As above, the countries are not narrowed by the chosen one, so the test picks its row
    // itself.
    const there = comments.countries.filter(({ country }) => !asked.country || country === asked.country);
    expect(sum(there, ({ count }) => count)).toBe(totals.comments);
  },
);

test('the sample is a part of everyone, and a kind of page a part of the sample', () => {
  const question = questionOf(world, { days: 30, now });
  const countFor = (query: string): number =>
    sum(pageEditing(question, new URLSearchParams(query)).totals, ({ n }) => n);
  const sample = countFor('source=sample');
  // Without a kind, the sample covers these four together. A fifth kind in the sample would have
  // to be added here, or the sum falls short.
  const kinds = ['doc', 'slides', 'page', 'sheet'].map((kind) => countFor(`source=sample&kind=${kind}`));
  expect(sum(kinds, (n) => n)).toBe(sample);
  expect(sample).toBeLessThan(countFor('kind=doc'));
  // Outside the sample, a query that names no kind means doc.
  expect(countFor('kind=doc')).toBe(countFor(''));
});

test.each(['', 'source=sample', 'source=sample&kind=doc'])(
  'the countries of the editor’s offers add up to all that were made: %s',
  (query) => {
    const question = questionOf(world, { days: 7, country: 'DE', now });
    const asked = new URLSearchParams(query);
    // The countries are listed for everywhere although DE is chosen, so they are compared with the
    // totals of question.anywhere. Only the actions shown and listed are offers; other actions
    // would make the sum too large.
    const offered = pageEditing(question.anywhere, asked).totals.filter(({ action }) =>
      ['shown', 'listed'].includes(action),
    );
    const { countries } = pageEditing(question, asked);
    expect(sum(countries, ({ count }) => count)).toBe(sum(offered, ({ n }) => n));
  },
);

test('who comments for the first time is judged by a week that is over', () => {
  const box = (person: string, daysAgo: number): CommentBox => {
    const at = now - daysAgo * DAY_MS;
    return { person, at, postedAt: at } as CommentBox;
  };
  // Each name tells its case. The comment of 50 days ago lies before the range of 30 days, which
  // makes "long known" a returning commenter and not a new one.
  const boxes = [
    box('long known', 50),
    box('long known', 3),
    box('back soon', 20),
    box('back soon', 14),
    box('back late', 20),
    box('back late', 2),
    box('only once', 9),
    box('just now', 1),
  ];
  const question = questionOf(world, { days: 30, now });
  // Replaces only where the comments come from and who counts as a visitor, since these names
  // belong to no account. The range is that of the real question.
  const asked: Question = {
    ...question,
    history: { ...question.history, comments: () => boxes },
    isVisitor: () => true,
  };
  // New are all but "long known". Two of these four came back, but only "back soon" within 7 days,
  // after 6; "back late" took 18. "just now" began yesterday, so its week isn't over and 3 are
  // eligible. By days in the range, "long known", "only once" and "just now" have one each, the
  // other two have two.
  expect(commentReturns(asked)).toEqual({
    newCommenters: 4,
    cameBack: 2,
    eligible7d: 3,
    back7d: 1,
    returning: 1,
    commentDays: [
      { bucket: '1', people: 3 },
      { bucket: '2', people: 2 },
      { bucket: '3–5', people: 0 },
      { bucket: '6 or more', people: 0 },
    ],
  });
});

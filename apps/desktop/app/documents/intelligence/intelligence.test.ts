/*
 * Checks the plain functions behind the proposals with made-up input: when a job is due, how a
 * page's text is cut to a limit, what counts as its layout, and how the program's own findings are
 * ordered among the proposals. Times are passed in as numbers, so no clock is needed.
 */
import { describe, expect, test } from 'vitest';
import type { PageIntelItem } from '#shared/documents/intelligence/items.ts';
import { CHECK_EVERY_MS, dueJobs, type JobState, QUIET_MS } from './due-jobs.ts';
import { arrange, chipFacts, pageCheckItems, pageErrorItems } from './own-items.ts';
import { layoutOf, shareOut, TAB_REST } from './reading.ts';

describe('a page is read again', () => {
  // At 100,000 both waits of the sense check, 8,000 after the edit at 0 and 60,000 after the
  // asking at 0, are over. In the table, therefore, only what differs between `asked` and `state`
  // decides.
  const asked = { at: 0, reading: 'a', content: 'a', layout: 'p' };
  const state: JobState = { now: 100_000, asked: {}, reading: 'b', content: 'b', lastEditAt: 0, layout: 'p' };

  test.each([
    ['the first time', {}, ['semantic-check', 'look', 'next-step']],
    ['for its sense and next step when its words have changed', { asked }, ['semantic-check', 'next-step']],
    [
      'for its look when the layout has changed',
      { asked, layout: 'h1,p' },
      ['semantic-check', 'look', 'next-step'],
    ],
    ['not for its sense when only the place in it has changed', { asked, content: 'a' }, ['next-step']],
    ['not at all while it is the same', { asked, reading: 'a', content: 'a', layout: 'x' }, []],
    [
      'at once for whatever has changed when it must be',
      { asked, fresh: true, lastEditAt: 99_999 },
      ['semantic-check', 'look', 'next-step'],
    ],
  ])('%s', (_, { asked: last, ...more }: Partial<JobState> & { asked?: object }, due) => {
    const jobs = ['semantic-check', 'look', 'next-step'] as const;
    // Every job gets the same last asking; without one, all count as never asked.
    const all = last ? Object.fromEntries(jobs.map((job) => [job, last])) : {};
    expect(dueJobs(jobs, { ...state, ...more, asked: all }).due).toEqual(due);
  });

  test('for its sense only after a pause, and says when that will be', () => {
    // The later of 99,000 + 8,000 and 0 + 60,000 is 107,000, which is 7,000 from now.
    const wait = dueJobs(['semantic-check'], {
      ...state,
      asked: { 'semantic-check': asked },
      lastEditAt: 99_000,
    });
    expect(wait).toEqual({ due: [], nextInMs: QUIET_MS - 1000 });
    // Here the last asking decides: 90,000 + 60,000 is 150,000, so 50,000 remain.
    const soon = { ...asked, at: 90_000 };
    expect(dueJobs(['semantic-check'], { ...state, asked: { 'semantic-check': soon } }).nextInMs).toBe(
      CHECK_EVERY_MS - 10_000,
    );
  });
});

test('short tabs stay whole, and only one that loses lines says so', () => {
  // Each line has 99 characters and a line break, so `len` agrees with the joined length.
  const part = (len: number) => ({
    lines: Array.from({ length: len / 100 }, () => 'x'.repeat(99)),
    len,
    cut: false,
    tab: true,
  });
  const lines = shareOut([part(5000), part(100), part(1000)], 3000);
  expect(lines.join('\n').length).toBeLessThanOrEqual(3000);
  expect(lines.filter((line) => line === TAB_REST)).toHaveLength(1);
  // The last 11 lines are the two short tabs, 1 and 10 lines, which both fit whole; the cut falls
  // on the first.
  expect(lines.slice(-11).every((line) => line !== TAB_REST)).toBe(true);
  expect(shareOut([part(100)], 3000)).toHaveLength(1);
});

test('a layout is the same while only words change', () => {
  const outline = '# A\none\ntwo\n- a\n- b\n--- tab 2: Costs\n[table 3x3]\n[what it does: x]';
  // Neighbouring lines of the same kind count once: "one" and "two" give a single `p`, the two
  // list items a single `li`. One more line of plain text therefore changes nothing.
  expect(layoutOf(outline)).toBe('h1,p,li,tab,table,p');
  expect(layoutOf(outline.replace('two', 'three\nfour'))).toBe(layoutOf(outline));
});

test('what the program found itself stands with the proposals, the gravest first', () => {
  const idea: PageIntelItem = {
    id: 'idea-1',
    job: 'look',
    type: 'change',
    title: 'x',
    change: { kind: 'ai-edit', prompt: 'x' },
  };
  const errors = pageErrorItems({ lines: ['image', 'script'], urls: ['a.png'], canFix: true }, (key) => key);
  const checks = pageCheckItems({ jobId: 'J-1', classes: ['Odd one'], canFix: false }, (key) => key);
  const { issues, looks } = arrange([idea, ...errors, ...checks]);
  // The check's finding stands between the script and the image error. Its id is built from the
  // job id, "J-1" as "j1", and its place in the list.
  expect(issues.map(({ id }) => id)).toEqual(['pe-script', 'pv-j1-0', 'pe-image']);
  expect(issues[0]!.change).toMatchObject({ kind: 'ai-edit' });
  expect(issues[2]!.spots).toEqual(['a.png']);
  expect(looks).toEqual([idea]);
  // The check is left out here, so the two page errors are the issues.
  expect(chipFacts([idea, ...errors])).toEqual({ issues: 2, ideas: 1, serious: true });
});

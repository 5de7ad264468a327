// The rules behind the workspace settings.
import { afterEach, expect, test, vi } from 'vitest';
import { workedMs } from '../../../../../scripts/worked-ms.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { workspaceRights } from '../rights.ts';
import { domainsFrom } from './access/domains.tsx';
import { choiceState, chosenIds, pollDelay, progressShare, toggleAll, toggleFolder } from './copy/copy-job.ts';
import { emailsInText, withEmails } from './members/emails-in-text.ts';
import { sentLine } from './members/pending-invites.tsx';
import { formatRelativeTime } from './sent-time.ts';
import { settingsTabs, tabAsked } from './tabs.ts';

// Checks the functions behind the settings by calling them directly, without drawing a component.
// Most of the cases are tables of input and expected result, so a new rule usually needs one more
// row. The test of sending times fixes the clock, and this hook gives the real one back after each
// test, so that no later test runs on the fixed time.
afterEach(() => void vi.useRealTimers());

test.each([
  ['a name and angle brackets', 'Ada L. <ada@x.test>, "ben@x.test";ben@x.test', ['ada@x.test', 'ben@x.test']],
  [
    'quotes around, an apostrophe inside',
    "'pat.o'brien@x.test' `c@x.test`",
    ["pat.o'brien@x.test", 'c@x.test'],
  ],
  [
    'a card and a link',
    'EMAIL;TYPE=INTERNET:ada@x.test\n<a href="mailto:ben@x.test?subject=Re:%20you@x.test">',
    ['ada@x.test', 'ben@x.test'],
  ],
  [
    'a sentence, a link in Markdown and curly quotes',
    'Write “ada@x.test”, [ben@x.test](mailto:ben@x.test) or cy@x.test: teacher.',
    ['ada@x.test', 'ben@x.test', 'cy@x.test'],
  ],
  ['nothing that is an address', 'a@b, @x.test, word', []],
])('the addresses in a file: %s', (_what, text, emails) => expect(emailsInText(text)).toEqual(emails));

test('a file without a separator holds nobody up', () => {
  const began = workedMs();
  // The repeated part is one piece of 60,000 characters with 30,000 @ signs. The length is checked
  // before the pattern, which would otherwise try each @ against the whole rest of the piece.
  expect(emailsInText(`${'a@'.repeat(30_000)} ada@x.test`)).toEqual(['ada@x.test']);
  expect(workedMs() - began).toBeLessThan(1000);
  expect(withEmails('ben@x.test; c', ['ada@x.test', 'ben@x.test'])).toBe('ben@x.test, c, ada@x.test');
});

test('which folders are copied', () => {
  const offered = ['a', 'b', 'c'].map((id) => ({ id }));
  // "gone" is chosen but not offered, so it must not turn up among the chosen ids.
  const some = toggleFolder(new Set(['gone']), 'b');
  expect([choiceState(offered, some), chosenIds(offered, some)]).toEqual(['some', ['b']]);
  const all = toggleAll(offered, some);
  expect([choiceState(offered, all), chosenIds(offered, all)]).toEqual(['all', ['a', 'b', 'c']]);
  expect(choiceState(offered, toggleAll(offered, all))).toBe('none');
  // With nothing on offer the state is "none", although the set still holds three ids.
  expect(choiceState([], all)).toBe('none');
});

const folder = (state: 'waiting' | 'copying' | 'done', done = 0, total = 0) => ({
  id: 'f',
  name: 'F',
  state,
  done,
  total,
});

// 0.745 is the mean of 1 for the finished folder and 0.49 for the other, which is 0.98 of its
// half. Nine of three stops at 0.98, so a full 1 is left for a finished copy, and a total of 0
// gives 0 instead of a division by zero.
test.each([
  ['one done, one half-way', 'copying', [folder('done'), folder('copying', 50, 100)], 0.745],
  ['of an unknown size', 'copying', [folder('copying', 3, 0)], 0],
  ['more than there was', 'copying', [folder('copying', 9, 3)], 0.98],
  ['done, whatever the folders say', 'done', [folder('copying', 1, 2)], 1],
  ['no folders', 'starting', [], 0],
] as const)('how far a copy is: %s', (_what, view, folders, share) => {
  expect(progressShare({ view, folders: [...folders] })).toBeCloseTo(share, 10);
  // The limit itself already belongs to the longer delay.
  expect([pollDelay(119_999), pollDelay(120_000)]).toEqual([1500, 4000]);
});

test('when an invitation was sent', () => {
  // Has to come before the first call of minutes(), which counts back from this clock.
  vi.useFakeTimers({ now: Date.parse('2026-05-10T12:00:00Z') });
  const minutes = (count: number) => new Date(Date.now() - count * 60_000).toISOString();
  // A negative count lies in the future and still reads "now", as does 0.98 of a minute, or 58.8
  // seconds. 24 hours turn into "yesterday", and 40 days stay days instead of becoming a month.
  const shown = [-5, 0.98, 59, 23 * 60, 24 * 60, 40 * 24 * 60].map((count) =>
    formatRelativeTime(minutes(count), t, 'en'),
  );
  expect(shown).toEqual(['now', 'now', '59 minutes ago', '23 hours ago', 'yesterday', '40 days ago']);
  expect(formatRelativeTime('soon', t, 'en')).toBe('');
  const invite = { id: '1', email: 'a@x.test', role: 'EDITOR', createdAt: minutes(120) } as const;
  expect(sentLine(invite, t)).toBe('Email sent 2 hours ago');
  // The last sending wins over the creation two hours ago, and a count above 1 picks the other
  // sentence.
  expect(sentLine({ ...invite, lastSentAt: minutes(5), sendCount: 3 }, t)).toBe(
    'Sent 3 times, last 5 minutes ago',
  );
});

test('a tab that the person doesn’t have opens the first one', () => {
  // An editor has no "access" tab, so asking for it gives the first one, while "MEMBERS" is found
  // in spite of its capitals.
  const tabs = settingsTabs(workspaceRights({ role: 'EDITOR', kind: 'STANDARD' }));
  expect([tabs, tabAsked('access', tabs), tabAsked('MEMBERS', tabs)]).toEqual([
    ['general', 'members', 'danger'],
    'general',
    'members',
  ]);
  expect(settingsTabs(workspaceRights({ role: 'OWNER', kind: 'PERSONAL' }))).toEqual(['general', 'danger']);
});

test('domains are taken as people write them', () =>
  expect(domainsFrom(' @Example.com, pat@other.org https://www.school.org/home.')).toEqual([
    ...['example.com', 'other.org', 'school.org'],
  ]));

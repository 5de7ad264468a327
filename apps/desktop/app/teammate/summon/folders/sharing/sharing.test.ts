/*
 * Checks the rules behind the sharing sheets as plain functions, without drawing anything. Folders
 * made by `rule` go through `sharingHome` to see who can ask for what, and through `whoAtTeam` and
 * `whoSummary` to see what a choice would change and how that is told. Smaller tables cover the
 * cloud guessed from a path, the line under a tried search, the rows that rise in a list, and what
 * is said or given back after sharing and closing. The tests share no changing state, so their
 * order doesn't matter.
 */
import { expect, test } from 'vitest';
import type { FolderRule } from '#shared/teammate/records/folder-rule.ts';
import type { TryHit } from '#shared/teammate/records/tried-search.ts';
import type { StandingRule } from '../../../rules/client/types.ts';
import { type WhoAtTeam, whoAtTeam, whoSheetTeam } from '../who/who-at-team.ts';
import { whoSummary } from '../who/who-summary.ts';
import { cloudOf } from './folder-access.tsx';
import { sharingHome } from './sharing-home.ts';
import { climbed } from './try/use-rise.ts';
import { verdictLine } from './try/verdict-line.ts';
import { addedKey, lostByClosing } from './use-share-acts.ts';

/**
 * By default a folder that all of team "a" can ask. A test names just what differs, and `more`
 * wins over the defaults.
 */
const rule = (name: string, more: Partial<FolderRule> = {}): FolderRule => ({
  path: `/home/ada/${name}`,
  name,
  mode: 'ask',
  audience: 'team',
  workspaceIds: ['a'],
  indexed: 1,
  total: 1,
  indexing: false,
  lastIndexedAt: null,
  error: null,
  ...more,
});
/**
 * Takes both kinds of rows: those not shared carry the name themselves, shared ones have it on
 * their folder.
 */
const names = (rows: { name?: string; folder?: FolderRule | null }[]) =>
  rows.map((row) => row.name ?? row.folder?.name);

test('a team sees what reaches it; the rest is offered, with where it is shared already', () => {
  const folders = [
    rule('Offers'),
    rule('Plans', { workspaceIds: ['b', 'c'] }),
    rule('Diary', { mode: 'never' }),
  ];
  // The slash at the end is on purpose: "/home/ada/Offers/" must count as the same folder as
  // "/home/ada/Offers", or Offers would be suggested although it is shared. Photos has no folder
  // and stays, after the real ones.
  const suggestions = ['Offers', 'Photos'].map((name) => ({ path: `/home/ada/${name}/`, name }));
  const home = sharingHome(folders, { teamId: 'a', suggestions });
  expect(names(home.shared)).toEqual(['Offers']);
  expect(home.notShared.map(({ name, elsewhere }) => [name, elsewhere])).toEqual([
    ['Plans', ['b', 'c']],
    ['Diary', []],
    ['Photos', []],
  ]);
});

test('a person and a firm see only what is theirs to ask for', () => {
  const folders = [
    rule('Offers'),
    rule('Wages', { audience: { people: ['ben'] } }),
    rule('Taxes', { workspaceIds: [], connectionIds: ['firm'] }),
  ];
  // Chiara is in team "a" but not among the people of Wages, and Taxes reaches no team at all, so
  // both are named as closed to her.
  const chiara = sharingHome(folders, { teamId: 'a', forUserId: 'chiara' });
  expect([names(chiara.shared), chiara.cantSee]).toEqual([['Offers'], ['Wages', 'Taxes']]);
  // The connection goes before the team, although both are given: Offers is open to team "a" and
  // still closed to the firm.
  const firm = sharingHome(folders, { forConnectionId: 'firm', teamId: 'a' });
  expect([names(firm.shared), firm.notShared, firm.cantSee]).toEqual([['Taxes'], [], ['Offers', 'Wages']]);
});

test('files go by themselves only where the folder says so for this very team', () => {
  const modes = (more: Partial<FolderRule>) =>
    sharingHome([rule('Offers', more)], { teamId: 'a' }).shared[0]?.mode;
  expect(modes({ autoTeams: ['a'] })).toBe('auto');
  expect(modes({ autoTeams: ['b'], workspaceIds: ['a', 'b'] })).toBe('ask');
  // The folder's own mode "auto" isn't enough. The row's mode comes from the grant for this team,
  // and without `autoTeams` it is "ask".
  expect(modes({ mode: 'auto' })).toBe('ask');
});

test.each([
  ['/Users/a/Library/Mobile Documents/x', 'icloud'],
  ['/Users/a/iCloud Drive/x', 'icloud'],
  ['C:\\Users\\a\\OneDrive - Firm', 'onedrive'],
  ['G:\\My Drive', 'gdrive'],
  ['/srv/x', 'cloud'],
])('%s is kept by %s', (path, cloud) => {
  expect(cloudOf(path)).toBe(cloud);
});

// With null for the person, the line speaks of the team. The third case shows that the reason goes
// before the number: "other-team" names the team although the audience is 2. Without a reason, 1
// and 4 have texts of their own for a team, while a person is simply told of by name.
test.each<[hit: Pick<TryHit, 'verdict' | 'skipWhy' | 'audience'>, person: string | null, line: string]>([
  [{ verdict: 'send' }, 'Ben', 'sendPerson Ben'],
  [{ verdict: 'offer' }, null, 'offerTeam Studio'],
  [{ verdict: 'skip', skipWhy: 'other-team', audience: 2 }, 'Ben', 'otherTeam Studio'],
  [{ verdict: 'skip', audience: 1 }, null, 'onlyOne'],
  [{ verdict: 'skip', audience: 4 }, null, 'onlySome 4'],
  [{ verdict: 'skip', audience: 4 }, 'Ben', 'notPerson Ben'],
])('%o for %s', (hit, person, line) => {
  // The last part of the key and the values are joined, so one string checks both the choice of
  // text and what is filled in.
  const { key, params = {} } = verdictLine(hit, person, 'Studio');
  expect([key.split('.').at(-1), ...Object.values(params)].join(' ')).toBe(line);
});

test('only rows that overtook another one have risen', () => {
  // "c" was behind "a" and "b" and is now before them. "new" had no earlier place to rise from,
  // and "a" and "b" moved down without passing each other.
  expect([...climbed(['a', 'b', 'c'], ['new', 'c', 'a', 'b'])]).toEqual(['c']);
});

test('the sheet opens on the team on screen, or on one that can ask', () => {
  const open = (workspaceIds: string[] | undefined, shown: string | null) =>
    whoSheetTeam({ ...(workspaceIds && { workspaceIds }) }, ['a', 'b'], shown);
  // Without `workspaceIds` any team can ask, so the team on screen is kept. "gone" isn't among the
  // person's teams and gives way to the first.
  expect([open(undefined, 'b'), open(undefined, 'gone'), open(['a', 'b'], 'b')]).toEqual(['b', 'a', 'b']);
  // "a" is on screen but only "b" can ask, so "b" is taken. Where none of the known teams can ask,
  // it is the one on screen, or the first if there is none.
  expect([open(['x', 'b'], 'a'), open(['x'], 'a'), open([], null)]).toEqual(['b', 'a', 'a']);
});

// Leaving one team of a folder that had no list must write out the others: "nobody" at "a" leaves
// "b". In the third case "stranger" is dropped as no member of the team. In the fourth, Dora isn't
// a member either but was there before and stays, while Ben, who wasn't picked, goes. Picking
// nobody where the audience is "team" leaves it as it is.
test.each<
  [choice: WhoAtTeam['choice'], folder: Partial<FolderRule>, picked: string[], teams: string[], who: unknown]
>([
  ['nobody', { workspaceIds: undefined }, [], ['b'], 'team'],
  ['everyone', { workspaceIds: ['b'], audience: { people: ['dora'] } }, [], ['b', 'a'], 'team'],
  ['some', {}, ['ben', 'stranger'], ['a'], { people: ['ben'] }],
  ['some', { audience: { people: ['dora', 'ben'] } }, [], ['a'], { people: ['dora'] }],
  ['some', {}, [], ['a'], 'team'],
])('%s of %o', (choice, folder, picked, workspaceIds, audience) => {
  const at = { teamId: 'a', allTeams: ['a', 'b'], members: ['ben', 'chiara'], choice, picked };
  expect(whoAtTeam(rule('Offers', folder), at)).toEqual({ workspaceIds, audience });
});

test('what will be is said in whole sentences', () => {
  const t = (key: string, words = {}) => [key.split('.').at(-1), ...Object.values(words)].join(' ');
  const given = {
    folder: { autoTeams: ['a'] },
    teams: ['a', 'b', 'c'].map((id) => ({ id, name: id.toUpperCase() })),
    teamId: 'a',
    people: [],
    auto: { kind: 'on' as const },
  };
  const say = (workspaceIds: string[], more = {}) =>
    whoSummary({ ...given, next: { workspaceIds, audience: 'team' }, ...more }, t, 'en');
  expect(say([])).toBe('sumNone');
  // The next teams are given as "b", "a" and told as A and B, in the order of `teams`. The one
  // left over, C, gets the sentence of its own.
  expect(say(['b', 'a'])).toBe('sumYes A and B sumNo C sumAuto');
  const auto = { kind: 'off' as const, teamId: 'a', teamName: 'A', canChange: true };
  // With all three teams included, nobody is left for "sumNo". As the team has automatic sending
  // off, "sumAuto" is missing too, although the folder is still set to it.
  expect(say(['a', 'b', 'c'], { auto })).toBe('sumYes A, B, and C share');
});

test('a rule gets back only what the closing of a folder has taken from it', () => {
  const sends = (folders: string[], closedTo?: Record<string, string[]>, on = true) =>
    ({ on, what: { folders }, ...(closedTo && { closedTo }) }) as StandingRule;
  // The rule as it is now comes first, the one from before the closing second; the folder closed
  // is Taxes throughout.
  const lost = (rule: StandingRule, before: StandingRule) => lostByClosing(rule, before, 'Taxes');
  const both = sends(['Taxes', 'Leases']);
  const asksFirst = sends(['Taxes', 'Leases'], { '/Taxes': ['a'] });
  // Three ways to lose something count: the folder is gone from the rule, the rule was switched
  // off with the folder still in it, or the rule now has to ask first in team "a".
  expect(lost(sends(['Leases']), both)).toBe(true);
  expect(lost(sends(['Taxes'], undefined, false), sends(['Taxes']))).toBe(true);
  expect(lost(asksFirst, both)).toBe(true);
  // Closed, shared and closed once more: it had asked first before.
  expect(lost(asksFirst, asksFirst)).toBe(false);
  expect(lost(both, both)).toBe(false);
  // Stopped by the person after the closing.
  expect(lost(sends(['Leases'], undefined, false), both)).toBe(false);
  // The rule never named Taxes, so its being off has nothing to do with this closing.
  expect(lost(sends(['Leases'], undefined, false), sends(['Leases']))).toBe(false);
});

// The outcome alone doesn't settle the text. "widened" gives two different ones here: an error on
// the folder says that it can't be read, and an audience without this team's people keeps to
// "shared".
test.each([
  ['addedTo', 'added', {}],
  ['alreadyWith', 'already', {}],
  ['addNotShared', 'not-shared', { mode: 'never' }],
  ['addedCantRead', 'widened', { error: 'EPERM' }],
  // Nobody of this team is among them.
  ['shared', 'widened', { audience: { people: ['ben'] } }],
] as const)('a team’s new folder is told of as “%s” when it was “%s” with %j', (key, outcome, more) => {
  // The dot before and the end after tie the match to the whole last part of the key, so a longer
  // key that merely contains it doesn't pass.
  expect(addedKey(rule('Offers', more as Partial<FolderRule>), outcome, { id: 'a', name: 'Studio' })).toMatch(
    new RegExp(`\\.${key}$`),
  );
});

/*
 * Checks the wording and order of the lines that the sheet lists, with the real English words and
 * not with keys. It goes from the receiver's label, through the whole line of a rule, to the
 * groups of grants and the total count. The grouping test and the last one share one list of
 * rules, so a change to that list moves the results of both.
 */
import { expect, test } from 'vitest';
import { translate } from '../../../core/words/translate.ts';
import type { StandingRule } from '../client/types.ts';
import { groupGrants, withoutAskingCount } from './groups.ts';
import { ruleLine } from './rule-line.ts';
import { sendsTo } from './sends-line.ts';

const t = (key: string, given?: object) => translate('en', key, { ...given });

// Blank names are dropped and doubles count once, so the first row is one person. Two people are
// still named, while two teams are already only counted; an empty list gets a general word.
test.each<[string[], 'teams' | 'people' | 'firms', string, string]>([
  [[' Ben ', 'Ben', ''], 'people', 'one', 'Ben'],
  [['Ben', 'Ada'], 'people', 'one', 'Ben and Ada'],
  [['Ben', 'Ada', 'Jo'], 'people', 'list', '3 people'],
  [[], 'people', 'one', 'someone'],
  [['Studio'], 'teams', 'one', 'Everyone at Studio'],
  [['Studio', 'Lab'], 'teams', 'list', '2 teams'],
  [[], 'teams', 'one', 'everyone'],
])('%j (%s) is %s: %s', (names, unit, kind, label) => {
  expect(sendsTo(t, 'en', names, unit)).toMatchObject({ kind, label });
});

test('a rule for the team names its teams once there are others, and says that newcomers get it, too', () => {
  const rule = { origin: 'said', who: { kind: 'team' } } as const;
  expect(ruleLine(t, 'en', rule, 'invoices', ['Studio'], ['Studio']).note).toBe('Also whoever joins later');
  const to = (own: string[], all: string[]) => ruleLine(t, 'en', rule, 'invoices', own, all).to.label;
  // With Studio alone the rule covers all teams, and "everyone" is enough. Once Lab exists, which
  // the rule doesn't cover, the team must be named.
  expect([to(['Studio'], ['Studio']), to(['Studio'], ['Studio', 'Lab'])]).toEqual([
    'everyone',
    'Everyone at Studio',
  ]);
});

test('a rule for a team that its person has left goes to nobody', () => {
  // The rule has a team id but no known team name, while the person does have a team: together
  // that means it was left. The exact match also shows that the note on newcomers is gone.
  const rule = { origin: 'said', who: { kind: 'team' }, teamIds: ['lab'] } as StandingRule;
  const line = (all: string[]) => ruleLine(t, 'en', rule, 'invoices', [], all);
  expect(line(['Studio'])).toEqual({
    what: 'Invoices',
    to: { kind: 'one', label: 'nobody: you have left its team' },
  });
  // As long as no team has been read, none was left.
  expect(line([]).to.label).toBe('everyone');
});

/**
 * "Alpha" sorts before "Zoe" by letters, so its place after her proves that kind goes before name.
 */
const names = { person: (id: string) => ({ z: 'Zoe', b: 'Ben' })[id], team: () => 'Alpha' };
const person = (userId: string) => ({ kind: 'person', userId });
/**
 * Rules 1 and 4 go to the same person, the older listed first, so that the sorting has something
 * to turn round. Rule 3 is off.
 */
const rules = [
  { id: '1', on: true, effect: 'auto', origin: 'remembered', createdAt: 1, grant: { to: person('z') } },
  {
    id: '2',
    on: true,
    effect: 'auto',
    origin: 'said',
    createdAt: 2,
    grant: { to: { kind: 'team', workspaceId: 'w' } },
  },
  { id: '3', on: false, effect: 'auto', origin: 'said', createdAt: 3, grant: { to: person('b') } },
  { id: '4', on: true, effect: 'auto', origin: 'said', createdAt: 4, grant: { to: person('z') } },
] as StandingRule[];

test('people stand before teams, each with the newest first; what was stopped a moment ago stays', () => {
  const shown = (includeOff: string[]) =>
    groupGrants(rules, names, 'en', { includeOff }).map(({ name, grants }) => [
      name,
      ...grants.map(({ id }) => id),
    ]);
  expect(shown([])).toEqual([
    ['Zoe', '4', '1'],
    ['Alpha', '2'],
  ]);
  // Ben has no other grant, so his group exists only while rule 3 is asked for; by name it then
  // precedes Zoe's.
  expect(shown(['3'])[0]).toEqual(['Ben', '3']);
});

test('a folder’s switch counts once, though two tell of it', () => {
  const own = { on: true, effect: 'auto', origin: 'folder-switch' } as StandingRule;
  // Both rules come from switches, and the folders tell of three: the larger number is taken, not
  // the sum of 5.
  expect(withoutAskingCount([own, own], 3)).toBe(3);
  // Rules 1, 2 and 4 are grants and count as 3; the switch adds 1 even when no folder tells of it.
  // Rule 3 is off and adds nothing.
  expect(withoutAskingCount([...rules, own], 0)).toBe(4);
});

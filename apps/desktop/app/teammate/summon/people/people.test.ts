/*
 * Checks the steps from typing an "@" to showing the answers, mostly by calling the functions
 * directly on plain data. A small directory built once serves the tests of reading names, of
 * suggesting them and of recent faces, while the others make their own people or targets. Since
 * the ids in that directory come from the names, the same person can stand in two workspaces. The
 * expected lists are compared in order, so a change of sorting shows up here as well as a change
 * of matching.
 */
import { expect, test } from 'vitest';
import type { TeammateAsk, TeammateTarget } from '#shared/teammate/records/asks.ts';
import { answersView } from './answers-view.ts';
import { planAsks } from './ask-plan.ts';
import { noteAsked, recentFaces } from './asked-groups.ts';
import { type AskDestination, MYSELF } from './destination.ts';
import { buildDirectory, type DirectoryPerson } from './directory.ts';
import { absorb, suggest } from './name-reading.ts';
import { typedName } from './typed-name.ts';

/**
 * The id comes from the name: "Anouk Smit" becomes "anouk-smit", which a later test relies on.
 * With a string pattern, `replace` changes the first space only, so names here have two words at
 * most. `more` is spread last and therefore wins over the defaults.
 */
const one = (displayName: string, more = {}) => ({
  userId: displayName.toLowerCase().replace(' ', '-'),
  displayName,
  avatarUrl: null,
  online: false,
  isMe: false,
  ...more,
});
const me = one('Ada Lind', { isMe: true });
/**
 * Ben Okafor is in two workspaces with one id, and online in just one of them. "Alone" holds
 * nobody but the user, and "Ada" nobody at all.
 */
const directory = buildDirectory([
  { id: 'home', name: 'Ada', kind: 'PERSONAL', people: [] },
  {
    id: 'design',
    name: 'Design',
    kind: 'STANDARD',
    people: [me, one('Anouk Berg'), one('Anouk Smit'), one('Ben Okafor')],
  },
  {
    id: 'sales',
    name: 'Sales team',
    kind: 'STANDARD',
    people: [me, one('Ben Okafor', { online: true }), one('Đỗ Vân')],
  },
  { id: 'alone', name: 'Alone', kind: 'STANDARD', people: [me] },
]);

/**
 * A chosen team wins over the people. With neither, joining an empty list gives '', which the
 * cases below use for "nobody was read out of the text".
 */
const said = ({ people, team }: AskDestination) => team?.name ?? people.map(({ name }) => name).join();

test.each([
  // While one types a name, it may still become another one.
  ['@Ben', false, '@Ben', ''],
  ['@Ben', true, '', 'Ben Okafor'],
  ['@Ben @Do_Van signed offer', false, 'signed offer', 'Ben Okafor,Đỗ Vân'],
  ['the lease, @ben, please', false, 'the lease, please', 'Ben Okafor'],
  ['lease @Anouk ', false, 'lease @Anouk ', ''],
  ['lease @Anouk Berg ', false, 'lease ', 'Anouk Berg'],
  ['@Ben. Lease', true, '@Ben. Lease', ''],
  ['@everyone lease', true, '@everyone lease', ''],
  ['@Design lease', false, 'lease', 'Design'],
  ['@Sales team lease', false, 'lease', 'Sales team'],
  ['mail ben@okafor.example lease', true, 'mail ben@okafor.example lease', ''],
])('"%s" (done: %s) leaves "%s" for "%s"', (text, isDone, left, names) => {
  const { text: rest, dest } = absorb(text, MYSELF, directory, isDone);
  expect([rest, said(dest)]).toEqual([left, names]);
});

test('an "@" offers the team first, then whoever isn’t chosen yet', () => {
  const names = (partial: string, destination = MYSELF) =>
    suggest(partial, directory, destination).map((name) => ('team' in name ? name.team : name.person).name);
  // With nobody chosen and nothing typed, Design is the one team offered. Once Đỗ Vân is chosen,
  // who is only in Sales team, that team comes first instead.
  expect(names('')).toEqual(['Design', 'Anouk Berg', 'Anouk Smit', 'Ben Okafor', 'Đỗ Vân']);
  // The letter may begin a later word of the name, as in "Vân" or "Smit".
  expect(names('v')).toEqual(['Đỗ Vân']);
  expect(names('s')).toEqual(['Anouk Smit', 'Sales team']);
  const chosen = { people: [directory.people.find(({ name }) => name === 'Đỗ Vân')!], team: null };
  expect(names('', chosen)[0]).toBe('Sales team');
  expect(names('v', chosen)).toEqual([]);
});

test('somebody is called by their first name, unless another one is, too: the next letters tell them apart', () => {
  // Unlike `one`, this takes the id apart from the name, so that the expectations below can be as
  // short as 'j,s'.
  const mate = (userId: string, displayName: string) => ({
    userId,
    displayName,
    avatarUrl: null,
    online: false,
    isMe: false,
  });
  const people = [mate('j', 'Anna Jones'), mate('s', 'anna Smith'), mate('b', 'Ben Okafor')];
  const { people: all } = buildDirectory([{ id: 'studio', name: 'Studio', kind: 'STANDARD', people }]);
  // "Anna" and "anna" count as the same first name in spite of the capital, so both keep their
  // whole names. Ben has no such rival and is called by his first name.
  expect(all.map(({ called }) => called)).toEqual(['Anna Jones', 'anna Smith', 'Ben']);

  const d = { people: all, teams: [] };
  const naming = (text: string, chosen: DirectoryPerson[] = []) => {
    // `typedName` gives null where no name is found. The empty object then leads to no names and
    // an undefined rest, so ['', undefined] below means "none".
    const { names = [], rest } = typedName(text, d, { people: chosen, team: null }) ?? {};
    return [names.map((one) => 'person' in one && one.person.userId).join(), rest];
  };
  // The text before the "@" is kept as it is, with its trailing space; only what follows the name
  // is trimmed at its start.
  expect(naming('the lease @anna')).toEqual(['j,s', 'the lease ']);
  expect(naming('@anna s')).toEqual(['s', '']);
  // Nobody matches "anna the lease" as a whole, so just the first word is looked up, and the rest
  // of the line goes back into the text.
  expect(naming('@anna the lease')).toEqual(['j,s', 'the lease']);
  // Anna Jones is chosen already, which leaves one person whom "anna" can mean.
  expect(naming('@anna the lease', [all[0]!])).toEqual(['s', 'the lease']);
  // Before another word, the beginning of a name isn't enough: "be" is no whole first name.
  expect(naming('@be lease')).toEqual(['', undefined]);
  expect(naming('lease')).toEqual(['', undefined]);
});

const person = (userId: string, ...workspaceIds: string[]): DirectoryPerson => ({
  userId,
  name: userId,
  called: userId,
  avatarUrl: null,
  workspaceIds,
  online: false,
});

test('each person is asked once, in as few workspaces as it takes', () => {
  // Workspace x reaches both a and c, so y is needed for b alone, and a isn't asked there a second
  // time. Two people make an ask of scope 'people' with a list of ids, one makes 'person' with a
  // single id. Nobody can ask d, who shares no workspace.
  const people = [person('a', 'x', 'y'), person('b', 'y'), person('c', 'x', 'z'), person('d')];
  expect(planAsks({ people, team: null }, 'home')).toEqual({
    asks: [
      { scope: 'people', workspaceId: 'x', toUserIds: ['a', 'c'] },
      { scope: 'person', workspaceId: 'y', toUserId: 'b' },
    ],
    unreachable: [people[3]],
  });
  // An ask to oneself goes to the workspace given as the second argument; without one there is
  // nothing to ask.
  expect(planAsks(MYSELF, 'home').asks).toEqual([{ scope: 'self', workspaceId: 'home' }]);
  expect(planAsks(MYSELF, null).asks).toEqual([]);
});

test('people who are asked together are remembered as a group, whatever their order', () => {
  // The ids are stored sorted, so c, a, b and b, c, a raise the count of one group. The last
  // argument becomes its `last`.
  const groups = noteAsked(noteAsked([], ['c', 'a', 'b'], 1), ['b', 'c', 'a'], 2);
  expect(groups).toEqual([{ ids: ['a', 'b', 'c'], count: 2, last: 2 }]);
  // One person alone is no group and changes nothing.
  expect(noteAsked(groups, ['a'], 3)).toEqual(groups);
  // An id that the directory doesn't know is skipped. After the recent ones the others follow,
  // with Ben, who is online, before Anouk Berg, who isn't.
  expect(recentFaces(directory, ['anouk-smit', 'gone']).map(({ name }) => name)).toEqual([
    'Anouk Smit',
    'Ben Okafor',
    'Anouk Berg',
    'Đỗ Vân',
  ]);
});

test('whoever said yes stands first; of many others only their number', () => {
  const target = (id: string, status: TeammateTarget['status'], more = {}) =>
    ({ id, status, delivered: true, decidedAt: null, ...more }) as TeammateTarget;
  // c decided an hour before b, so it must come first although it is listed later. Of those still
  // waiting, a and e were delivered and count as looking, while d wasn't and counts as no answer.
  const targets = [
    target('a', 'waiting'),
    target('b', 'arriving', { decidedAt: '2026-12-28T10:00:00Z' }),
    target('c', 'sent', { decidedAt: '2026-12-28T09:00:00Z' }),
    target('d', 'waiting', { delivered: false }),
    target('e', 'waiting'),
  ];
  const ask = { scope: 'team', status: 'OPEN', targets } as TeammateAsk;
  const shown = (view = answersView(ask)) =>
    view.rows.map((row) => (row.kind === 'yes' ? row.target.id : `${row.state} ${row.targets.length}`));
  expect(shown()).toEqual(['c', 'b', 'looking 2', 'no-answer 1']);
  // Once the ask is done, it no longer matters why somebody didn't answer: a, d and e become one
  // row of three.
  expect(shown(answersView({ ...ask, status: 'DONE' }))).toEqual(['c', 'b', 'settled 3']);
  const nobody = answersView({ ...ask, scope: 'people', status: 'EXPIRED', targets: targets.slice(0, 1) });
  expect(nobody).toMatchObject({ yes: 0, of: 1, closedEmpty: true, firstYesId: null });
});

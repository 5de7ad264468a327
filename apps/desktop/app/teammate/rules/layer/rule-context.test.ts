/*
 * Checks how the screen's state becomes the names that rules are read with, and that these names
 * lead back to the right folder or person. The small builders make partial records, cast to the
 * full types, so a test states only the fields that it is about. Most tests go through
 * `contextOf`; the last also carries names from one context to the next with `knownElsewhere`,
 * then hands the result to the name book and the parser.
 */
import { expect, test } from 'vitest';
import type { TeammateState } from '../../model/model-state.ts';
import { nameBook } from '../client/name-book.ts';
import { parseRule } from '../reading/parse-rule.ts';
import { knownElsewhere, ruleuxCtx } from './rule-context.ts';

/**
 * The name is the last part of the path, as the code under test expects when it puts surrounding
 * folders before it. Without `workspaceIds` the field is undefined, which is a case of its own
 * below.
 */
const folder = (path: string, workspaceIds?: string[]) =>
  ({ path, name: path.split('/').at(-1), mode: 'ask', workspaceIds }) as TeammateState['folders'][number];
const team = (id: string, kind: string, memberCount?: number) =>
  ({ id, name: `Team ${id}`, kind, memberCount }) as TeammateState['workspaces'][number];
const contextOf = (state: Partial<TeammateState>) =>
  ruleuxCtx({ state: { people: [], workspaces: [], folders: [], ...state } }, { list: [] });

test('two folders with one name are told apart by the folder around them', () => {
  const workspaces = [team('a', 'STANDARD', 3), team('b', 'STANDARD', 1), team('me', 'PERSONAL', 1)];
  const folders = [folder('/home/work/Taxes', ['a']), folder('/home/Taxes', []), folder('/home/Leases')];
  const { folderPaths, sharedTeams, folders: names } = contextOf({ workspaces, folders });
  // For the first, "work" is compared with "home", the nearest folder around the other, and one
  // step settles it. "Leases" has no namesake and stays bare.
  expect(names).toEqual(['work/Taxes', 'home/Taxes', 'Leases']);
  // An empty list of teams and an absent one both mean all the teams; the personal space is never
  // among them.
  expect(folderPaths!.map(({ teams }) => teams)).toEqual([
    ['Team a'],
    ['Team a', 'Team b'],
    ['Team a', 'Team b'],
  ]);
  // Only team a has more than one member. When a team's count is unknown the key is left out, so
  // that nobody takes a guess for a number; with no teams at all the count is a known 0.
  expect(sharedTeams).toBe(1);
  expect(contextOf({ workspaces: [team('a', 'STANDARD')] })).not.toHaveProperty('sharedTeams');
  expect(contextOf({ workspaces: [team('me', 'PERSONAL')] }).sharedTeams).toBe(0);
});

test('so are those whose folders around them have one name, too', () => {
  const paths = [
    '/home/2025/Clients/Invoices',
    '/home/2026/Clients/Invoices',
    '/home/Old/Invoices',
    '/home/Old/invoices',
  ];
  const { folderPaths, folders } = contextOf({ folders: paths.map((path) => folder(path)) });
  // "Clients" is around both, so the name grows by one more folder, to the year.
  expect(folders!.slice(0, 2)).toEqual(['2025/Clients/Invoices', '2026/Clients/Invoices']);
  // The last two differ only in case and are namesakes up to the root: they become
  // "home/Old/Invoices" and "home/Old/invoices". The way back to a path must therefore heed case.
  expect(folders!.map(nameBook({ folderPaths }).folderPath)).toEqual(paths);
});

test('two people with one name are told apart by a computer that only one of them has', () => {
  const person = (userId: string, displayName: string, ...computers: string[]) =>
    ({ userId, displayName, devices: computers.map((name) => ({ name })) }) as TeammateState['people'][number];
  const people = [
    person('a', 'Anna Smith', 'Desk', 'Anna’s laptop'),
    person('b', 'anna smith', 'Desk'),
    person('c', 'Anna Jones', 'Desk'),
  ];
  // The two Smiths are namesakes though the case differs. "Desk" is on both and tells nothing, so
  // b gets no computer; Anna Jones needs none.
  expect(contextOf({ people }).people).toEqual([
    { id: 'a', name: 'Anna Smith', computer: 'Anna’s laptop' },
    { id: 'b', name: 'anna smith' },
    { id: 'c', name: 'Anna Jones' },
  ]);
});

test('a rule still names whoever has left, or has asked from another team; no new one is for them', () => {
  const person = (userId: string) =>
    ({ userId, displayName: userId, devices: [] as object[] }) as TeammateState['people'][number];
  const state = { people: [person('ada'), person('chiara')], received: [], sent: [] };
  const before = { people: [{ id: 'ben', name: 'Ben' }] };
  const others = knownElsewhere(before, state);
  // Ben is known only from the earlier context: he is neither in the team nor in an ask.
  expect(others).toEqual([{ id: 'ben', name: 'Ben' }]);
  // Opened anew, only what he has asked is known.
  const received = [{ requester: { userId: 'ben', displayName: 'Ben' } }] as TeammateState['received'];
  expect(knownElsewhere({}, { ...state, received })).toEqual(others);
  const context = { ...contextOf(state), others };
  expect(nameBook(context).person('ben')).toBe('Ben');
  // Names in `others` serve to show old rules; the parser must not make a new rule for one of
  // them.
  expect(
    parseRule('Ben can have invoices without asking', context).drafts.map(({ who }) => who),
  ).not.toContainEqual(expect.objectContaining({ ids: ['ben'] }));
  // Once he is in the open team again he leaves `others`, or he would be listed twice.
  expect(knownElsewhere({ others }, { ...state, people: [person('ben')] })).toEqual([]);
});

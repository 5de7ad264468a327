/*
 * Checks the plain functions behind the search without a page: who can be picked, through which
 * team a file goes, and how a typed line is read. One small set of teams and people is built at
 * the top and shared by the tests, so a change there shifts several expectations. Nothing in them
 * changes that shared picker.
 */
import { expect, test } from 'vitest';
import type { TeammatePerson } from '#shared/teammate/records/people.ts';
import { extensionLabel } from '../find/find-thumb.tsx';
import { leafOf } from './folder-leaf.ts';
import { undoSecondsLeft } from './hold-count.tsx';
import { buildPicker, teamOf, throughNextTeam } from './picker-data.ts';
import { subLine } from './send-person.tsx';
import { readBox } from './use-search-box.ts';

/**
 * A `platform` of null means no device at all, which makes the person unable to receive. `web`
 * still counts as a device, but as browser only.
 */
const member = (userId: string, platform: string | null, isMe = false): TeammatePerson => ({
  userId,
  displayName: userId[0]!.toUpperCase() + userId.slice(1),
  avatarUrl: null,
  isMe,
  online: true,
  devices: platform ? [{ id: userId, kind: 'client', platform, name: '', publicKey: '' }] : [],
});
const workspaces = [
  { id: 'a', name: 'Studio' },
  { id: 'b', name: 'Choir' },
];
const byTeam = {
  a: [member('ada', 'linux', true), member('ben', 'linux'), member('chiara', 'web')],
  b: [member('ben', 'linux'), member('dora', null)],
};
/**
 * Ben's entry names a team, which moves him from Studio to Choir. Dora's is newer, but she has no
 * device and so is left out of `recent`.
 */
const recent = [
  { userId: 'ben', at: 2, workspaceId: 'b' },
  { userId: 'dora', at: 3 },
];
const picker = buildPicker({ meId: 'ada', workspaces, byTeam, recent }, 'en');
const t = (key: string) => key.split('.').at(-1)!;

test('everybody stands once, with all the teams that both are in', () => {
  expect(picker.people.map((person) => [person.userId, person.canReceive, subLine(person, t)])).toEqual([
    ['ben', true, 'Studio · Choir'],
    ['chiara', true, 'browserOnly'],
    ['dora', false, 'noApp'],
  ]);
  expect(picker.recent.map(({ userId }) => userId)).toEqual(['ben']);
});

test('a file goes through the team of the last ask, or the next one', () => {
  const [ben] = picker.people;
  expect([teamOf(ben!), teamOf(throughNextTeam(ben!))]).toEqual(['Choir', 'Studio']);
  // An unknown team has index -1. `teamOf` raises that to 0, and `throughNextTeam` adds one to it,
  // so both end at the first team.
  const stray = { ...ben!, workspaceId: 'gone' };
  expect([teamOf(stray), throughNextTeam(stray).workspaceId]).toEqual(['Studio', 'a']);
});

test.each([
  ['send the lease to Ben', 'lease', true, 'ben'],
  ['send the lease to Dora', 'lease', true, undefined],
  ['  signed   lease ', 'signed lease', false, undefined],
])('"%s" searches "%s"', (text, query, isNaming, person) => {
  const read = readBox(text, true, picker.people);
  expect([read.query, read.isNaming, read.person?.userId]).toEqual([query, isNaming, person]);
});

test('small things', () => {
  expect(['notes.markdown', 'scan.jpeg', 'a.tar.gz'].map((name) => extensionLabel(name, 'text'))).toEqual([
    'TEXT',
    'JPEG',
    'GZ',
  ]);
  expect([leafOf('Clients/Hafen 12/'), leafOf('')]).toEqual(['Hafen 12', '']);
  expect([undoSecondsLeft(0, 100), undoSecondsLeft(0, 4001), undoSecondsLeft(0, 9000)]).toEqual([5, 1, 0]);
});

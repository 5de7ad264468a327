/*
 * Checks who can reach which shared folders, and what changing a team's access writes. One set of
 * six folder rules serves nearly all tests, each rule differing from a folder open to team a in
 * one or two facts. Results are compared as names in a row, so the order of that set shows up in
 * the expected texts.
 */
import { expect, test } from 'vitest';
import type { FolderRule } from '#shared/teammate/records/folder-rule.ts';
import { foldersForAsk, strandedPeople, teamReach } from './team-reach.ts';
import { teamShare } from './use-team-share.ts';

function rule(name: string, more: Partial<FolderRule> = {}): FolderRule {
  return {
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
  };
}

const OPEN = rule('Open');
const OLD = rule('Old');
// The older way of sharing is told by the field being absent. An empty list means something else:
// Firm has one and is shared with no team.
delete OLD.workspaceIds;
const OFF = rule('Off', { mode: 'never' });
const FAR = rule('Far', { workspaceIds: ['b'] });
const FEW = rule('Few', { audience: { people: ['ben', 'eve'] }, workspaceIds: ['a', 'b'] });
const FIRM = rule('Firm', { workspaceIds: [], connectionIds: ['kestrel'] });
const ALL = [OPEN, OLD, OFF, FAR, FEW, FIRM];

const names = (rules: readonly FolderRule[]) => rules.map(({ name }) => name).join(' ');

test('a team can ask what is shared with it, and what is shared in the older way', () => {
  // Far belongs to another team, Off is never shared and Firm is shared with a connection only, so
  // all three land in other. Without a team, every rule does.
  const { shared, legacy, other } = teamReach(ALL, 'a');
  const folders = (rows: typeof shared) => names(rows.map(({ folder }) => folder));
  expect([folders(shared), folders(legacy), names(other)]).toEqual(['Open Few', 'Old', 'Off Far Firm']);
  expect(shared[1]!.who).toEqual({ people: ['ben', 'eve'] });
  expect(names(teamReach(ALL, null).other)).toBe(names(ALL));
  // The stricter rule for the same folder governs it.
  expect(teamReach([OPEN, { ...OFF, path: OPEN.path }], 'a')).toMatchObject({
    shared: [],
    other: [{ name: 'Off' }],
  });
});

// Each ask is laid over one from Ada in team a. Few names Ben but not Cleo, so only he gets it;
// from team b he loses Open and gains Far. A connection gets only what is shared with it, whatever
// the requester, and the person's own ask reaches all but Off.
test.each<[who: string, ask: object, folders: string]>([
  ['Ben', { requesterId: 'ben' }, 'Open Old Few'],
  ['Cleo', { requesterId: 'cleo' }, 'Open Old'],
  ['Ben of another team', { requesterId: 'ben', workspaceId: 'b' }, 'Old Far Few'],
  ['a firm', { requesterId: 'ben', connectionId: 'kestrel' }, 'Firm'],
  ['the person on another device', { scope: 'self' }, 'Open Old Far Few Firm'],
])('what may answer %s', (_, ask, folders) => {
  expect(names(foldersForAsk(ALL, { scope: 'person', workspaceId: 'a', requesterId: 'ada', ...ask }))).toBe(
    folders,
  );
});

test('who has left all teams of a folder is told, once all members are known', () => {
  const eve = { userId: 'eve' };
  // Eve is still in team a, and Ben is in neither team. In the next case the members of b are
  // missing, so he might be there and nobody is named yet. With no teams left, everyone listed is
  // stranded.
  expect(strandedPeople(FEW, { a: [eve], b: [] })).toEqual(['ben']);
  expect(strandedPeople(FEW, { a: [eve] })).toEqual([]);
  expect(strandedPeople({ ...FEW, workspaceIds: [] }, {})).toEqual(['ben', 'eve']);
  expect(strandedPeople(OPEN, { a: [] })).toEqual([]);
});

test('a team is added or taken away, and every other team keeps what it has', async () => {
  const teams = ['a', 'b', 'c'].map(
    (id) => ({ id, name: id.toUpperCase(), kind: 'STANDARD', enabled: true }) as const,
  );
  const changes: unknown[] = [];
  const share = teamShare({
    active: true,
    folders: ALL,
    workspaces: [...teams, { id: 'own', name: 'Ada', kind: 'PERSONAL', enabled: true }],
    workspaceId: 'a',
    // Notes the folder's last path segment and the teams it would have, so that a call that
    // changes nothing leaves no trace.
    async setAccess(path, change) {
      changes.push([path.split('/').at(-1), (change as { workspaceIds?: readonly string[] }).workspaceIds]);
    },
  });
  expect(share).toMatchObject({
    teamName: 'A',
    teamNames: ['Open', 'Few', 'Old'],
    elsewhere: [{ name: 'Far' }],
    counts: { a: 3, b: 3, c: 1 },
  });
  expect(share.namesFor('cleo')).toEqual(['Open', 'Old']);
  await share.addToTeam(FAR.path, 'a');
  await share.addToTeam(OLD.path, 'a');
  await share.addToTeam('/nowhere', 'a');
  expect(await share.removeFromTeam(OLD.path, 'a')).toBe(OLD);
  expect(await share.removeFromTeam('/nowhere', 'a')).toBeNull();
  // Five calls leave two changes. Old already reaches team a and the unknown path has no rule, so
  // neither is written when added. Taking Old from a spells out the teams that remain, b and c,
  // without the personal workspace.
  expect(changes).toEqual([
    ['Far', ['b', 'a']],
    ['Old', ['b', 'c']],
  ]);
});

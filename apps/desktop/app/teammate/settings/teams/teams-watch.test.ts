/*
 * Checks watchTeams against a scripted service and place, and computersText on its own. Each test
 * sets what the service answers next, triggers a read or an event, and compares what was said,
 * what seen holds and how often the workspaces were reloaded or refreshed. The first reload serves
 * as the base: news is told only against something that was read before. Each call of watching
 * makes fresh mocks, so tests share no state.
 */
import { expect, test, vi } from 'vitest';
import type { Team, TeamPerson } from '#shared/teammate/records/teams.ts';
import type { TeamApi } from './team-requests.ts';
import { computersText } from './team-words.tsx';
import { type TeamsPlace, watchTeams } from './teams-watch.ts';

const OWN = { id: 'own', name: 'Ada', kind: 'personal' } as Team;
const STUDIO = { id: 'studio', name: 'Studio', kind: 'team' } as Team;
/**
 * Stands for an answer of the service with that status, which the watcher reads from the error.
 */
const refused = (status: number) => Object.assign(new Error('refused'), { status });

/** "ben on" has a computer that is on; "me" is oneself. */
function person(words: string): TeamPerson {
  // Without a second word isOn is undefined, and the computer is off: "ben" gives Ben Long with
  // ben-mac offline.
  const [userId, isOn] = words.split(' ') as [string, string?];
  const computer = { id: `${userId}-mac`, name: 'Mac', online: isOn === 'on', lastSeenAt: null, shares: true };
  const displayName = `${userId[0]!.toUpperCase()}${userId.slice(1)} Long`;
  const more = { avatarUrl: null, role: 'EDITOR', readOnly: false, computers: [computer] };
  return { userId, displayName, isMe: userId === 'me', ...more };
}

/** Ada looks at the studio. */
function watching(teams: unknown = [OWN, STUDIO]) {
  const said: string[] = [];
  const place = {
    // Drops the first part of the key and adds the values in the order they were passed, so the
    // expected texts also fix that order: join.toast, Ben Long, Studio.
    t: (key: string, values: object = {}) =>
      [key.split('.').slice(1).join('.'), ...Object.values(values)].join(' '),
    say: (text: string) => void said.push(text),
    teamId: 'studio',
    me: 'me',
    reloadWorkspaces: vi.fn(),
    refresh: vi.fn(),
  } satisfies TeamsPlace;
  const api = {
    teams: vi.fn(async () => teams as Team[]),
    people: vi.fn(async (): Promise<TeamPerson[]> => [person('me on')]),
    invites: vi.fn(async () => []),
  };
  return { ...watchTeams(api as unknown as TeamApi, () => place), api, place, said };
}

test('whoever comes, and whose computer does, is told once; one’s own computer never', async () => {
  const { readPeople, reload, api, said, seen } = watching();
  await reload();
  // Ben arrives with his computer off, and one's own goes off as well, so that both can come on in
  // the next read.
  api.people.mockResolvedValue([person('ben'), person('me')]);
  await readPeople('studio');
  api.people.mockResolvedValue([person('ben on'), person('me on')]);
  await readPeople('studio');
  expect(said).toEqual(['join.toast Ben Long Studio', 'join.online Ben Mac']);
  // One's own computer is among the rings although nothing was said of it; it stands before Ben's
  // because oneself is sorted first.
  expect([...seen.get().fresh, ...seen.get().rings]).toEqual(['ben', 'me-mac', 'ben-mac']);
  expect(seen.get().people.studio!.map(({ userId }) => userId)).toEqual(['me', 'ben']);
});

// The columns are the status, the teams read before, and then available and hasFailed. A 401 with
// nothing read means that there are no teams to offer, a 500 leaves it open, and after a good read
// even a 401 keeps the teams.
test.each([
  [401, undefined, false, false],
  [500, undefined, undefined, true],
  [401, [STUDIO], true, true],
])(
  'a read that fails with %i after %j leaves the teams as %s',
  async (status, before, available, hasFailed) => {
    const { reload, api, seen } = watching(before);
    // An undefined before makes watching use its default teams, but they are never read, since
    // this reload is skipped.
    if (before) await reload();
    api.teams.mockRejectedValue(refused(status));
    await reload();
    expect(seen.get()).toMatchObject({ hasFailed });
    expect(seen.get().available).toBe(available);
  },
);

test('a team that is gone is told once and left, whether a read or an event says it first', async () => {
  const gone = { teamId: 'studio', reason: 'removed', userId: 'me' } as const;
  // Both orders have to end alike: the read notices the missing team first, or the event does and
  // the read follows.
  for (const isReadFirst of [true, false]) {
    const { reload, hearChanged, api, place, said } = watching();
    await reload();
    api.teams.mockResolvedValue([OWN]);
    if (isReadFirst) await reload();
    hearChanged(gone);
    // One more read after the event shows that the same loss isn't told a second time.
    await reload();
    expect(said).toEqual(['gone.removed Studio']);
    // The move to the personal space may come after the reload has settled, so it is waited for;
    // the exact list of calls also rules out a second move.
    await vi.waitFor(() => expect(place.reloadWorkspaces.mock.calls).toEqual([['own']]));
  }
});

test('an older answer that comes late says nothing of a team that has come since', async () => {
  const { reload, api, place, said, seen } = watching();
  await reload();
  // Holds the first answer back until a newer read is done. The late list lacks the studio, and
  // taking it would announce a loss and leave the team.
  const late = Promise.withResolvers<Team[]>();
  api.teams.mockReturnValueOnce(late.promise);
  const older = reload();
  await reload();
  late.resolve([OWN]);
  await older;
  expect([said, seen.get().teams.length, place.reloadWorkspaces.mock.calls.length]).toEqual([[], 2, 0]);
});

// After the event come the expected texts, the reloads and the refreshes. One's own leaving is not
// announced, somebody else's removal only refreshes, a new name does both, and a change of invites
// does neither.
test.each([
  [{ reason: 'left', userId: 'me' }, [], 1, 0],
  [{ reason: 'removed', userId: 'ben' }, [], 0, 1],
  [{ reason: 'renamed', userId: null }, [], 1, 1],
  [{ reason: 'invites', userId: null }, [], 0, 0],
  [{ reason: 'deleted', userId: null }, ['gone.deleted Studio'], 1, 0],
] as const)('%j', async (event, told, reloads, refreshes) => {
  const { reload, hearChanged, place, said } = watching();
  await reload();
  hearChanged({ teamId: 'studio', ...event });
  // A timer runs after the promise callbacks that are already queued, so their calls are counted
  // below.
  await new Promise((resolve) => setTimeout(resolve));
  expect(said).toEqual(told);
  expect([place.reloadWorkspaces.mock.calls.length, place.refresh.mock.calls.length]).toEqual([
    reloads,
    refreshes,
  ]);
});

test('two computers at most are named, and only those on which folders are shared', () => {
  const ctx = {
    t: (key: string, values: object = {}) => [key.split('.').at(-1), Object(values).name].join(' ').trim(),
    locale: 'en',
  };
  const mac = (name: string, shares = true) => ({ id: name, name, online: true, lastSeenAt: null, shares });
  // Ben's own computer is replaced by the given ones. Of a, b, c and d, a shares nothing and falls
  // out first, so the two that are named are b and c, not b alone.
  const of = (...computers: ReturnType<typeof mac>[]) => computersText(ctx, { ...person('ben'), computers });
  expect([of(), of(mac('a', false)), of(mac('a', false), mac('b'), mac('c'), mac('d'))]).toEqual([
    'none',
    'noneSharing',
    'on b · on c',
  ]);
});

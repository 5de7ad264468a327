// Teams are changed at many doors of the service, and everybody in them hears of it.
import { io } from 'socket.io-client';
import { expect, test } from 'vitest';
import { SYNC_NAMESPACE } from '#shared/service/sync-events.ts';
import { place, playOnService, lineOf as signIn, WORKSPACE } from './test-road.ts';

playOnService();

const workspace = WORKSPACE;

/** What the person's window hears of their teams: "role ben", "joined". */
async function heardBy(person: string): Promise<{ heard: string[]; end(): void }> {
  // Speaks plain HTTP, without the service's own client. The header and the body are left out
  // where no token or body is given, as at the login.
  const ask = async (method: string, path: string, token = '', body?: object) => {
    const headers = { 'content-type': 'application/json', ...(token && { authorization: `Bearer ${token}` }) };
    const given = { method, headers, ...(body && { body: JSON.stringify(body) }) };
    return (await fetch(`${place().origin}/api/v1${path}`, given)).json();
  };
  const { token } = await ask('POST', '/auth/login', '', { email: `${person}@lumivex.test`, password: 'x' });
  // The socket is opened with a ticket that the token was exchanged for, not with the token.
  const { ticket } = await ask('GET', '/auth/ws-ticket', token);
  // Several people listen from one process. Without `forceNew` the library may share a connection
  // between sockets to the same origin.
  const socket = io(place().origin + SYNC_NAMESPACE, { auth: { ticket }, forceNew: true });
  const heard: string[] = [];
  socket.on('teammate:team-changed', ({ reason, userId }) =>
    heard.push([reason, userId].filter(Boolean).join(' ')),
  );
  socket.on('teammate:team-joined', () => heard.push('somebody'));
  // Answers only once connected, with the listeners already in place, so a change made afterwards
  // isn't missed.
  await new Promise<void>((resolve) => socket.once('connect', resolve));
  return { heard, end: () => socket.disconnect() };
}

test('a member becomes an admin, then the owner, and removes who handed the team over; each hears it', async () => {
  const [ada, ben] = [(await signIn('ada')).ask, (await signIn('ben')).ask];
  // The windows open before the first change, as they record only what happens from then on. Emil
  // isn't in the team yet.
  const windows = await Promise.all(['ada', 'ben', 'emil'].map(heardBy));
  const [ofAda, ofBen, ofEmil] = windows.map(({ heard }) => heard) as [string[], string[], string[]];

  const change = { workspace, user: 'chiara' };
  await expect(
    ben('PATCH /teammate/teams/:workspace/people/:user', change, { body: { role: 'ADMIN' } }),
  ).rejects.toMatchObject({ status: 403 });
  await ada(
    'PATCH /teammate/teams/:workspace/people/:user',
    { workspace, user: 'ben' },
    { body: { role: 'ADMIN' } },
  );
  // An admin can't make himself the owner; only the owner can hand the team over.
  await expect(
    ben('POST /teammate/teams/:workspace/owner', { workspace }, { body: { userId: 'ben' } }),
  ).rejects.toMatchObject({ status: 403 });
  await ada('POST /teammate/teams/:workspace/owner', { workspace }, { body: { userId: 'ben' } });
  const roles = (await ben('GET /teammate/teams/:workspace/people', { workspace })).map(
    ({ userId, role, readOnly }) => `${userId} ${role}${readOnly ? ' reads' : ''}`,
  );
  // Handing over changes two roles: ben becomes OWNER and ada drops to ADMIN. The order stays that
  // of the team's list, not of rank.
  expect(roles).toEqual(['ada ADMIN', 'dana ADMIN', 'ben OWNER', 'chiara VIEWER reads']);

  const emil = (await signIn('emil')).ask;
  await emil('POST /teammate/invites/redeem', {}, { body: { code: 'sample-invitation-by-dana' } });
  const people = await ben('GET /teammate/teams/:workspace/people', { workspace });
  const [first, , , , last] = people.map(({ joinedAt }) => Date.parse(joinedAt!));
  // Ada's joining was never recorded and counts as the start of 1970, while emil has joined just
  // now. The gap is therefore nearly the whole of `Date.now()`.
  expect(last! - first!).toBeGreaterThan(Date.now() / 2);
  // At the workspace's own door.
  const removed = await (await signIn('ben')).fetch(`/workspaces/${workspace}/members/ada`, {
    method: 'DELETE',
  });
  expect(removed.ok).toBe(true);

  await expect.poll(() => ofAda.at(-1)).toBe('removed ada');
  // The first 'role ben' is his becoming an admin; 'role ada' and the second 'role ben' are the
  // handover. Refused attempts leave no trace, and ada still hears of her own removal.
  expect(ofAda).toEqual(['role ben', 'role ada', 'role ben', 'somebody', 'removed ada']);
  expect(ofBen).toEqual(ofAda);
  // Emil hears nothing of the role changes from before he joined.
  expect(ofEmil).toEqual(['joined emil', 'removed ada']);
  expect((await ada('GET /teammate/teams', {})).map(({ kind }) => kind)).toEqual(['personal']);
  for (const { end } of windows) end();
});

// People bring others into a team by links, which work for whom and for how long they were told.
import { expect, test } from 'vitest';
import type { RedeemedInvite } from '#shared/teammate/records/invites.ts';
import { digestOf } from './digest-of.ts';
import { playOnService, restartService, lineOf as signIn, WORKSPACE } from './test-road.ts';

playOnService();

/**
 * Signs in anew at each call and keeps only the typed `ask`. Tests that need a plain request, such
 * as a DELETE, take `fetch` from `signIn` instead.
 */
const lineOf = async (id: string) => (await signIn(id)).ask;
type Ask = Awaited<ReturnType<typeof lineOf>>;

const invite = (ask: Ask, workspaceId = WORKSPACE) =>
  ask('POST /teammate/invites', {}, { body: { workspaceId, kind: 'link' } });
const mail = (ask: Ask, email = 'emil@lumivex.test') =>
  ask('POST /teammate/invites', {}, { body: { workspaceId: WORKSPACE, kind: 'email', email } });
const redeem = (ask: Ask, code: string): Promise<RedeemedInvite> =>
  ask('POST /teammate/invites/redeem', {}, { body: { code } });

test('a link lets people in, also after a restart, and the service keeps nothing that does', async () => {
  const [ada, emil, ben] = [await lineOf('ada'), await lineOf('emil'), await lineOf('ben')];
  await expect(invite(ben)).rejects.toMatchObject({ code: 'NotAllowed' });
  // `id` and `code` are taken out for later; `made` is the rest of the answer.
  const { id, code, ...made } = await invite(ada);
  expect(made).toMatchObject({ maxUses: 10, teamName: 'Harbour Studio', teamCreated: false });
  expect(made.url.endsWith(`/i#${code}`)).toBe(true);
  // The code is redeemed only after the restart, so the invitation must have been kept outside the
  // running service.
  await restartService();
  expect(await redeem(ada, code)).toMatchObject({ status: 'self' });
  // Pressed twice, it counts once.
  for (const _ of 'ab') {
    // The first round admits Emil and books a use. The second finds his role in the team and
    // answers before anything is booked, which is why `uses` is 1 below.
    expect(await redeem(emil, code)).toMatchObject({ status: 'joined', inviter: { userId: 'ada' } });
  }
  const listed = await ada('GET /teammate/invites', {}, { query: { workspaceId: WORKSPACE } });
  expect(listed.invites.find((one) => one.id === id)).toMatchObject({ uses: 1, maxUses: 10 });
  // The code is given out when the invitation is made; the listing has only its id, dates and
  // counts.
  expect(JSON.stringify(listed)).not.toContain(code);
  const { people } = await emil(
    'GET /teammate/workspaces/:workspace/people',
    { workspace: WORKSPACE },
    { query: {} },
  );
  expect(people.filter(({ invitedMe }) => invitedMe).map(({ userId }) => userId)).toEqual(['ada']);
});

test('what was stopped, has ended or was used up says so; a mailed one is for one person', async () => {
  const [ada, emil, ben] = [await lineOf('ada'), await lineOf('emil'), await lineOf('ben')];
  const stopped = await invite(ada);
  await expect(
    ben('POST /teammate/invites/:invite/revoke', { invite: stopped.id }, { body: {} }),
  ).rejects.toMatchObject({ status: 404 });
  // Ben got a 404 just before, as he neither made this invitation nor runs its team. Ada made it,
  // so she may stop it.
  await ada('POST /teammate/invites/:invite/revoke', { invite: stopped.id }, { body: {} });
  // Emil must not be in the team yet: a member is answered 'joined' before the route looks at
  // whether the invitation was stopped.
  for (const [code, refused] of [
    [stopped.code, 'InviteRevoked'],
    ['sample-invitation-of-old', 'InviteExpired'],
    ['no-such-invitation-at-all', 'InviteUnknown'],
  ] as const) {
    await expect(redeem(emil, code)).rejects.toMatchObject({ code: refused });
  }
  // He has not been removed at this point, so 'pending' must come from the other reason: the
  // inviter does not run the team.
  expect(await redeem(emil, 'sample-invitation-by-ben')).toMatchObject({ status: 'pending' });

  const mailed = await mail(ada);
  expect(mailed).toMatchObject({ maxUses: 1, emailed: true });
  expect(await redeem(emil, mailed.code)).toMatchObject({ status: 'joined' });
  // Without his role, Emil no longer gets the early 'joined'. His next try reaches the count of
  // uses, where one of one is taken, so leaving does not give a use back.
  await (await signIn('ada')).fetch(`/workspaces/${WORKSPACE}/members/emil`, { method: 'DELETE' });
  await expect(redeem(emil, mailed.code)).rejects.toMatchObject({ code: 'InviteUsedUp' });
  // An admin decides about somebody who was removed.
  expect(await redeem(emil, 'sample-invitation-by-dana')).toMatchObject({ status: 'pending' });
});

test('no mail goes to somebody whom it would bring nowhere', async () => {
  const ada = await lineOf('ada');
  // The capital and the trailing space are meant: the route trims the address, and the look-up has
  // to match it whatever its case.
  await expect(mail(ada, 'Ben@lumivex.test ')).rejects.toMatchObject({ status: 409, code: 'AlreadyMember' });
  // Blocked in one spelling and tried in another, for the same reason.
  await (await signIn('ada')).fetch(`/workspaces/${WORKSPACE}/blocks`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ email: 'Spam@example.com' }),
  });
  await expect(mail(ada, 'spam@Example.com')).rejects.toMatchObject({ status: 409, code: 'AddressBlocked' });
});

test('whoever invites from their own space gets one team for all of them; twenty invitations an hour are enough', async () => {
  const emil = await lineOf('emil');
  // Made one after the other, because the second finds the team through the invitation that the
  // first has left behind.
  const [first, second] = [await invite(emil, 'ws-emil'), await invite(emil, 'ws-emil')];
  expect(first).toMatchObject({ teamName: 'Emil’s team', teamCreated: true });
  expect(second).toMatchObject({ workspaceId: first.workspaceId, teamCreated: false });
  // The old invitations still name the deleted team, but no such workspace is found any more, so
  // the next invitation must make a new one.
  await (await signIn('emil')).fetch(`/workspaces/${first.workspaceId}`, { method: 'DELETE' });
  const [third, fourth] = [await invite(emil, 'ws-emil'), await invite(emil, 'ws-emil')];
  expect(third).toMatchObject({ teamCreated: true });
  expect(fourth).toMatchObject({ workspaceId: third.workspaceId, teamCreated: false });
  // Four were made above, and those into the deleted team count too, since the limit goes by
  // person. Sixteen more make twenty, and the one after that is refused.
  for (let made = 4; made < 20; made++) await invite(emil, third.workspaceId);
  await expect(invite(emil, third.workspaceId)).rejects.toMatchObject({ code: 'TooManyInvites' });
});

test('only those are found by their number who want to be, and nobody tries out all numbers', async () => {
  const [ada, ben] = [await lineOf('ada'), await lineOf('ben')];
  // The third belongs to nobody here and must simply be missing from the matches, without an
  // error.
  const hashes = ['+447700900102', '+447700900103', '+4411'].map(digestOf);
  const find = async () => (await ada('POST /teammate/grow/match', {}, { body: { hashes } })).matches;
  expect(await find()).toEqual([
    { h: hashes[0], name: 'Ben Okafor' },
    { h: hashes[1], name: 'Chiara Rossi' },
  ]);
  const hidden = await ben('PUT /teammate/grow/find', {}, { body: { findable: false } });
  expect(hidden).toEqual({ findable: false, hasNumber: true, numberHint: '•• 02', cc: '44' });
  expect((await find()).map(({ name }) => name)).toEqual(['Chiara Rossi']);
  // Two searches were made above, so 38 more make 40, the most that an hour allows. The 41st is
  // refused.
  for (let asked = 2; asked < 40; asked++) await find();
  await expect(find()).rejects.toMatchObject({ code: 'RateLimited' });
});

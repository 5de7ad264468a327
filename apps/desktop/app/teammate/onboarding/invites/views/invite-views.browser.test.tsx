/*
 * Plays the invitation views in a real browser against a service made of plain functions.
 * `service` answers with numbered invitations and writes down each request, so a test can compare
 * what was pressed with what was asked, and in which order. Most tests put it in through
 * `inviteCalls` or the `api` property; the frame builds its own calls, so there `fetch` is
 * replaced instead. What the device remembers is read back through the invite book, whose storage
 * has to be empty when a test begins.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { OpenTeamInvite } from '#shared/teammate/records/invites.ts';
import '../../../../core/kit/look.css';
import { translate } from '../../../../core/words/translate.ts';
import { addressOf, linkOf, rememberAddress } from '../invite-book.ts';
import { inviteCalls } from '../invite-calls.ts';
import { type InviteApi, invitesApi } from '../invites-api.ts';
import { InviteFrame } from './invite-frame.tsx';
import { InviteSheet } from './invite-sheet.tsx';
import { TextInvites } from './text-invites-view.tsx';
import { YourInvites } from './your-invites.tsx';

const t = (key: string, parameters?: object) => translate('en', key, { ...parameters });
const TEAM = { id: 'studio', name: 'Harbour Studio' };

// The ids begin at i1 again with each `service`, so a name or link left by one test would be taken
// for that of another.
beforeEach(() => localStorage.clear());

/** Makes invitations "i1", "i2" and so on, and notes what it is asked. */
function service(answer: object = {}) {
  const asked: string[] = [];
  let made = 0;
  const api: InviteApi = async (method, path, body) => {
    // A GET has no body. `Object(undefined)` is an empty object, so the defaults apply and the
    // empty parts drop out of the note: a plain link is written down as "POST invites link".
    const { kind = '', email = '', via = '' } = Object(body);
    asked.push([method, path.split('/').at(-1), kind, email, via].filter(Boolean).join(' '));
    // Answered before the counter moves, so reading the list or the rule uses up no id.
    if (method === 'GET') return { invites: [], rule: { linkUses: 10 } };
    const id = `i${++made}`;
    return {
      id,
      code: 'secret',
      url: `https://x.test/i#${id}`,
      expiresAt: '',
      workspaceId: 'studio',
      ...answer,
    };
  };
  // `raw` is the same function without `invitesApi` around it, for tests that hold back or
  // redirect single requests. It shares the counter and the notes with `api`.
  return { asked, api: invitesApi(api), raw: api };
}

const button = (name: string) => page.getByRole('button', { name, exact: true });
const field = (name: string) => page.getByRole('textbox', { name, exact: true });

async function open({ api }: ReturnType<typeof service>) {
  const said: string[] = [];
  const onDone = vi.fn();
  // With null for the routes these calls can make invitations but not list them: `listInvites`
  // would answer an empty list.
  const given = { t, locale: 'en', say: (text: string) => void said.push(text), calls: inviteCalls(null, api) };
  await render(<InviteSheet {...given} team={TEAM} shares onDone={onDone} />);
  return { said, onDone };
}

test('an address is looked at before anything is made; then the field is free for the next one', async () => {
  const played = service({ emailed: true, maxUses: 1 });
  const { said } = await open(played);
  const email = field('Email address');
  await button('Invite').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('Whom do you want to invite?');
  await email.fill('nora@');
  await userEvent.keyboard('{Enter}');
  await expect
    .element(page.getByRole('alert'))
    .toHaveTextContent('That isn’t a whole address. Look at it once more.');
  await expect.element(email).toHaveFocus();
  // Goes on typing where the refused "nora@" still stands. This works because the text was kept
  // and the field has the focus.
  await userEvent.keyboard('example.com{Enter}');
  await expect.element(page.getByRole('listitem')).toHaveTextContent('nora@example.com');
  await expect.element(email).toHaveValue('');
  // One POST in all, so neither the empty field nor the half address has reached the service. The
  // GET is the question for the rule.
  expect(played.asked).toEqual(['GET invites?workspaceId=studio', 'POST invites email nora@example.com']);
  expect(said).toEqual(['nora@example.com is invited.']);
  expect(addressOf('i1')).toBe('nora@example.com');
});

test('copied again, a link is the same; another one is new, and the name stays with the first', async () => {
  const played = service();
  const { onDone } = await open(played);
  await page.getByTestId('invite-copy').click();
  await expect.element(field('Invitation link')).toHaveValue('https://x.test/i#i1');
  await page.getByTestId('invite-copy').click();
  await field('Who is the link for?').fill('Nora ');
  // The click blurs the name field first, and that notes "Nora" for i1, without the space at its
  // end. Then i2 takes the place of the link.
  await button('Another link').click();
  await expect.element(field('Invitation link')).toHaveValue('https://x.test/i#i2');
  await field('Who is the link for?').fill('Emil');
  await page.getByTestId('invite-done').click();
  expect(onDone).toHaveBeenCalled();
  expect(played.asked.filter((one) => one.startsWith('POST'))).toEqual([
    'POST invites link',
    'POST invites link',
  ]);
  expect([addressOf('i1'), addressOf('i2'), linkOf('i2')]).toEqual(['Nora', 'Emil', 'https://x.test/i#i2']);
  // The service does send a `code`, but `create` drops it, so it must not turn up in anything
  // stored.
  expect(JSON.stringify(localStorage)).not.toContain('secret');
});

test('whoever types an address and presses Done has invited that person', async () => {
  const played = service();
  const { onDone } = await open(played);
  await field('Email address').fill('nora@exam');
  await page.getByTestId('invite-done').click();
  await expect.element(page.getByRole('alert')).toBeVisible();
  expect(onDone).not.toHaveBeenCalled();
  await field('Email address').fill('nora@example.com');
  await page.getByTestId('invite-done').click();
  await expect.poll(() => onDone.mock.calls.length).toBe(1);
  expect(played.asked).toContain('POST invites email nora@example.com');
});

test('whoever types a second address while the first is invited, and presses Done, has invited both', async () => {
  const played = service();
  const first = Promise.withResolvers<void>();
  const api = invitesApi(async (method, path, body) => {
    // POSTs wait until `first` is resolved, while the GET for the rule goes through. A POST is
    // noted once it is let go, so the notes show the order of release.
    if (method !== 'GET') await first.promise;
    return played.raw(method, path, body);
  });
  const { onDone } = await open({ ...played, api });
  await field('Email address').fill('nora@example.com');
  await userEvent.keyboard('{Enter}');
  await field('Email address').fill('emil@example.com');
  await page.getByTestId('invite-done').click();
  // Pressed twice while the first invitation is still under way. The list of requests below shows
  // that the second address is nevertheless posted once.
  await page.getByTestId('invite-done').click();
  expect(onDone).not.toHaveBeenCalled();
  first.resolve();
  await expect.poll(() => onDone.mock.calls.length).toBe(1);
  expect(played.asked.slice(1)).toEqual([
    'POST invites email nora@example.com',
    'POST invites email emil@example.com',
  ]);
});

test('whoever is in the team already isn’t said to be invited, and a second Done leaves the sheet', async () => {
  const api = invitesApi(async (method) => {
    if (method === 'GET') return { invites: [] };
    // Refused with a code that `inviteErrorKey` knows, so the alert has words of its own instead
    // of the generic ones.
    throw Object.assign(new Error('409'), { status: 409, data: { error: 'AlreadyMember' } });
  });
  const { said, onDone } = await open({ ...service(), api });
  await field('Email address').fill('ben@example.com');
  await page.getByTestId('invite-done').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('ben@example.com is in the team already.');
  expect([said, onDone.mock.calls]).toEqual([[], []]);
  // The address still stands in the field, yet a second press doesn't hold the person back because
  // of the same refusal.
  await page.getByTestId('invite-done').click();
  await expect.poll(() => onDone.mock.calls.length).toBe(1);
});

test('a link that was stopped in the list below is never copied again', async () => {
  const made = service();
  const open = {
    id: 'i1',
    kind: 'link',
    mine: true,
    createdAt: '',
    expiresAt: '2999-01-01',
    uses: 0,
    maxUses: 10,
  };
  let invites: object[] = [];
  // Stopping is answered here and doesn't reach `made.raw`, which would count it as an invitation.
  // So the next link is i2 and not i3.
  const api = invitesApi(async (method, path, body) => {
    if (method === 'GET') return { invites };
    if (!path.endsWith('/revoke')) return made.raw(method, path, body);
    invites = [];
    return {};
  });
  const given = { t, locale: 'en', team: TEAM, calls: inviteCalls(null, api), onDone: () => {} };
  await render(
    <InviteSheet {...given} shares after={<YourInvites t={t} locale="en" teamId={TEAM.id} api={api} />} />,
  );
  // Set before the link is made, because the list is read anew when `changedInvite` tells of i1
  // and must find it there.
  invites = [open];
  await page.getByTestId('invite-copy').click();
  await page.getByTestId('open-invites').getByRole('button', { name: 'Stop' }).click();
  await expect.element(field('Invitation link')).not.toBeInTheDocument();
  // The same button as before, but with the stopped link gone it has to make a new one.
  await page.getByTestId('invite-copy').click();
  await expect.element(field('Invitation link')).toHaveValue('https://x.test/i#i2');
});

test('whoever has no team yet gets one with the first invitation', async () => {
  // Each answer says `teamCreated`, also the one for the second link. The single call of
  // `onTeamMade` expected below rests on the flag in `noteMade`.
  const { raw } = service({ workspaceId: 'new', teamName: 'Ada’s team', teamCreated: true });
  // `InviteFrame` calls `inviteCalls()` without an api, so the requests can be caught no earlier
  // than at `fetch`. The part after /api/v1 is the path that `raw` expects.
  vi.spyOn(window, 'fetch').mockImplementation(async (address, init) => {
    const path = String(address).split('/api/v1')[1]!;
    const body = await new Response(init?.body).text();
    // A missing body reads as '', which `JSON.parse` would refuse, so the empty string is passed
    // on as it is.
    return Response.json(await raw(init?.method ?? 'GET', path, body && JSON.parse(body)));
  });
  const onTeamMade = vi.fn();
  await render(
    <InviteFrame team={{ id: 'own', name: 'a new team' }} shares onClose={() => {}} onTeamMade={onTeamMade} />,
  );
  await expect.element(page.getByRole('heading', { name: 'Invite people to a new team' })).toBeVisible();
  await page.getByTestId('invite-copy').click();
  await expect.element(page.getByRole('heading', { name: 'Invite people to Ada’s team' })).toBeVisible();
  await button('Another link').click();
  await expect.element(field('Invitation link')).toHaveValue('https://x.test/i#i2');
  expect(onTeamMade.mock.calls).toEqual([['new']]);
  // The replaced `fetch` belongs to the window and would otherwise answer the tests that follow.
  vi.restoreAllMocks();
});

test('a browser opens the phone’s messages, and claims no more than that', async () => {
  const { api, asked } = service();
  const gone: string[] = [];
  const given = {
    t,
    locale: 'en',
    team: TEAM,
    calls: inviteCalls(null, api),
    // Notes the address instead of opening it, so the test page stays where it is.
    go: (to: string) => void gone.push(to),
  };
  await render(<TextInvites {...given} />);
  await button('Text it to your contacts').click();
  // Cuts the decoded text from "body=" to its last colon and space, which leaves the link. Nothing
  // stands between "sms:" and the question mark: the person picks the contact in the messages app.
  await expect
    .poll(() => gone.map((to) => decodeURIComponent(to).replace(/body=.*: /, '')))
    .toEqual(['sms:?&https://x.test/i#i1']);
  expect(asked).toEqual(['POST invites link messages']);
});

test('whoever sees a team’s invitations has forgotten what has ended there, and nothing of another’s or of a newer one', async () => {
  // Without a `workspaceId` in the answer, `make` takes the team it was called with. Otherwise the
  // choir's invitation would be noted under the studio.
  const { api } = service({ workspaceId: undefined });
  const calls = inviteCalls(null, api);
  const { promise: older, resolve: answer } = Promise.withResolvers<OpenTeamInvite[]>();
  // Makes i1 and i2 for the studio and i3 for the choir.
  for (const [team, who] of [
    ['studio', 'a@example.com'],
    ['studio', 'b@example.com'],
    ['choir', 'c@example.com'],
  ] as const) {
    await calls.emailInvite(team, who);
  }
  const open = { kind: 'email', mine: true, createdAt: '', uses: 0, maxUses: 1 } as const;
  const listed = (id: string): OpenTeamInvite => ({ ...open, id, expiresAt: new Date().toISOString() });
  // The first question gets the promise that is held back; later ones get i2 and i4 at once. So
  // the older answer arrives last.
  const list = vi.fn(async () => [listed('i2'), listed('i4')]).mockReturnValueOnce(older);
  await render(<YourInvites t={t} locale="en" teamId="studio" api={{ ...api, list }} />);
  await calls.emailInvite('studio', 'd@example.com');
  await expect.element(page.getByText('d@example.com')).toBeVisible();
  // This answer is older than i4 and lacks it. `listInvites` has a rule for that case: ids noted
  // while the list was on its way are kept. i1 is in neither answer and is forgotten, and i3 stays
  // because it is another team's.
  answer([listed('i2')]);
  await older;
  // Gives whoever waits for the older answer a turn to act on it before the book is read.
  await Promise.resolve();
  expect(['i1', 'i2', 'i3', 'i4'].map(addressOf)).toEqual([
    null,
    'b@example.com',
    'c@example.com',
    'd@example.com',
  ]);
});

test('an invitation whose link this device doesn’t know gets a new one, and the old one ends', async () => {
  const { api, raw, asked } = service();
  const end = {
    kind: 'link',
    mine: true,
    createdAt: '',
    expiresAt: '2999-01-01',
    uses: 0,
    maxUses: 1,
  } as const;
  let open: OpenTeamInvite[] = [{ ...end, id: 'elsewhere' }];
  // Goes through `raw`, so the request is noted and numbered as usual, and then adds the
  // invitation to the list that the view reads.
  const create = async (...given: Parameters<typeof api.create>) => {
    const made = await invitesApi(raw).create(...given);
    open = [...open, { ...end, id: made.id }];
    return made;
  };
  const revoke = async (id: string) => {
    asked.push(`stop ${id}`);
    open = open.filter((one) => one.id !== id);
  };
  // The name alone is noted, not a link. So the view offers "New link" for it rather than "Copy
  // link".
  rememberAddress('elsewhere', 'Nora');
  await render(
    <YourInvites t={t} locale="en" teamId="studio" api={{ ...api, list: async () => open, create, revoke }} />,
  );
  await button('New link').click();
  await expect.element(button('Copy link')).toBeVisible();
  await expect.element(page.getByText('Nora')).toBeVisible();
  // The old invitation is stopped before the new one is made, in the order that `resend` keeps. No
  // email is in the request, so nothing is mailed, and the name moves to i1.
  expect(asked).toEqual(['stop elsewhere', 'POST invites link']);
  expect(linkOf('i1')).toBe('https://x.test/i#i1');
});

test('an invitation by which somebody comes meanwhile is no longer open', async () => {
  const { api } = service();
  // A day ahead, so the invitation can't run out during the test and vanish for that reason.
  const expiresAt = new Date(Date.now() + 86_400_000).toISOString();
  const invite = { id: 'x', kind: 'email', mine: true, createdAt: '', expiresAt, uses: 0, maxUses: 1 } as const;
  let open: OpenTeamInvite[] = [invite];
  const hear: ((change: never) => void)[] = [];
  // Collects the listeners so that the test can tell them of a change itself. The function it
  // returns has nothing to undo.
  const follow = (_: string, listener: (change: never) => void) => {
    hear.push(listener);
    return () => {};
  };
  const given = { t, locale: 'en', teamId: 'studio', follow };
  await render(<YourInvites {...given} api={{ ...api, list: async () => open }} />);
  await expect.element(page.getByTestId('open-invites')).toBeVisible();
  // The service's list changes silently. The view learns of it from the "joined" message sent
  // next, and has to read the list again.
  open = [];
  for (const told of hear) told({ teamId: 'studio', reason: 'joined', userId: 'eva' } as never);
  await expect.element(page.getByTestId('open-invites')).not.toBeInTheDocument();
});

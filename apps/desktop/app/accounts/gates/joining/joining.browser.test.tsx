// The gates that let people into the app and into workspaces, over a service that answers what the test says.
import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import type { JoinContext } from '#shared/service/gates.ts';
import { ACTIVE_WORKSPACE_KEY } from '../../../core/workspace/workspace-item.ts';
import { InvitationGate } from './invitation-gate.tsx';
import { InviteAcceptScreen } from './invite-accept-screen.tsx';
import { hasJoinConfirmation, outsideLink, workspaceAvatarSrc } from './join-context.ts';
import { JoinScreen } from './join-screen.tsx';
import { joinByHandle, tryCode } from './join-workspace.ts';

/**
 * Runs the joining gates in a browser against a stubbed fetch. A rendering test first sets the
 * address, then what the service answers, then renders a screen and checks both the page and the
 * requests that were noted. Later tables call the helpers for links, pictures, codes and names
 * directly, without rendering. The address kept here is put back after each test, together with
 * the storage and the real fetch, so no test sees what an earlier one left.
 */
const home = location.pathname + location.search;
const studio = { id: 'ws-1', slug: 'studio', name: 'Studio' };

// Unmounting comes first, so that no gate is still on the page when the mocked fetch and the
// address are taken from under it.
afterEach(async () => {
  await cleanup();
  vi.restoreAllMocks();
  history.replaceState(null, '', home);
  localStorage.clear();
  sessionStorage.clear();
});

/** Answers requests by "METHOD /path", the last answer again and again, and notes them. */
function service(answers: Record<string, (object | Response)[]>): string[] {
  const asked: string[] = [];
  vi.spyOn(window, 'fetch').mockImplementation(async (address, { method = 'GET', body } = {}) => {
    // Cuts everything up to and including "/api/v1" and leaves escapes alone, so a request for
    // ".../api/v1/invites/a%2Fb" is looked up as "GET /invites/a%2Fb".
    const route = `${method} ${String(address).replace(/^.*\/api\/v1/, '')}`;
    const left = answers[route];
    // A route that the test didn't list gets a 404 and isn't noted, so side requests don't disturb
    // the lists that tests compare.
    if (!left) return Response.json(null, { status: 404 });
    // A Blob has to be read for its text, as String() would only give "[object Blob]".
    asked.push(body ? `${route} ${body instanceof Blob ? await body.text() : String(body)}` : route);
    // Answers are used up from the front until one is left, and that one stays. With a refusal and
    // then a success, the first call is refused and all later ones succeed. Each list needs at
    // least one answer.
    const answer = left.length > 1 ? left.shift()! : left[0]!;
    // A body can be read only once, so a Response that may be given again is handed out as a copy.
    return answer instanceof Response ? answer.clone() : Response.json(answer);
  });
  // The same array goes on growing after the return, so a test can look at it at any later point.
  return asked;
}

const refused = (status: number, body: object): Response => Response.json(body, { status });

test.each([
  ['/invite?token=abcdefabcdef', 'GET /invites/abcdefabcdef', InviteAcceptScreen],
  ['/join/abcdefabcdef', 'GET /join/abcdefabcdef', JoinScreen],
])('a service that fails says nothing against the link %s', async (address, route, Screen) => {
  history.replaceState(null, '', address);
  service({ [route]: [refused(500, {})] });
  const screen = await render(<Screen onSignOut={async () => true} />);
  await expect.element(screen.getByText('couldn’t be loaded', { exact: false })).toBeVisible();
});

test('an invitation code is typed in groups, sent once, and leaves the address', async () => {
  history.replaceState(null, '', '/app?invite=abcd&view=files#here');
  // The first send is refused and the second accepted, so the test needs two real sends to get
  // through.
  const asked = service({
    'POST /invitations/redeem': [refused(400, { code: 'INVALID_CODE' }), { success: true }],
  });
  const screen = await render(<InvitationGate onHasAccount={() => {}} />);
  const field = screen.getByRole('textbox');
  await expect.element(field).toHaveValue('ABCD');
  await userEvent.click(field);
  // The field holds ABCD. Of what is typed, only EFGH is kept: the hyphen, the space, the 1 and
  // the 0 are dropped. That makes eight characters, too few to send, so Enter shows an alert and
  // asks nothing.
  await userEvent.keyboard('{End}-efgh 10{Enter}');
  await expect.element(screen.getByRole('alert')).not.toBeEmptyDOMElement();
  expect(asked).toEqual([]);

  // What is typed in the middle stays together.
  await userEvent.keyboard('{Home}{ArrowRight}{ArrowRight}{ArrowRight}234{ArrowRight}{Enter}');
  // 2, 3 and 4 go in after ABC although the groups shift with each key. A caret that jumped to the
  // end would have scattered them. These are eleven characters, and Enter still sends nothing.
  await expect.element(field).toHaveValue('ABC2-34DE-FGH');
  // The 9 is the twelfth character and completes the code, so this Enter makes the first request,
  // the one that is refused.
  await userEvent.keyboard('{End}9{Enter}');
  await expect.element(screen.getByText('We don’t know this code.', { exact: false })).toBeVisible();
  const form = document.querySelector('form')!;
  // Two submits in a row, before the first can be answered, must lead to one request. With the
  // refused one before, that makes the two that are expected below.
  form.requestSubmit();
  form.requestSubmit();
  await expect.poll(() => sessionStorage.getItem('lx_gate_passed')).toBe('1');
  expect(asked).toEqual(Array(2).fill('POST /invitations/redeem {"code":"ABC234DEFGH9"}'));
  // Only the invite parameter goes; the other parameter and the hash stay as they were.
  expect(location.search + location.hash).toBe('?view=files#here');
});

test('an invitation is offered to whoever has an account, and can be tried again', async () => {
  // The token is "a/b" once decoded. It has to be encoded again to stay one segment of the path,
  // or none of the routes below would match.
  history.replaceState(null, '', '/invite?token=a%2Fb');
  const asked = service({
    'GET /invites/a%2Fb': [{ workspace: studio }],
    'GET /auth/me': [{ id: 'mia', email: 'mia@a.test' }],
    'POST /invites/a%2Fb/accept': [refused(409, { message: 'The studio is full.' })],
  });
  const screen = await render(<InviteAcceptScreen onSignOut={async () => true} />);
  await screen.getByRole('button', { name: 'Accept' }).click();
  await expect.element(screen.getByRole('alert')).toHaveTextContent('The studio is full.');
  await screen.getByRole('button', { name: 'Accept' }).click();
  // The 409 is the only answer in its list and so is given twice. A second POST shows that a
  // refusal frees the button again.
  await expect.poll(() => asked.filter((route) => route.startsWith('POST')).length).toBe(2);
  // A refused invitation must not make the workspace the active one.
  expect(localStorage.getItem(ACTIVE_WORKSPACE_KEY)).toBeNull();
});

test('guests sign in first, and come back', async () => {
  history.replaceState(null, '', '/invite?token=abc');
  service({ 'GET /invites/abc': [{ workspace: studio }], 'GET /auth/me': [{ id: 'g', isGuest: true }] });
  await render(<InviteAcceptScreen onSignOut={async () => true} />);
  const ways = () => [...document.querySelectorAll('main a')].map((link) => link.getAttribute('href'));
  // The whole address, with its query, is encoded as one value, so the token survives the way
  // through signing in.
  const next = 'next=%2Finvite%3Ftoken%3Dabc';
  await expect.poll(ways).toEqual([`/login?${next}`, `/signup?${next}`]);
});

// As a segment of a path, ".." would climb out of "/invites/", so it is expected to count as no
// token at all.
test.each([
  ['/invite', <InviteAcceptScreen key="i" onSignOut={async () => true} />, 'This link is incomplete.'],
  ['/invite?token=..', <InviteAcceptScreen key="i" onSignOut={async () => true} />, 'This link is incomplete.'],
  ['/join/', <JoinScreen key="j" />, 'This link is missing its join code.'],
])('%s asks the service for nothing', async (address, Screen, text) => {
  history.replaceState(null, '', address);
  // This spy only watches, and calls still go through. Requests for the branding are left out of
  // the check below.
  const fetched = vi.spyOn(window, 'fetch');
  const screen = await render(Screen);
  await expect.element(screen.getByText(text, { exact: false })).toBeVisible();
  expect(fetched.mock.calls.filter(([url]) => !String(url).includes('branding'))).toEqual([]);
});

/**
 * Seen by somebody who isn't signed in. As needsApproval is true, the button asks to join instead
 * of joining at once.
 */
const offer: JoinContext = {
  authed: false,
  workspace: studio,
  role: 'EDITOR',
  needsApproval: true,
  isMember: false,
  message: 'Welcome!',
};

test('whoever may be signed in is looked for twice; an admin decides, and a press counts once', async () => {
  history.replaceState(null, '', '/join/code');
  // This mark makes the screen look further when the first answer says nobody is signed in: it
  // asks who is here, then reads the offer again, which now says authed.
  localStorage.setItem('lx_session', '1');
  const asked = service({
    'GET /join/code': [offer, { ...offer, authed: true }],
    'GET /auth/me': [{ id: 'mia' }],
    'POST /join/code': [{ requested: true }],
  });
  const screen = await render(<JoinScreen />);
  const button = screen.getByRole('button', { name: 'Ask to join' });
  await expect.element(button).toBeVisible();
  // Clicking the element itself gives two presses in the same tick, with no wait for a new render
  // between them. Only one POST may follow.
  const element = button.element() as HTMLElement;
  element.click();
  element.click();
  await expect.element(screen.getByText('Your request is on its way')).toBeVisible();
  expect(asked).toEqual(['GET /join/code', 'GET /auth/me', 'GET /join/code', 'POST /join/code {}']);
});

test('without a sign of a session the first answer holds, and a refusal says why', async () => {
  history.replaceState(null, '', '/join/code');
  const asked = service({ 'GET /join/code': [offer] });
  const screen = await render(<JoinScreen />);
  await expect.element(screen.getByText('Sign in to go on')).toBeVisible();
  expect(asked).toEqual(['GET /join/code']);
  // The first screen has to go before the second is rendered, or both would be on the page. The
  // next call of service replaces the answers.
  await cleanup();
  service({ 'GET /join/code': [refused(410, { message: 'Turned off.' })] });
  await expect.element((await render(<JoinScreen />)).getByText('Turned off.')).toBeVisible();
});

test('what admins have written leads to the web only', () => {
  expect(outsideLink('javascript:alert(1)')).toBeNull();
  expect(outsideLink('/app')).toBeNull();
  expect(outsideLink(' https://a.test/x ')).toEqual({ href: 'https://a.test/x', host: 'a.test' });
  // A picture alone is enough to ask for a confirmation, a label without its link is not.
  expect([{ imageUrl: '/x.png' }, { linkLabel: 'Read' }].map(hasJoinConfirmation)).toEqual([true, false]);
});

// A full web address is used as it stands, whatever the case of its scheme. Any other stored value
// only tells that there is a picture, which is then read by the encoded slug.
test.each([
  [{ slug: 'a b', avatarUrl: 'HTTPS://a.test/x.png' }, 'HTTPS://a.test/x.png'],
  [{ slug: 'a b', avatarUrl: 'avatars/1' }, '/api/v1/workspaces/a%20b/profile/avatar/raw'],
  [{ slug: 'a', avatarUrl: null }, null],
])('the picture of %j', (workspace, address) => expect(workspaceAvatarSrc(workspace)).toBe(address));

// A bare code that gets a 404 may still be the name of a workspace, so tryCode answers null and
// leaves it open. A full link can't be a name, so its 404 is an error, as a 410 is for both.
test.each([
  ['a link that was turned off', 'https://lumivex.test/join/old-code', 410, 'Turned off'],
  ['a code that was used up', 'old-code', 410, 'Turned off'],
  ['a link that nobody has given out', 'https://lumivex.test/join/old-code', 404, 'Turned off'],
  ['what may be a name', 'old-code', 404, undefined],
])('people are told of %s', async (_what, text, status, message) => {
  service({ 'GET /join/old-code': [refused(status, { message: 'Turned off' })] });
  // Matching against an empty object passes for nearly everything, so the next line is the one
  // that tells null from an error.
  expect((await tryCode(text)) ?? {}).toMatchObject(message ? { kind: 'error', message } : {});
  expect((await tryCode(text)) === null).toBe(!message);
});

// A 404 means that no workspace has the name; a 500 says nothing about the name and gets the
// general text.
test.each([
  [404, 'workspace.joinNotFound'],
  [500, 'workspace.joinFailed'],
])('a name that is refused with %i says "%s"', async (status, key) => {
  service({ 'POST /workspaces/join-by-handle': [refused(status, {})] });
  expect(await joinByHandle('harbour')).toMatchObject({ kind: 'error', key });
});

/*
 * Follows an invitation from the stashed code, or from a note kept over a reload, to what the
 * person sees. `beforeEach` stashes a code, `come` answers its redemption with a scripted response
 * and renders the layer, and the tests then check the opened thread, the sheet and whether the
 * code is still kept. The stash has to be filled before the render, because the layer looks for an
 * invitation only once.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../../../core/kit/look.css';
import { pendingInvite, stashInvite } from '../../../../core/asks/invite-stash.ts';
import { WORKSPACE } from '../../../thread/scripted/records.ts';
import { scriptedHost } from '../../../thread/scripted/scripted-host.ts';
import { ScriptedThread } from '../../../thread/scripted/scripted-thread.tsx';
import { OnboardLayer } from '../onboard-layer.tsx';
import { putLandNote } from './land-note.ts';

const CODE = 'a1_b2-c3_d4-e5_f6-g7_h8';

beforeEach(() => {
  sessionStorage.clear();
  stashInvite(CODE);
});
afterEach(() => vi.restoreAllMocks());

/** Ada has come with an invitation, and the service says that of it. */
async function come(status: number, answer: object) {
  // Each call gets a response of its own, since a body can be read only once.
  const asked = vi.spyOn(window, 'fetch').mockImplementation(async () => Response.json(answer, { status }));
  const host = scriptedHost();
  await render(<ScriptedThread host={host}>{(env) => <OnboardLayer {...env} />}</ScriptedThread>);
  // Other requests get the same answer, so only the redeeming ones are counted. A second one would
  // spoil the code's single use.
  await expect
    .poll(() => asked.mock.calls.filter(([address]) => String(address).endsWith('/redeem')).length)
    .toBe(1);
  return host;
}

/**
 * The team is one that the scripted host already lists. An unknown one would make `useInvite`
 * reload the page, and the test with it.
 */
const joined = {
  status: 'joined',
  inviter: { userId: 'ben', displayName: 'Ben Okafor' },
  workspaceId: WORKSPACE,
  teamName: 'Harbour Studio',
};
const sheet = page.getByTestId('onboarding');

test('whoever is let in stands in the thread of the one who has invited them, with nothing in between', async () => {
  const host = await come(200, joined);
  await expect.poll(() => host.calls).toContainEqual(['openThread', 'person:ben']);
  await expect.element(sheet).not.toBeInTheDocument();
  expect(pendingInvite()).toBeNull();
});

test('their thread opens in its own team, whichever was shown first', async () => {
  // This test begins after the reload: the note alone says where to go, and nothing is redeemed.
  sessionStorage.clear();
  putLandNote({ ws: 'choir', key: 'person:ben', status: 'joined', name: 'Ben', team: 'Choir' });
  const [studio, choir] = [WORKSPACE, 'choir'].map((id) => ({
    id,
    name: id,
    kind: 'STANDARD' as const,
    enabled: true,
  }));
  const host = scriptedHost({ workspaces: [studio!, choir!] });
  const shown: (string | null)[] = [];
  await render(
    <ScriptedThread host={host}>
      {(env) => {
        // Noted at each render, so the first entry is the team shown at the start and the last is
        // the one switched to.
        shown.push(env.tm.state.workspaceId);
        return <OnboardLayer {...env} />;
      }}
    </ScriptedThread>,
  );
  await expect.poll(() => host.calls).toContainEqual(['openThread', 'person:ben']);
  expect([shown[0], shown.at(-1)]).toEqual([WORKSPACE, 'choir']);
});

test('whoever has to wait for an admin is told so', async () => {
  const host = await come(200, { ...joined, status: 'pending' });
  await expect.element(sheet.getByRole('heading')).toHaveTextContent('Harbour Studio knows that you are here');
  // Someone still waiting isn't in the team yet, so no thread may be opened.
  expect(host.calls).toEqual([]);
});

// An expired code is dropped, as it would fail at every start. An unverified address can still be
// put right, so that code stays stashed for another try.
test.each([
  [410, { error: 'InviteExpired' }, 'This invitation has ended', null],
  [403, { error: 'EmailNotVerified' }, 'The invitation didn’t open', CODE],
])('a refusal with %i is told, and tried again only if it can help', async (status, answer, title, kept) => {
  await come(status, answer);
  await expect.element(sheet.getByRole('heading')).toHaveTextContent(title);
  expect(pendingInvite()).toBe(kept);
});

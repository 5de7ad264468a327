/*
 * Renders the team settings in a browser with a scripted host and a scripted team, and checks what
 * a person sees and what the host is asked to do. `scriptedTeam` takes the parts of the team state
 * that a test changes, `steps` names the step that is opened first, and `host.calls` keeps what
 * the screen asked for, such as `say` or `back`. Refusals are made from errors with a `status`,
 * since the words that are shown depend on it. Where blocking is tested, the replies share a local
 * variable, so that a later read answers what an earlier change has left.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../../core/kit/look.css';
import type { TeammateModel } from '../../model/use-teammate.ts';
import { receivedAsk } from '../../thread/scripted/records.ts';
import { scriptedHost } from '../../thread/scripted/scripted-host.ts';
import { ScriptedSettings } from '../scripted/scripted-settings.tsx';
import { PersonBlockLine } from './block-line.tsx';
import { member, STUDIO, scriptedTeam } from './scripted-team.ts';

test('a role that can’t be given goes back, and whoever only reads can be made a member', async () => {
  const host = scriptedHost();
  // Settled by hand further down: while it is pending, the test can see the new role chosen before
  // the service has answered.
  const answer = Promise.withResolvers<void>();
  const setRole = vi.fn(() => answer.promise);
  await render(<ScriptedSettings host={host} sa={scriptedTeam({ setRole })} steps={['people']} />);
  await page.getByTestId('person-chiara').click();
  const [asMember, asAdmin] = [page.getByLabelText('Member'), page.getByLabelText('Admin')];
  // Chiara only reads, and neither choice stands for that role, so both begin unchecked. This is
  // also what the choice must go back to.
  await expect.element(asMember).not.toBeChecked();
  await expect.element(asAdmin).not.toBeChecked();
  await asMember.click();
  await expect.element(asMember).toBeChecked();
  // The 403 picks the words about not being allowed. With another status, the `say` that is
  // expected below could read differently.
  answer.reject(Object.assign(new Error('no'), { status: 403 }));
  await expect.element(asMember).not.toBeChecked();
  expect(host.calls).toContainEqual(['say', 'You aren’t allowed to do that.']);
  // One call and no more: going back to the old role is done on the screen and sends nothing.
  expect(setRole.mock.calls).toEqual([['chiara', 'MEMBER']]);
});

test('whoever came into the team this week is new to those who were there before', async () => {
  // The epoch lies far outside the week and a minute ago well inside it, so the outcome doesn't
  // hang on the day the test runs.
  const [longAgo, today] = [new Date(0).toISOString(), new Date(Date.now() - 60_000).toISOString()];
  const people = [
    member('ada', 'Ada Lindqvist', { isMe: true, role: 'OWNER', joinedAt: longAgo }),
    member('ben', 'Ben Okafor', { joinedAt: today }),
    member('dana', 'Dana Novak', { joinedAt: longAgo }),
  ];
  // With `fresh` empty, nobody counts as having arrived between two reads. The mark on Ben can
  // then come only from his `joinedAt`.
  await render(
    <ScriptedSettings
      host={scriptedHost()}
      sa={scriptedTeam({ people, fresh: new Set() })}
      steps={['people']}
    />,
  );
  await expect.element(page.getByTestId('person-ben')).toMatchTextContent(/New/);
  await expect.element(page.getByTestId('person-dana')).not.toMatchTextContent(/New/);
});

test('an admin makes a reader a member, but nobody an admin, and changes no other admin', async () => {
  // The role on the current team is the one the person looking has there, and it decides which
  // choices are open to them.
  const sa = scriptedTeam({ current: { ...STUDIO, role: 'ADMIN' } });
  await render(<ScriptedSettings host={scriptedHost()} sa={sa} steps={['people']} />);
  await page.getByTestId('person-chiara').click();
  await expect.element(page.getByLabelText('Member')).toBeEnabled();
  await expect.element(page.getByLabelText('Admin')).toBeDisabled();
  await page.getByRole('button', { name: 'Back' }).click();
  await page.getByTestId('person-dana').click();
  await expect.element(page.getByRole('dialog')).toHaveAccessibleName('Dana Novak');
  // The dialog's name was awaited first. Without that, a missing choice of roles could merely mean
  // that Dana's page had not opened yet.
  await expect.element(page.getByRole('radiogroup')).not.toBeInTheDocument();
});

test('a team that can’t be handed over says why, and the step stays', async () => {
  const host = scriptedHost();
  const makeOwner = () => Promise.reject(Object.assign(new Error('no'), { status: 404 }));
  await render(<ScriptedSettings host={host} sa={scriptedTeam({ makeOwner })} steps={['make-owner:ben']} />);
  await page.getByTestId('make-owner-go').click();
  await expect.element(page.getByRole('alert')).toMatchTextContent(/This isn’t there any more/);
  // No `replace` reached the host, so the step with the alert was not swapped for another one.
  expect(host.calls.some(([what]) => what === 'replace')).toBe(false);
});

test('whoever is blocked from their page is gone from the requests at once, and can be unblocked there', async () => {
  // Blocking, listing and unblocking all go through this variable, so the list that is read after
  // a change agrees with it.
  let blocked: string[] = [];
  const host = scriptedHost(
    {},
    {
      blockPerson: async (userId) => {
        blocked = [userId];
        return { reported: false };
      },
      blockedPeople: async () =>
        blocked.map((userId) => ({ userId, displayName: 'Ben Okafor', avatarUrl: null, createdAt: '' })),
      unblockPerson: async () => {
        blocked = [];
      },
    },
  );
  await render(<ScriptedSettings host={host} sa={scriptedTeam()} steps={['person:ben']} />);
  await page.getByTestId('person-block').click();
  await page.getByTestId('teammate-block').click();
  // Blocking is asynchronous, hence the poll. Going back has to be the last thing asked of the
  // host, after the words that are checked next.
  await expect.poll(() => host.calls.at(-1)).toEqual(['back']);
  expect(host.calls).toContainEqual(['say', 'Ben is blocked']);
  await page.getByTestId('person-unblock').click();
  await expect.element(page.getByTestId('person-block')).toBeVisible();
});

test('what somebody asks is shown again once they are unblocked from their page', async () => {
  // Ben is blocked from the start, so the line offers to unblock him without a block having to be
  // made first.
  let blocked = [{ userId: 'ben', displayName: 'Ben Okafor', avatarUrl: null, createdAt: '' }];
  const host = scriptedHost(
    { received: [receivedAsk('lease', 'the lease')] },
    {
      blockPerson: async () => ({ reported: false }),
      blockedPeople: async () => blocked,
      unblockPerson: async () => {
        blocked = [];
      },
    },
  );
  // Carries the model out of the render, so that the test can read its state and call its actions.
  // It is set anew on each render, and `shown` reads whichever came last.
  const tm: { now?: TeammateModel } = {};
  const shown = () => tm.now?.state.received.length;
  await render(
    <ScriptedSettings host={host}>
      {(ctx) => {
        tm.now = ctx.tm;
        return <PersonBlockLine ctx={ctx} p={member('ben', 'Ben Okafor')} />;
      }}
    </ScriptedSettings>,
  );
  await expect.poll(shown).toBe(1);
  // No blocking step runs here that could hide what Ben asked, so it is hidden directly. The count
  // goes from 1 to 0, and unblocking must bring it back to 1.
  tm.now!.actions.hideAsksFrom('ben');
  await expect.poll(shown).toBe(0);
  await page.getByTestId('person-unblock').click();
  await expect.poll(shown).toBe(1);
});

test('nobody is blocked who isn’t in the team', async () => {
  await render(<ScriptedSettings host={scriptedHost()} sa={scriptedTeam()} steps={['confirm-block:gone']} />);
  await expect.element(page.getByRole('dialog')).toHaveAccessibleName('This isn’t there any more.');
});

test('people who can’t be read are asked for again, and whoever waits for them is told', async () => {
  const reload = vi.fn(async () => {});
  // `available` is undefined rather than false: the read has failed, and nobody knows yet whether
  // there are teams.
  const unread = { teams: [], current: null, available: undefined, hasFailed: true, reload } as const;
  // The key is taken out altogether, as the hook does when nothing was read. An empty list would
  // say that the team has nobody in it.
  const { people: _, ...others } = scriptedTeam(unread);
  await render(<ScriptedSettings host={scriptedHost()} sa={others} steps={['people']} />);
  await expect.element(page.getByRole('alert')).toMatchTextContent(/couldn’t be read/);
  await page.getByRole('button', { name: 'Try again' }).click();
  expect(reload).toHaveBeenCalledOnce();
});

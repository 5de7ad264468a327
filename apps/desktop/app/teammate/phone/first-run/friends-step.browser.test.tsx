/*
 * Drives the friends step in a real browser by the clicks a person would make: look in the
 * contacts, then invite. Contacts, matching and the creation of invitations are fakes, while the
 * step, its words and the invite book are the real ones. Each test chooses what matching answers,
 * and so decides whether the list or an error is reached.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { I18nProvider } from '../../../core/words/provider.tsx';
import { translateStandalone } from '../../../core/words/translate.ts';
import { addressOf, invitesElsewhere, linkOf } from '../../onboarding/invites/invite-book.ts';
import { FriendsStep } from './friends-step.tsx';

/**
 * The hashes tie a contact to a match: 'a' has a number and can be invited, 'b' has an empty one.
 * The names here differ from those the match returns, so a test can tell which of the two is used.
 */
const contacts = {
  status: async () => 'authorized',
  authorize: async () => 'authorized',
  hashes: async () => ({ hashes: ['a', 'b'], total: 2 }),
  lookup: async () => [
    { h: 'a', name: 'Ben (work)', phone: '+447700900102' },
    { h: 'b', name: 'Dana', phone: '' },
  ],
  pick: async () => [],
  compose: vi.fn(async () => 'sent'),
};
const settings = async () => ({ findable: true, hasNumber: true, numberHint: null, cc: '44' });

function show(match: () => Promise<{ h: string; name: string }[]>) {
  // The invitation comes back with another workspace than the 'team' it was asked for, which is
  // what lets it be listed as one from elsewhere.
  const create = vi.fn(async () => ({ id: 'i1', url: 'http://x/i#code', workspaceId: 'new team' }) as never);
  const props = { grow: { settings, match }, invites: { create, revoke: async () => {} }, contacts };
  const about = { team: { id: 'team' }, locale: 'en', t: translateStandalone };
  const shown = render(
    <I18nProvider>
      <FriendsStep {...about} {...props} onDone={() => {}} />
    </I18nProvider>,
  );
  // create is returned so that a test can make it fail or read its calls; it is new for each
  // render, while contacts.compose is shared by all tests.
  return { create, shown };
}

const go = () => page.getByTestId('phone-friends-primary').click();

test('contacts who are here are shown, and one with a number is invited by a text message', async () => {
  const { create, shown } = show(async () => [
    { h: 'a', name: 'Ben Okafor' },
    { h: 'b', name: 'Dana Novak' },
  ]);
  await shown;
  await go();
  await expect.element(page.getByText('Dana Novak')).toBeVisible();
  // The list is already on the screen here, so the missing button means that Dana has no number,
  // not that she hasn't been drawn yet.
  expect(page.getByRole('button', { name: /Invite Dana/ }).query()).toBeNull();
  await page.getByRole('button', { name: /Invite Ben/ }).click();
  // The button gives way to a check mark once the invitation went through, so its absence marks
  // success.
  await expect.poll(() => page.getByRole('button', { name: /Invite Ben/ }).query()).toBeNull();
  expect(create).toHaveBeenCalledWith('team', 'link', undefined, 'en', 'messages');
  expect(contacts.compose).toHaveBeenCalledWith('+447700900102', expect.stringContaining('http://x/i#code'));
  // "Your invitations" says whose it is, and can copy its link, also after those of the person's own space were listed.
  expect([addressOf('i1'), linkOf('i1')]).toEqual(['Ben (work)', 'http://x/i#code']);
  // Filed under 'new team', it turns up when the invitations outside 'team' are asked for.
  expect(invitesElsewhere('team')).toContain('i1');
});

test('an invitation that can’t be made is told of, and can be tried again', async () => {
  const { create, shown } = show(async () => [{ h: 'a', name: 'Ben Okafor' }]);
  // Just the first attempt fails; the second click gets the usual answer of the mock.
  create.mockRejectedValueOnce({ status: 403, data: { error: 'NotAllowed' } });
  await shown;
  await go();
  const button = page.getByRole('button', { name: /Invite Ben/ });
  await button.click();
  await expect.element(page.getByRole('status')).toMatchTextContent(/Ben \(work\) wasn’t invited/);
  await button.click();
  await expect.poll(() => button.query()).toBeNull();
  // The success also clears the message about the failure, and the line goes back to that of the
  // found friends.
  await expect.element(page.getByRole('status')).toMatchTextContent(/here already/);
});

test('whoever has looked too often is told so, and may try again', async () => {
  await show(() => Promise.reject({ status: 429, data: { error: 'RateLimited' } })).shown;
  await go();
  await expect.element(page.getByRole('status')).toMatchTextContent(/in an hour/);
  // After an error the main button still looks in the contacts instead of leading on, so it serves
  // as the retry.
  await expect.element(page.getByTestId('phone-friends-primary')).toHaveTextContent('Look in my contacts');
});

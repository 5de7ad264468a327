// A guest is writing when they are offered to keep their work.
import type { ReactNode } from 'react';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { session } from '../../../core/session/session.ts';
import { useStore } from '../../../core/store.ts';
import { I18nProvider } from '../../../core/words/provider.tsx';
import { askToSignUp, requireRealAccount, signUpAsk } from './sign-up-ask.ts';
import { SignUpDialog } from './sign-up-dialog.tsx';

const dialog = page.getByTestId('sign-up');
const chat = page.getByLabelText('Message');

beforeEach(async () => {
  // Requests get an empty JSON object unless a test puts its own `fetch` in place.
  vi.stubGlobal('fetch', async () => new Response('{}'));
  await render(<Screen />);
  // Leaves the focus in the text area with "Write" in it, so that later keys show where the
  // keyboard is.
  await userEvent.type(chat, 'Write');
});
afterEach(async () => {
  await cleanup();
  // The store outlives the rendered screen: an ask left in it would open the dialog in the next
  // test.
  signUpAsk.set(null);
  vi.unstubAllGlobals();
});

function Screen(): ReactNode {
  const ask = useStore(signUpAsk);
  return (
    <I18nProvider>
      <textarea aria-label="Message" />
      {ask && <SignUpDialog ask={ask} />}
    </I18nProvider>
  );
}

test.each(['post-gen', 'leaving'])(
  'an offer that comes by itself (%s) takes no letter and goes',
  async (reason) => {
    askToSignUp(reason);
    await expect.element(dialog).toBeVisible();
    // Without this wait, the keys could arrive before a dialog that wrongly takes the focus has
    // done so, and the test would pass all the same.
    await pictures();
    await userEvent.keyboard(' on');
    await expect.element(chat).toHaveValue('Write on');
    // Gone from the page and from the store: writing on in the text area has closed the ask
    // itself.
    expect([dialog.query(), signUpAsk.get()]).toEqual([null, null]);
  },
);

test('whoever turns to the offer writes their address there', async () => {
  askToSignUp('post-gen');
  const address = dialog.getByRole('textbox');
  await address.click();
  await userEvent.keyboard('ada@lumivex.test');
  await expect.element(address).toHaveValue('ada@lumivex.test');
});

test('what somebody has pressed for has the keyboard at once', async () => {
  askToSignUp('publish');
  await expect.element(dialog.getByRole('textbox')).toHaveFocus();
});

test('a guest whom a code makes an account where they are needs no address to go on at', async () => {
  onTestFinished(() => {
    session.set({ user: null, authChecked: true });
    localStorage.clear();
  });
  // The id is the same as in the answer below. By that, the dialog tells a guest who became an
  // account from somebody who logged in to another one.
  session.set({ user: { id: 'guest', isGuest: true } as never, authChecked: true });
  // The 409 leads to the step that asks for a code; each other request is answered with the
  // signed-in user.
  vi.stubGlobal('fetch', async (address: string) =>
    address.endsWith('/signup')
      ? Response.json({ error: 'EmailTaken' }, { status: 409 })
      : Response.json({ token: 'new', user: { id: 'guest' } }),
  );
  const goOnAt = vi.fn(() => '/app');
  requireRealAccount('request-access', () => {}, goOnAt);
  await dialog.getByRole('textbox').fill('ada@lumivex.test');
  await userEvent.keyboard('{Enter}');
  await expect.element(dialog.getByTestId('code-submit')).toBeVisible();
  await dialog.getByRole('textbox').fill('123456');
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => session.get().user?.isGuest).toBe(false);
  // `goOnAt` is for a login to another id; here the ids match, so it must stay uncalled.
  expect(goOnAt).not.toHaveBeenCalled();
});

/** By then, a dialog that takes the keyboard has it. */
async function pictures(): Promise<void> {
  for (let at = 0; at < 3; at++) await new Promise(requestAnimationFrame);
}

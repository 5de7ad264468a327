import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { SESSION_HINT_KEY } from '../../core/session/auth-token.ts';
import { session } from '../../core/session/session.ts';
import { I18nProvider } from '../../core/words/provider.tsx';
import { OuterAuth } from './outer-auth.tsx';

const onAuth = vi.hoisted(() => vi.fn());
vi.mock(import('./sign-in.ts'), async (original) => ({ ...(await original()), onAuth }));

const guest = { id: 'g', displayName: 'Guest', email: null, isGuest: true };
const account = { id: 'g', displayName: 'Ada', email: 'ada@lumivex.test', isGuest: false, locale: 'en' };

test('a guest who makes an account on the sign-up page is asked for the code, then for their name, and keeps their language', async () => {
  const answers: Record<string, object> = {
    signup: { token: 't', user: account, emailVerifyToken: 'v' },
    'verify-email-confirm': { verified: true },
  };
  vi.stubGlobal('fetch', async (address: string) => Response.json(answers[address.split('/').at(-1)!] ?? {}));
  localStorage.setItem(SESSION_HINT_KEY, '1');
  session.set({ user: guest, authChecked: true });
  onTestFinished(() => {
    localStorage.clear();
    session.set({ user: null, authChecked: false });
    vi.unstubAllGlobals();
  });
  await render(
    <I18nProvider>
      <OuterAuth />
    </I18nProvider>,
  );
  await page.getByLabelText('Email address').fill('ada@lumivex.test');
  await userEvent.keyboard('{Enter}');
  await page.getByRole('textbox', { name: 'Code' }).fill('123456');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByTestId('profile-step')).toBeVisible();
  await page.getByTestId('profile-skip').click();
  const user = expect.objectContaining({ id: 'g', locale: null });
  await vi.waitFor(() => expect(onAuth).toHaveBeenCalledWith('t', user, undefined, '/app'));
});

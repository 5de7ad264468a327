// Who sees a partner's page, and where everybody else is led.
import type { ReactNode } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { I18nProvider } from '../../core/words/provider.tsx';
import { PortalFrame, useOwnRecord } from './portal-frame.tsx';

const left = vi.hoisted(() => [] as string[]);
vi.mock(import('../../accounts/gates/gate-ways.ts'), async (original) => ({
  ...(await original()),
  leaveFor: (address) => void left.push(address),
}));
window.navigation.addEventListener('navigate', (event) => {
  if (event.destination.sameDocument) return;
  event.preventDefault();
  left.push(new URL(event.destination.url).pathname);
});

afterEach(() => {
  cleanup();
  vi.unstubAllGlobals();
  left.length = 0;
});

function Portal(): ReactNode {
  const me = useOwnRecord('GET /contractor/me');
  return (
    <PortalFrame title="Work" me={me} shown="">
      {({ terms }) => <p>{terms.text}</p>}
    </PortalFrame>
  );
}

const refused = (status: number, body: object) => Response.json(body, { status });

test.each([
  ['nobody', refused(401, { message: 'Not signed in' }), '/login'],
  ['a guest', refused(403, { message: 'Make an account first', error: 'GUEST' }), '/signup'],
])('%s makes an account first, and comes back', async (_, answer, way) => {
  history.replaceState(null, '', '/contractor/jobs/1?a=b');
  vi.stubGlobal('fetch', async () => answer.clone());
  await render(<Portal />, { wrapper: I18nProvider });
  await expect.poll(() => left).toEqual([`${way}?next=%2Fcontractor%2Fjobs%2F1%3Fa%3Db`]);
  expect(document.querySelector('[role="alert"]')).toBeNull();
});

test('when somebody else signs in in another window, the page begins anew as theirs', async () => {
  history.replaceState(null, '', '/contractor/profile');
  vi.stubGlobal('fetch', async () => Response.json({ terms: { text: 'Ten days' } }));
  await render(<Portal />, { wrapper: I18nProvider });
  const hear = (oldValue: string | null, newValue: string | null, key = 'lx_last_person') =>
    window.dispatchEvent(new StorageEvent('storage', { key, oldValue, newValue }));
  hear(null, '{"id":"ben"}');
  hear('a', 'b', 'other');
  expect(left).toEqual([]);
  hear('{"id":"ben"}', '{"id":"chiara"}');
  expect(left).toEqual(['/contractor/profile']);
});

test('what can’t be read is asked again', async () => {
  const answers = [refused(500, { error: 'Broken' }), Response.json({ terms: { text: 'Ten days' } })];
  vi.stubGlobal('fetch', async () => answers.shift());
  await render(<Portal />, { wrapper: I18nProvider });
  await expect.element(page.getByText('Broken')).toBeVisible();
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect.element(page.getByText('Ten days')).toBeVisible();
  expect(left).toEqual([]);
});

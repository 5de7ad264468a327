// Nobody goes on in a page of whoever was there before.
import type { ReactNode } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { cleanup, render } from 'vitest-browser-react';
import { SysAdminShell } from '../../admin/frame/shell.tsx';
import { I18nProvider } from '../../core/words/provider.tsx';
import { CorvaneScreen } from '../../growth/corvane/corvane-screen.tsx';
import { KelvoraShell } from '../../growth/kelvora/frame/kelvora-shell.tsx';
import { useAskBeforeLeaving } from './ask-before-leaving.ts';
import { useBeginAnew } from './begin-anew.ts';

const left = vi.hoisted(() => [] as string[]);
vi.mock(import('../../accounts/gates/gate-ways.ts'), async (original) => ({
  ...(await original()),
  leaveFor: (address) => void left.push(address),
}));

afterEach(() => {
  cleanup();
  vi.unstubAllGlobals();
  left.length = 0;
});

const somebodyElseSignsIn = () =>
  window.dispatchEvent(
    new StorageEvent('storage', { key: 'lx_last_person', oldValue: '{"id":"ben"}', newValue: '{"id":"ada"}' }),
  );

function HalfFilled(): ReactNode {
  useAskBeforeLeaving(true);
  useBeginAnew();
  return null;
}

test('a half-filled form asks before it is left, but not the next person', async () => {
  await render(<HalfFilled />);
  const asks = () => !window.dispatchEvent(new Event('beforeunload', { cancelable: true }));
  expect(asks()).toBe(true);
  somebodyElseSignsIn();
  expect([asks(), left.length]).toEqual([false, 1]);
});

test.each([
  ['the admin console', <SysAdminShell key="" path="/sys-admin" />],
  ['the analysis console', <KelvoraShell key="" path="/internal/kelvora" />],
  ['the ad agent', <CorvaneScreen key="" />],
])('%s begins anew when somebody else signs in', async (_, screen) => {
  vi.stubGlobal('fetch', async () => new Response(null, { status: 404 }));
  await render(screen, { wrapper: I18nProvider });
  somebodyElseSignsIn();
  expect(left).toHaveLength(1);
});

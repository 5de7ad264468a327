// Nobody goes on in a page of whoever was there before.
import type { ReactNode } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { cleanup, render } from 'vitest-browser-react';
import { SysAdminShell } from '../../admin/frame/shell.tsx';
import { CorvaneScreen } from '../../growth/corvane/corvane-screen.tsx';
import { KelvoraShell } from '../../growth/kelvora/frame/kelvora-shell.tsx';
import { useAskBeforeLeaving } from '../form/ask-before-leaving.ts';
import { I18nProvider } from '../words/provider.tsx';
import { useBeginAnew } from './begin-anew.ts';

const left: string[] = [];
// Stops the reload that useBeginAnew starts, which would take the test page away, and notes where
// it was going.
window.navigation.addEventListener('navigate', (event) => {
  event.preventDefault();
  left.push(event.destination.url);
});

afterEach(() => {
  cleanup();
  vi.unstubAllGlobals();
  left.length = 0;
});

/**
 * A browser sends storage events only to the other windows, so this one is made by hand. The old
 * value must be there and differ from the new one, or onPersonGone ignores it.
 */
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
  // dispatchEvent gives false when a listener has cancelled the event, which is how the form asks
  // to stay.
  const asks = () => !window.dispatchEvent(new Event('beforeunload', { cancelable: true }));
  expect(asks()).toBe(true);
  somebodyElseSignsIn();
  // The question must be gone by the time the page reloads, or the next person could choose to
  // stay in the form.
  expect([asks(), left.length]).toEqual([false, 1]);
});

test.each([
  ['the admin console', <SysAdminShell key="" path="/sys-admin" />],
  ['the analysis console', <KelvoraShell key="" path="/internal/kelvora" />],
  ['the ad agent', <CorvaneScreen key="" />],
])('%s begins anew when somebody else signs in', async (_, screen) => {
  // Answers whatever the screens ask for with a 404, so the test needs no service.
  vi.stubGlobal('fetch', async () => new Response(null, { status: 404 }));
  await render(screen, { wrapper: I18nProvider });
  somebodyElseSignsIn();
  expect(left).toHaveLength(1);
});

/*
 * Renders the hook in a bare React root and changes the person under it, while the real address
 * bar carries the parameter. What counts is when the parameter disappears, what else in the
 * address survives, and whether the callback runs.
 */
import { act } from 'react';
import { createRoot } from 'react-dom/client';
import { expect, test, vi } from 'vitest';
import { useSignupFromLink } from './use-signup-from-link.ts';

function Arriving({ person, onAsk }: { person: { id: string; isGuest: boolean } | null; onAsk(): void }) {
  useSignupFromLink(person, onAsk);
  return null;
}

test('a link that asks for an account asks guests, and the rest of the address stays', async () => {
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true);
  const before = location.href;
  const onAsk = vi.fn();
  const root = createRoot(document.createElement('div'));
  const arrive = (id: string | null, isGuest: boolean) =>
    act(() => root.render(<Arriving person={id === null ? null : { id, isGuest }} onAsk={onAsk} />));
  const come = () => history.replaceState({ kept: 1 }, '', '/app/?a=1&lx_signup=1&b=2#here');
  come();
  // While nobody is known, the wish has to stay in the address, or it would be lost before a guest
  // is recognised.
  await arrive(null, false);
  expect(location.search).toContain('lx_signup');
  await arrive('member', false);
  expect([location.pathname + location.search + location.hash, history.state, onAsk.mock.calls.length]).toEqual(
    [...['/app/?a=1&b=2#here', { kept: 1 }, 0]],
  );
  // The member's visit has removed the parameter, so it is put back before the guest arrives. The
  // new id makes the effect run again.
  come();
  await arrive('guest', true);
  expect([location.search, onAsk.mock.calls.length]).toEqual(['?a=1&b=2', 1]);
  act(() => root.unmount());
  history.replaceState(null, '', before);
  vi.unstubAllGlobals();
});

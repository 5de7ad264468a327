/*
 * Renders the gate pieces in a real browser and checks what depends on it: the classes of the
 * actions, where a click leads, and measured sizes. The stylesheet is loaded for its looks.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { cleanup, render } from 'vitest-browser-react';
import '../../core/kit/look.css';
import { GateButton, GateResult, GateShell } from './gate-shell.tsx';

afterEach(() => cleanup());

const words = { icon: null, title: 'Over', body: 'It has ended.' };

test('the second action of a result is a button as long as there is no first one', async () => {
  const home = { label: 'Home', href: '/app' };
  // Reads the classes in document order, so the expected lists also fix which action comes first.
  const looks = () => [...document.querySelectorAll('main :is(a, button)')].map((one) => one.className);
  const screen = await render(
    <main>
      <GateResult {...words} secondary={home} />
    </main>,
  );
  expect(looks()).toEqual(['ds-button gate-button']);
  // The same result gains a primary action, and the secondary one steps down from button to text
  // link.
  await screen.rerender(
    <main>
      <GateResult {...words} secondary={home} primary={{ label: 'Again', onClick() {} }} />
    </main>,
  );
  expect(looks()).toEqual(['ds-button gate-button', 'gate-link']);
});

test('with an address, a button is a link and runs nothing', async () => {
  // Passed along only to show that the address wins: the hash changes and this is never called.
  const onClick = vi.fn();
  const screen = await render(
    <GateButton href="#there" onClick={onClick}>
      Go
    </GateButton>,
  );
  await screen.getByText('Go').click();
  expect([location.hash, onClick.mock.calls.length]).toEqual(['#there', 0]);
  // Takes the hash off again, so that the next test starts from a plain address.
  history.replaceState(null, '', location.pathname + location.search);
});

test('a long page scrolls in itself, and its column stays narrow', async () => {
  await render(
    <GateShell testId="long">
      <div style={{ height: 3000 }} />
    </GateShell>,
  );
  const page = document.querySelector<HTMLElement>('.gate-page')!;
  // Content taller than the box proves that the page itself scrolls, and the next check that it
  // doesn't outgrow the window.
  expect(page.scrollHeight).toBeGreaterThan(page.clientHeight);
  expect(page.clientHeight).toBeLessThanOrEqual(innerHeight);
  expect(document.querySelector('.gate-column')!.getBoundingClientRect().width).toBeLessThanOrEqual(440);
  expect(document.querySelector('.gate-brand')!.getBoundingClientRect().top).toBeGreaterThan(0);
});

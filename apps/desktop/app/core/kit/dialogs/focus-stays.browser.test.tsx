/*
 * Checks in a real browser where the focus goes when the button that opened a question is taken
 * out of the page. Before each test a place with one button is rendered, the button is pressed,
 * and the question's own button has the focus. From there a test closes the question, swaps the
 * place's content for plain text, and reads the active element.
 */
import { type ReactNode, useRef } from 'react';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import '../look.css';
import { NoticeHost } from '../notices/notice-host.tsx';
import { showConfirmOverlay } from '../notices/notices.ts';
import { useFocusStays } from './focus-stays.ts';

afterEach(() => cleanup());

const ask = (): void => void showConfirmOverlay('Really?', { confirmLabel: 'Yes' });

function Place({ children }: { children: ReactNode }): ReactNode {
  const place = useRef<HTMLElement>(null);
  useFocusStays(place);
  return (
    <section ref={place} tabIndex={-1} aria-label="Place">
      {children}
    </section>
  );
}

const screenWith = (inside: ReactNode): ReactNode => (
  <>
    <p>Elsewhere</p>
    <Place>{inside}</Place>
    <NoticeHost />
  </>
);
const stop = (
  <button type="button" onClick={ask}>
    Stop
  </button>
);
const focused = (): string | null | undefined => document.activeElement?.getAttribute('aria-label');

let screen: Awaited<ReturnType<typeof render>>;
beforeEach(async () => {
  screen = await render(screenWith(stop));
  // Waiting for the focus matters: the tests send bare keys, which go to whatever has it.
  await page.getByRole('button', { name: 'Stop' }).click();
  await expect.element(page.getByRole('button', { name: 'Yes' })).toHaveFocus();
});

test('the place takes the keyboard when its button went while a question was asked', async () => {
  await screen.rerender(screenWith('Stopped'));
  // The question is still open and keeps the focus; only closing it leaves the focus on nothing.
  expect(focused()).not.toBe('Place');
  await userEvent.keyboard('{Enter}');
  await expect.poll(focused).toBe('Place');
});

test('the button that asked has the keyboard again, and leaves it to the place', async () => {
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByRole('button', { name: 'Stop' })).toHaveFocus();
  await screen.rerender(screenWith('Stopped'));
  await expect.poll(focused).toBe('Place');
});

test('whoever has pressed somewhere else isn’t called back', async () => {
  await userEvent.keyboard('{Escape}');
  await page.getByText('Elsewhere').click();
  await screen.rerender(screenWith('Stopped'));
  // Nothing is expected to change, so a poll would pass at once; a frame gives the observer time
  // to run first.
  await new Promise(requestAnimationFrame);
  expect(document.activeElement).toBe(document.body);
});

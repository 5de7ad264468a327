// What plays beside the sign-up form.
import { useRef } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { cleanup, render, renderHook } from 'vitest-browser-react';
import { AuthScreen } from '../../accounts/sign-in/auth-screen.tsx';
import { useSeen } from './use-seen.ts';

afterEach(() => {
  cleanup();
  vi.restoreAllMocks();
  // The first test changes the address, and the page is shared by the tests.
  history.replaceState(null, '', '/');
});

test('it stands beside the form where there is room; otherwise words say what an account brings', async () => {
  // Every request fails at once, so the form is shown without a server.
  vi.spyOn(window, 'fetch').mockRejectedValue(new TypeError('no connection'));
  history.replaceState(null, '', '/signup');
  await page.viewport(1280, 800);
  await render(<AuthScreen onAuth={() => {}} showcase={<p>A picture</p>} />);
  const [picture, words] = [page.getByText('A picture'), page.getByRole('listitem')];
  await expect.element(picture).toBeVisible();
  expect(words.elements()).toHaveLength(0);
  const email = page.getByRole('textbox', { name: /email/i });
  // Typed in the wide layout and read again in the narrow one: the switch must not cost the person
  // what they entered.
  await email.fill('ada@');
  await page.viewport(700, 800);
  await expect.poll(() => words.elements().length).toBeGreaterThan(0);
  expect(picture.elements()).toHaveLength(0);
  await expect.element(email).toHaveValue('ada@');
});

test('what comes into view in a hidden window has not been seen', async () => {
  // Holds the callback that the stubbed observer below was made with, so the test decides when
  // something comes into view.
  let tell: IntersectionObserverCallback = () => {};
  vi.stubGlobal(
    'IntersectionObserver',
    class {
      constructor(hear: IntersectionObserverCallback) {
        tell = hear;
      }
      observe() {}
      disconnect() {}
    },
  );
  const visibility = vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');
  const { result, act } = await renderHook(() => useSeen(useRef(document.body)));
  const report = (isIntersecting: boolean) =>
    act(() => tell([{ isIntersecting } as IntersectionObserverEntry], {} as IntersectionObserver));
  await report(true);
  expect(result.current).toBe(false);
  visibility.mockReturnValue('visible');
  // The window is visible now, but the element is out of view. Seen needs both in the same report.
  await report(false);
  expect(result.current).toBe(false);
  await report(true);
  // Leaving the view again doesn't take back that it was seen.
  await report(false);
  expect(result.current).toBe(true);
  // restoreAllMocks undoes the spies, not the stubbed global, so that is put back here.
  vi.unstubAllGlobals();
});

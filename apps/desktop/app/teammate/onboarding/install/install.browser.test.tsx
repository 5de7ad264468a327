/*
 * Plays the browser's part with made-up events and follows one offer through the watch, the step
 * and its buttons. The watch keeps its state in the module, so the steps build on each other: no
 * offer, an offer that is dismissed, then an install from elsewhere.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { translateStandalone } from '../../../core/words/translate.ts';
import { InstallStep } from './install-step.tsx';
import { promptInstall, startInstallWatch } from './install-watch.ts';

/** As the browser offers it. */
function offer(outcome: 'accepted' | 'dismissed') {
  const prompt = vi.fn(async () => {});
  // Without cancelable, preventDefault would have no effect and defaultPrevented would stay false.
  const event = Object.assign(new Event('beforeinstallprompt', { cancelable: true }), {
    prompt,
    userChoice: Promise.resolve({ outcome }),
  });
  window.dispatchEvent(event);
  return { event, prompt };
}

test('the browser’s question waits for the step, and is asked once', async () => {
  startInstallWatch();
  // The second call returns early and adds no listeners.
  startInstallWatch();
  const end = vi.fn();
  await render(<InstallStep t={translateStandalone} end={end} />);
  await expect.poll(() => document.querySelector('.tmo-line')?.textContent).toContain('Install page as app');
  const { event, prompt } = offer('dismissed');
  expect(event.defaultPrevented).toBe(true);
  await page.getByRole('button', { name: 'Install' }).click();
  await expect.poll(() => end.mock.calls).toEqual([[{ installed: false }]]);
  expect(prompt).toHaveBeenCalledTimes(1);
  // The kept prompt was dropped when it was asked, so nothing is left.
  expect(await promptInstall()).toBe('unavailable');

  // Installed from the browser's own menu meanwhile.
  window.dispatchEvent(new Event('appinstalled'));
  await page.getByRole('button', { name: 'Continue' }).click();
  expect(end).toHaveBeenLastCalledWith({ installed: true });
});

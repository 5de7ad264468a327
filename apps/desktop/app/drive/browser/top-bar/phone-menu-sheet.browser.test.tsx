import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { PhoneMenuSheet } from './phone-menu-sheet.tsx';

afterEach(async () => {
  await cleanup();
  vi.restoreAllMocks();
});

test.each([
  [true, 'DIV'],
  [false, 'INPUT'],
])('the sheet has the keyboard, and under a finger (%s) no keys come up for it', async (isTouched, holder) => {
  vi.spyOn(window, 'matchMedia').mockReturnValue({ matches: isTouched } as MediaQueryList);
  await render(<PhoneMenuSheet open onClose={() => {}} search={<input />} />);
  await expect.poll(() => document.activeElement?.localName.toUpperCase()).toBe(holder);
  expect(document.activeElement!.closest('[role="dialog"]')).not.toBeNull();
});

test('under a finger, what is typed on a keyboard is searched for from its first letter', async () => {
  vi.spyOn(window, 'matchMedia').mockReturnValue({ matches: true } as MediaQueryList);
  await render(<PhoneMenuSheet open onClose={() => {}} search={<input />} />);
  await expect.poll(() => document.activeElement?.getAttribute('role')).toBe('dialog');
  await userEvent.keyboard('map of stalls');
  expect(document.querySelector('input')!.value).toBe('map of stalls');
});

// Sharing the address of a workspace's profile page.
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import '../core/kit/look.css';
import { saidBriefly } from '../../../../scripts/said-briefly.ts';
import { WorkspaceProfileUrlOverlay } from './workspace-profile-url-overlay.tsx';

const ADDRESS = 'https://quay.sites.lumivex.test/';
/**
 * `exact` asks for the whole name, so that a short one such as 'Open' can't match a longer label
 * containing it.
 */
const press = (name: string) => userEvent.click(page.getByRole('button', { name, exact: true }));

afterEach(async () => {
  await cleanup();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
  // `share` was put on navigator with defineProperty, which neither restoring mocks nor unstubbing
  // globals undoes. It can be deleted because it was defined as configurable.
  Reflect.deleteProperty(navigator, 'share');
});

test('it is copied, handed to the device and opened; whoever closes the device’s sheet has made no mistake', async () => {
  // Browsers reject navigator.share with an AbortError when the person dismisses the sheet, so
  // this plays that case.
  const share = vi.fn(async () => Promise.reject(new DOMException('closed', 'AbortError')));
  // Must be there before rendering, because the share button is drawn only if canShareNatively()
  // says so during the render.
  Object.defineProperty(navigator, 'share', { value: share, configurable: true });
  const writeText = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue();
  const open = vi.spyOn(window, 'open').mockReturnValue(null);
  const warned = vi.spyOn(console, 'warn');
  await render(<WorkspaceProfileUrlOverlay name="Quay" address={ADDRESS} onClose={() => {}} />);
  // 'Copied!' stands for only two seconds, so the expectation is handed over together with the
  // press that brings it about, not checked after the later steps.
  await saidBriefly(expect.element(page.getByRole('button', { name: 'Copied!' })).toBeVisible(), () =>
    press('Copy the link'),
  );
  await press('Share');
  await press('Open');
  expect(writeText).toHaveBeenCalledWith(ADDRESS);
  expect(share).toHaveBeenCalledWith({ title: 'Quay', url: ADDRESS });
  expect(open).toHaveBeenCalledWith(ADDRESS, '_blank', 'noopener,noreferrer');
  // Covers both the successful copy and the dismissed sheet: neither may be logged as a warning.
  expect(warned).not.toHaveBeenCalled();
  // Retries until the overlay's timer has put the first label back.
  await expect.element(page.getByRole('button', { name: 'Copy the link' })).toBeVisible();
});

test('without an address there is nothing to press', async () => {
  await render(<WorkspaceProfileUrlOverlay name="Quay" address={null} onClose={() => {}} />);
  await expect.element(page.getByText(/isn’t on the web/)).toBeVisible();
  // The overlay's own buttons all sit in the footer, which is gone without an address. The one
  // left is the dialog's.
  expect(page.getByRole('button').elements()).toHaveLength(1);
});

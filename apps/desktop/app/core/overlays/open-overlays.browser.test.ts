/*
 * Drives overlays through the real browser history and compares the open ones with the address
 * after each step. `goBack` plays the shell's part: it waits for the move, then asks and closes.
 * The store, the question and the history outlast a test, so each one closes what it opened.
 */
import { expect, test } from 'vitest';
import { editQuery, passSpareEntry, pushAddress } from '../address/address-bar.ts';
import {
  askBeforeClosing,
  closeLeftOverlays,
  closeOverlay,
  mayCloseLeftOverlays,
  openOverlay,
  openOverlays,
} from './open-overlays.ts';

/** As the shell follows it. */
async function goBack(): Promise<void> {
  // Listens before going back, because `history.back()` only starts the move and `popstate` comes
  // later.
  const moved = new Promise((resolve) => addEventListener('popstate', resolve, { once: true }));
  history.back();
  await moved;
  if (!passSpareEntry() && (await mayCloseLeftOverlays())) closeLeftOverlays();
}

test('Back asks before it closes an overlay with unsaved changes, each time', async () => {
  const answers = [false, false, true];
  openOverlay('share', 'a page');
  const endAsking = askBeforeClosing(async () => answers.shift()!);
  // Two refusals keep the overlay and bring `#share` back into the address; the third answer lets
  // it close.
  for (const isOpen of [true, true, false]) {
    await goBack();
    expect([openOverlays.get().has('share'), location.hash]).toEqual([isOpen, isOpen ? '#share' : '']);
  }
  endAsking();
  openOverlay('share', 'a page');
  await goBack();
  // With the asking ended, Back closes at once. A further question would get undefined from the
  // emptied list and keep the overlay open.
  expect([openOverlays.get().has('share'), answers]).toEqual([false, []]);
});

test.each(['share', 'settings', 'wsSettings', 'responses'])(
  'Back leaves the place only after "%s"',
  async (name) => {
    const place = location.href;
    pushAddress('/recent');
    pushAddress('/starred');
    openOverlay(name);
    expect(location.href).toContain(name);
    await goBack();
    expect([openOverlays.get().size, location.pathname]).toEqual([0, '/starred']);

    // Closed by its own button, it costs no press.
    openOverlay(name);
    closeOverlay(name);
    expect(location.pathname + location.search + location.hash).toBe('/starred');
    await goBack();
    await expect.poll(() => location.pathname).toBe('/recent');
    pushAddress(place);
  },
);

test('whoever stays in the settings finds their tab in the address', async () => {
  openOverlay('settings');
  // `set` returns nothing, so `|| true` is what makes the callback report a change.
  editQuery((params) => Boolean(params.set('settings', 'ai')) || true);
  const endAsking = askBeforeClosing(async () => false);
  await goBack();
  endAsking();
  expect([openOverlays.get().has('settings'), location.search]).toEqual([
    true,
    expect.stringContaining('settings=ai'),
  ]);
  closeOverlay('settings');
});

import { expect, test } from 'vitest';
import { passSpareEntry } from '../address/address-bar.ts';
import {
  askBeforeClosing,
  closeLeftOverlays,
  mayCloseLeftOverlays,
  openOverlay,
  openOverlays,
} from './open-overlays.ts';

/** As the shell follows it. */
async function goBack(): Promise<void> {
  const moved = new Promise((resolve) => addEventListener('popstate', resolve, { once: true }));
  history.back();
  await moved;
  if (!passSpareEntry() && (await mayCloseLeftOverlays())) closeLeftOverlays();
}

test('Back asks before it closes an overlay with unsaved changes, each time', async () => {
  const answers = [false, false, true];
  openOverlay('share', 'a page');
  const endAsking = askBeforeClosing(async () => answers.shift()!);
  for (const isOpen of [true, true, false]) {
    await goBack();
    expect([openOverlays.get().has('share'), location.hash]).toEqual([isOpen, isOpen ? '#share' : '']);
  }
  endAsking();
  openOverlay('share', 'a page');
  await goBack();
  expect([openOverlays.get().has('share'), answers]).toEqual([false, []]);
});

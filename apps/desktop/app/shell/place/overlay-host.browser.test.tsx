import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { installOverlayScreens } from '../../core/overlays/known-screens.ts';
import { closeOverlay, openOverlay, openOverlays } from '../../core/overlays/open-overlays.ts';
import { OverlayHost } from './overlay-host.tsx';

test('what ends after its dialog was closed leaves the one that was opened anew', async () => {
  const ends: (() => void)[] = [];
  installOverlayScreens({
    templates({ onClose }) {
      ends.push(onClose);
      return <p>Templates</p>;
    },
  });
  const { getByText } = await render(<OverlayHost />);
  openOverlay('templates', {});
  await expect.element(getByText('Templates')).toBeVisible();
  const first = ends[0]!;
  closeOverlay('templates');
  await expect.element(getByText('Templates')).not.toBeInTheDocument();
  openOverlay('templates', {});
  await expect.element(getByText('Templates')).toBeVisible();
  first();
  expect(openOverlays.get().has('templates')).toBe(true);
  // A screen may render more than once, so the newest callback is the last in the list, not
  // necessarily the second.
  ends.at(-1)!();
  expect(openOverlays.get().has('templates')).toBe(false);
});

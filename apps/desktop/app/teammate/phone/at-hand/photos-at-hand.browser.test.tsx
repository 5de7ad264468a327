/*
 * Renders the strip of newest photos in a browser, over a made-up phone. `phone` answers with the
 * given files, and `Dock` keeps what is picked, as a parent would. Each test has to press the
 * button first, since no photo is fetched before that.
 */
import { useState } from 'react';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { I18nProvider } from '../../../core/words/provider.tsx';
import type { PhoneBridge } from '../native/capabilities.ts';
import { PhotosAtHand } from './photos-at-hand.tsx';

function phone(names: string[]): PhoneBridge {
  // The bytes are only the encoded name and no real JPEG, so the tests can rely on names and
  // pressed states, but not on a visible picture.
  const files = names.map((name) => ({ name, mime: 'image/jpeg', dataBase64: btoa(name) }));
  return { has: () => true, call: async () => ({ files }) } as unknown as PhoneBridge;
}

function Dock({ bridge }: { bridge: PhoneBridge }) {
  const [picked, setPicked] = useState<readonly File[]>([]);
  // Photos are told apart by identity, which works because the strip hands over the same `File`
  // objects at each tap.
  const toggle = (photo: File) =>
    setPicked((now) => (now.includes(photo) ? now.filter((one) => one !== photo) : [...now, photo]));
  return (
    <I18nProvider>
      <PhotosAtHand picked={picked} disabled={false} onToggle={toggle} bridge={bridge} />
      <output>{picked.map(({ name }) => name).join(' ')}</output>
    </I18nProvider>
  );
}

test('the newest photos are shown, and only those that are tapped are picked', async () => {
  await render(<Dock bridge={phone(['a.jpg', 'b.jpg', 'c.jpg'])} />);
  await page.getByTestId('photos-at-hand').click();
  const photo = (name: string) => page.getByRole('button', { name });
  await photo('a.jpg').click();
  await photo('c.jpg').click();
  await photo('a.jpg').click();
  await expect.element(photo('c.jpg')).toHaveAttribute('aria-pressed', 'true');
  // The second tap on a.jpg takes it out again. An `output` has the role "status", and the strip's
  // own status line is gone once photos are shown, so the role finds just this one.
  expect(page.getByRole('status').element().textContent).toBe('c.jpg');
});

test('a phone without new photos says so', async () => {
  await render(<Dock bridge={phone([])} />);
  await page.getByTestId('photos-at-hand').click();
  await expect.element(page.getByText('There are no photos from today.')).toBeVisible();
});

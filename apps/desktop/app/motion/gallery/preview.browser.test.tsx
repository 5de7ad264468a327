/*
 * Plays two generated sounds through usePreview in a real browser and checks that at most one
 * button counts as playing. The buttons' aria-pressed values, joined into one string, stand for
 * the hook's state.
 */
import { createRoot } from 'react-dom/client';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { encodeWav } from '#shared/motion/sound/wav.ts';
import { usePreview } from './use-preview.ts';

function Sounds({ urls }: { urls: readonly string[] }) {
  const { playing, toggle } = usePreview();
  return urls.map((url, at) => (
    <button key={url} type="button" aria-pressed={playing === url} onClick={() => toggle(url)}>
      {at}
    </button>
  ));
}

test('another sound takes over from the one that plays, and a second press ends it', async () => {
  const urls = [8, 12].map((pitch) => {
    // The divisor sets the pitch, so the two sounds differ, and the factor 0.01 keeps them quiet.
    const samples = Float32Array.from({ length: 240_000 }, (_, at) => Math.sin(at / pitch) * 0.01);
    return URL.createObjectURL(new Blob([encodeWav(samples)], { type: 'audio/wav' }));
  });
  const holder = document.body.appendChild(document.createElement('div'));
  const root = createRoot(holder);
  root.render(<Sounds urls={urls} />);
  const playing = () => [...holder.children].map((button) => button.getAttribute('aria-pressed')).join(' ');
  const press = (at: number) => userEvent.click(holder.children[at]!);
  await expect.poll(playing).toBe('false false');
  await press(0);
  await expect.poll(playing).toBe('true false');
  await press(1);
  await expect.poll(playing).toBe('false true');
  // By now the end of the first one has been told.
  await new Promise((resolve) => setTimeout(resolve, 100));
  // Read once, without polling: a late end of the first sound must not have cleared the second
  // one's state.
  expect(playing()).toBe('false true');
  await press(1);
  await expect.poll(playing).toBe('false false');
  root.unmount();
});

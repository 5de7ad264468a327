import { afterEach, expect, test } from 'vitest';
import { cleanup, render } from 'vitest-browser-react';
import { Picture } from './row-pieces.tsx';

afterEach(() => cleanup());

test('a picture that is still on its way is given up before its row goes', async () => {
  const screen = await render(<Picture address="/slow.png" />);
  const image = screen.container.querySelector('img')!;
  await expect.poll(() => image.getAttribute('src')).toContain('slow.png');
  Object.defineProperty(image, 'complete', { value: false });
  let stood: boolean | null = null;
  image.removeAttribute = (name) => {
    if (name === 'src') stood = image.isConnected;
  };
  await screen.unmount();
  expect(stood).toBe(true);
});

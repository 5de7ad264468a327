/*
 * Renders one tile three times with different addresses, so that its state has to survive or give
 * way between renders. The tile remembers an outcome together with the address it belongs to.
 */
import { afterEach, expect, test } from 'vitest';
import { cleanup, render } from 'vitest-browser-react';
import { ChatArtifactThumb } from './artifact-thumb.tsx';
import type { PicturedArtifact } from './to-capture.ts';

const GOOD = 'data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg" width="4" height="4"/>';
const card = (thumbnailUrl: string | null): PicturedArtifact => ({
  id: 'a',
  kind: 'page',
  mimeType: 'text/html',
  path: 'w/a',
  openPath: 'w/a/index.html',
  thumbnailUrl,
});
const tile = () => document.querySelector<HTMLElement>('.cht-art-tile')!;

afterEach(cleanup);

test('a picture that fails leaves the tile of its kind, and another one is tried anew', async () => {
  const thumb = (url: string | null) => (
    <ChatArtifactThumb artifact={card(url)} kind="page">
      <i>Doc</i>
    </ChatArtifactThumb>
  );
  const screen = await render(thumb('data:image/png,broken'));
  // The picture is there at first, since loading counts as shown; it goes once its error event has
  // arrived.
  await expect.poll(() => tile().querySelector('img')).toBeNull();
  expect(tile().dataset).not.toHaveProperty('pic');
  expect(tile().textContent).toBe('Doc');
  // The remembered failure belongs to the old address, so this one starts as loading.
  await screen.rerender(thumb(GOOD));
  await expect.poll(() => tile().querySelector('img')?.dataset.in).toBe('true');
  expect(tile().dataset.pic).toBe('true');
  await screen.rerender(thumb(null));
  expect(tile().querySelector('img')).toBeNull();
});

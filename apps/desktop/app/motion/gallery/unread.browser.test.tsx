/*
 * Renders the whole gallery overlay against a stubbed fetch and checks what it says when the
 * workspace can't be read. A server error has to offer another try that brings the missing items,
 * while a 404 has to look like an empty workspace. Each test stubs fetch before it opens the
 * overlay, because reading starts on mounting.
 */
import type { ComponentProps } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { cleanup, render } from 'vitest-browser-react';
import { MediaGalleryOverlay } from './media-gallery-overlay.tsx';

afterEach(async () => {
  // The overlay is unmounted first, so it is gone before the real fetch comes back.
  await cleanup();
  vi.unstubAllGlobals();
});

test('a workspace whose pictures can’t be read is not shown as one without any, and is read again', async () => {
  let isDown = true;
  const boat = { type: 'image', url: 'data:,boat', title: 'Boat', origin: 'workspace' };
  // The stub reads isDown at each call, so flipping it later lets the retry succeed without a new
  // stub.
  vi.stubGlobal('fetch', async () =>
    isDown ? Response.json({ error: 'down' }, { status: 500 }) : Response.json({ media: [boat] }),
  );
  const shown = await open();
  await expect.element(shown.getByTestId('unread')).toBeVisible();
  expect(document.querySelector('.mg-nothing')).toBeNull();
  isDown = false;
  await shown.getByTestId('unread').getByRole('button').click();
  await expect.element(shown.getByTitle('Boat')).toBeVisible();
});

test('explainers that couldn’t be read come with the next try, too', async () => {
  let isDown = true;
  const explainers = [{ filePath: 'ws/heart.html', title: 'Heart' }];
  vi.stubGlobal('fetch', async () =>
    isDown ? Response.json({ error: 'down' }, { status: 500 }) : Response.json({ media: [], explainers }),
  );
  const shown = await open({ mediaType: 'video', hasExplainers: true });
  await expect.element(shown.getByTestId('unread')).toBeVisible();
  isDown = false;
  await shown.getByTestId('unread').getByRole('button').click();
  // Explainers stand in a section of their own, which has to be opened before the tile can be
  // seen.
  await shown.getByText('Explainer videos', { exact: true }).click();
  await expect.element(shown.getByTitle('Heart')).toBeVisible();
});

test('whoever has only been given a page of the workspace isn’t asked to try again', async () => {
  vi.stubGlobal('fetch', async () => Response.json({ message: 'Not Found' }, { status: 404 }));
  const shown = await open();
  // Waiting for the empty notice shows that the read is over; before that, the missing retry
  // notice would prove nothing.
  await expect.poll(() => document.querySelector('.mg-nothing')).not.toBeNull();
  expect(shown.getByTestId('unread').query()).toBeNull();
});

/**
 * The given props are spread last, so they replace the defaults.
 */
function open(more: Partial<ComponentProps<typeof MediaGalleryOverlay>> = {}) {
  return render(
    <MediaGalleryOverlay
      workspaceSlug="ws"
      mediaType="image"
      locale="en"
      isReplacing={false}
      pageText=""
      elementText=""
      hasExplainers={false}
      canDraw={false}
      onInsert={() => {}}
      onChanged={() => {}}
      onClose={() => {}}
      {...more}
    />,
  );
}

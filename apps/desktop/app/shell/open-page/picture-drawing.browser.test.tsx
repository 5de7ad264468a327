import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { refineImage } from '../../drive/viewer/image-editor/image-requests.ts';
import { closeOpenFile } from './close-page.ts';
import { handleOpenFilePath } from './open-file-path.ts';
import { PictureDrawingScreen } from './picture-drawing.tsx';

vi.mock('../../drive/viewer/image-editor/image-requests.ts', () => ({
  refineImage: vi.fn(async () => ({ key: 'ws/F/media/new.png' })),
  redrawImage: vi.fn(),
}));

afterEach(async () => {
  // The dialog goes before the page that it reads from, and the page is discarded so that nothing
  // is saved through the stub.
  await cleanup();
  await closeOpenFile({ discard: true });
  vi.unstubAllGlobals();
});

test('how a picture should be different is there again after Escape, until it is drawn', async () => {
  vi.stubGlobal('veskarune', {
    readFile: async () => ({ success: true, content: '<img src="media/a.png">', permissions: { write: true } }),
  });
  // The page must be open first: its path names the kept text and resolves the picture's address.
  await handleOpenFilePath('ws/F/a.html');
  const onClose = vi.fn();
  const show = () =>
    render(
      <PictureDrawingScreen about={{ cssSelector: 'img', currentSrc: 'media/a.png' }} onClose={onClose} />,
    );
  const first = await show();
  const field = page.getByRole('textbox');
  await field.fill('Paint the boat blue');
  await userEvent.keyboard('{Escape}');
  expect(onClose).toHaveBeenCalledOnce();
  await first.unmount();
  const second = await show();
  await expect.element(field).toHaveValue('Paint the boat blue');
  await page.getByRole('button', { name: 'Change the picture' }).click();
  // The first call came from Escape, so the second shows that drawing has ended and closed the
  // dialog.
  await expect.poll(() => onClose.mock.calls.length).toBe(2);
  // "media/a.png" is resolved against the page's folder "ws/F".
  expect(refineImage).toHaveBeenCalledWith('ws/F/media/a.png', 'Paint the boat blue');
  await second.unmount();
  await show();
  await expect.element(field).toHaveValue('');
});

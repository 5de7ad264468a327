/*
 * Opens a recording and a film in the viewer, with bytes fetched from the demo's assets, and
 * checks that each loads in the page and that only the button saves it.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { ReceivedFile } from '#shared/teammate/records/received-file.ts';
import '../../../core/kit/look.css';
import { I18nProvider } from '../../../core/words/provider.tsx';
import { createMockHost } from '../mock-host.ts';
import { assets } from '../samples/assets.ts';
import { FileViewer } from './file-viewer.tsx';
import { viewedFile } from './viewed-file.ts';

// The store outlives a render, so a file left in it would open in the next test.
afterEach(() => viewedFile.set(null));

function opened(name: string, type: string, asset: string): ReceivedFile {
  const bytes = async () => new Uint8Array(await (await fetch(assets[asset]!)).arrayBuffer());
  // With no `url`, the viewer has to make an address from the bytes.
  const about = { askId: 'a', sizeBytes: 9, savedPath: null, receivedAt: new Date().toISOString(), url: null };
  return { ...about, deliveryId: name, name, type, canOpen: true, bytes };
}

test.each([
  ['Memo from Ben.m4a', 'audio/mp4', 'snd-desk-voice-en.m4a'],
  ['IMG_5103.mp4', 'video/mp4', 'ph-film.mp4'],
])('%s plays in the page, and is saved only when that is pressed', async (name, type, asset) => {
  // Stands in for the click on a link that starts a download, so nothing is really saved.
  const saved = vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(() => {});
  const host = createMockHost({ query: new URLSearchParams('mockFresh=1') });
  viewedFile.set(opened(name, type, asset));
  await render(
    <I18nProvider>
      <FileViewer host={host} />
    </I18nProvider>,
  );
  const player = page.getByRole('dialog').getByLabelText(name, { exact: true }).last();
  // The duration is NaN until the browser has read the media, hence the poll; a number above 1
  // proves that the file was decoded.
  await expect.poll(() => (player.element() as HTMLMediaElement).duration).toBeGreaterThan(1);
  expect(saved).not.toHaveBeenCalled();
  await page.getByRole('button', { name: 'Save' }).click();
  await vi.waitFor(() => expect(saved).toHaveBeenCalledOnce());
});

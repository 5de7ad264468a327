/*
 * Runs the preview hook and its provider in a real browser, where pictures decode and blob
 * addresses can be fetched. A small component turns each state into text or a face, so the tests
 * can wait for the page to change. Between them they follow an entry from a failed drawing to a
 * kept one, through a change of host, and by way of the host's own thumbnail.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { ReceivedFile } from '#shared/teammate/records/received-file.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { testPdf } from '../peek/test-pdf.ts';
import { PreviewFace } from './preview-face.tsx';
import { PreviewProvider, useReceivedPreview } from './use-received-preview.tsx';

const about = { askId: 'a', savedPath: null, receivedAt: '', url: null, canOpen: false, sizeBytes: 900 };
const fileOf = (
  deliveryId: string,
  name: string,
  type: string,
  read: () => Uint8Array<ArrayBuffer>,
): ReceivedFile => ({
  ...about,
  deliveryId,
  name,
  type,
  bytes: vi.fn(async () => read()),
});
const host = (more: Partial<TeammateHost> = {}) => more as TeammateHost;

/**
 * The default host is a new object at each render. That starts no new drawing, because the hook's
 * effect depends on the kind, the key and the cache only.
 */
function Face({ file, by = host() }: { file: ReceivedFile | null; by?: TeammateHost }) {
  const state = useReceivedPreview(file, by);
  if (state.is === 'ready') return <PreviewFace entry={state.entry} file={file!} />;
  return <span>{'kind' in state ? `${state.is} ${state.kind}` : state.is}</span>;
}

test('a delivery is drawn once for all who show it, and its failure isn’t kept', async () => {
  // Each read takes the next item: nine zero bytes that give no face, then a real text. A third
  // read would find nothing to call and fail.
  const bytes = [() => new Uint8Array(9), () => new TextEncoder().encode('\n\nDear Ben,\n\n\tthank you')];
  const file = fileOf('d1', 'a.txt', 'text/plain', () => bytes.shift()!());
  const shown = (count: number) => (
    <PreviewProvider hostKey="ada">
      {Array.from({ length: count }, (_, at) => (
        <Face key={`${count} ${at}`} file={file} />
      ))}
      <Face file={null} />
    </PreviewProvider>
  );
  const { container, rerender } = await render(shown(2));
  await expect.poll(() => container.textContent).toBe('failed textfailed textnone');
  // The count is part of each key, so these faces are mounted anew and ask again, while the
  // provider keeps its cache.
  await rerender(shown(1));
  // The two blank lines at the start are dropped, but the one between the paragraphs stays and is
  // shown as a no-break space, which makes three lines.
  await expect.poll(() => container.querySelector('.rp-face')?.children.length).toBe(3);
  expect(container.textContent).toBe('Dear Ben,\u00a0  thank younone');
  await rerender(shown(3));
  await expect.poll(() => container.querySelectorAll('.rp-face').length).toBe(3);
  // One read for the two faces that failed together and one for the retry; the last three faces
  // used the kept entry.
  expect(file.bytes).toHaveBeenCalledTimes(2);
});

test('with another host everything is drawn anew, and the addresses of before are given up', async () => {
  const file = fileOf('d1', 'a.pdf', 'application/pdf', () => testPdf([['Lease']]));
  const shown = (hostKey: string) => (
    <PreviewProvider hostKey={hostKey}>
      <Face file={file} />
    </PreviewProvider>
  );
  const { container, rerender } = await render(shown('ada'));
  const address = () => container.querySelector('img')?.src;
  // The reader of PDFs comes with the first one, which takes a busy machine its time.
  await expect.poll(address, { timeout: 60_000 }).toMatch(/^blob:/);
  const before = address()!;
  await rerender(shown('ben'));
  await expect.poll(() => address() && address() !== before).toBe(true);
  // Disposing of the old cache releases its blob address, so fetching it has to fail while the new
  // one still loads.
  await expect(fetch(before)).rejects.toThrow();
  expect((await fetch(address()!)).ok).toBe(true);
});

test('what the page can’t draw, the computer’s own program may', async () => {
  const canvas = document.createElement('canvas');
  canvas.width = 30;
  canvas.height = 10;
  const receivedThumbnail = vi.fn(async () => canvas.toDataURL());
  // The saved path is what lets the host's thumbnail be tried for a type that the page can't draw.
  // The second face needs another delivery id, or it would share the first one's drawing.
  const file = { ...fileOf('d1', 'a.psd', 'image/psd', () => new Uint8Array(9)), savedPath: '/a.psd' };
  await render(
    <PreviewProvider hostKey="ada">
      <Face file={file} by={host({ receivedThumbnail })} />
      <Face
        file={{ ...file, deliveryId: 'd2' }}
        by={host({ receivedThumbnail: async () => 'https://a.example/' })}
      />
    </PreviewProvider>,
  );
  await expect.element(page.getByText('failed os')).toBeVisible();
  await expect.poll(() => document.querySelector('img')?.naturalWidth).toBe(30);
});

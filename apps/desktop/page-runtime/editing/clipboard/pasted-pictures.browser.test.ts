/*
 * Follows pictures and films of pasted markup until their files lie beside the page, with the
 * upload replaced and the host played by the test. A paste starts the fetching, which goes on
 * after it returns, so the tests poll or move the clock before they look at addresses. They check
 * both what the page shows and what it posts to the host.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { performRedo, performUndo } from '../../core/history/undo-history.ts';
import { openPage } from '../written-page.ts';
import { paste } from './test-clipboard.ts';

// Only the upload is replaced; the rest of the module stays real. The stored address follows from
// the file name, so it also shows how the file was named.
vi.mock(import('../pictures/media-upload.ts'), async (original) => ({
  ...(await original()),
  __uploadMediaFile: async ({ name }: File) => `media/1-${name}`,
}));

/**
 * Becomes My-portrait.jpg: the query is no part of the path, %20 is decoded and the space turned
 * into a hyphen, and the ending comes from the type image/jpeg. The test counts on the page's own
 * fetch of it failing.
 */
const KEPT = 'http://127.0.0.1:9/My%20portrait.jpeg?w=3';

test('a picture that its site keeps from other pages is fetched by the shell, also when its paragraph is drawn anew in the meantime', async () => {
  const page = openPage('<p>a^b</p>');
  paste({ html: `<p>x<img src="${KEPT}">y</p>` });
  const asked = () => page.posted.filter(({ channel }) => channel === 'picture:fetch');
  await expect.poll(() => asked().map(({ payload }) => payload)).toEqual([{ address: KEPT }]);
  // The paragraph is drawn anew while the shell is still busy, so the answer has to find its
  // picture by address, not by the element that was pasted.
  performUndo();
  performRedo();
  const picture = new Blob([Uint8Array.of(1)], { type: 'image/jpeg' });
  page.hear('picture:fetched', { address: KEPT, picture });
  const sources = () => [...page.tab.querySelectorAll('img')].map((img) => img.getAttribute('src'));
  await expect.poll(sources).toEqual(['media/1-My-portrait.jpg']);
  expect(page.posted.at(-1)).toMatchObject({
    channel: 'content-changed',
    payload: { machine: true, attributeOps: [{ attribute: 'src', value: 'media/1-My-portrait.jpg' }] },
  });
  // What is no picture stays where it is.
  page.hear('picture:fetched', { address: sources()[0], picture: new Blob(['x'], { type: 'text/html' }) });
  // The redo brings back the address from the paste. What was stored for it is remembered and put
  // in again after the history step.
  performUndo();
  performRedo();
  expect(sources()).toEqual(['media/1-My-portrait.jpg']);
});

test('a film comes with the text around it, and whoever pastes hears of one that is too long for that', async () => {
  const page = openPage('<p>a^b</p>');
  vi.stubGlobal('fetch', async (address: string) => {
    // 2 ** 30 is 1,073,741,824 bytes, above the limit of 26,214,400. The header alone decides, as
    // the body is one byte for both films.
    const length = address.endsWith('long.mp4') ? 2 ** 30 : 1;
    return new Response('x', { headers: { 'content-type': 'video/mp4', 'content-length': `${length}` } });
  });
  onTestFinished(() => void vi.unstubAllGlobals());
  paste({
    html: '<p>x<video src="../Old/media/short.mp4"></video><video src="../Old/media/long.mp4"></video></p>',
  });
  const told = () => page.posted.filter(({ channel }) => channel === 'picture:left');
  // Posted once, after all addresses have been tried, so the short film has its new address by
  // then.
  await expect.poll(told).toHaveLength(1);
  expect([...page.tab.querySelectorAll('video')].map((film) => film.getAttribute('src'))).toEqual([
    'media/1-short.mp4',
    '../Old/media/long.mp4',
  ]);
});

test('a film of another workspace comes along as soon as the page may have it', async () => {
  const page = openPage('<p>a^b</p>');
  const asked: string[] = [];
  vi.stubGlobal('fetch', async (address: string) => {
    asked.push(address);
    // The very first request is refused even for ours, which therefore arrives only in the second
    // round. theirs is refused in each round.
    const isThere = asked.length > 1 && address.includes('/ours/');
    return new Response('x', { status: isThere ? 200 : 403, headers: { 'content-type': 'video/mp4' } });
  });
  onTestFinished(() => void vi.unstubAllGlobals());
  // Only setTimeout is faked. The rounds wait 1, 4 and 10 seconds, 15 in all, which the minute
  // below covers.
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const host = `http://d-${'0a'.repeat(16)}.lxservice.localhost:4000/api/v1/preview`;
  paste({ html: `<p>x<video src="${host}/ours/a.mp4"></video><video src="${host}/theirs/b.mp4"></video></p>` });
  await vi.advanceTimersByTimeAsync(60_000);
  expect([...page.tab.querySelectorAll('video')].map((film) => film.getAttribute('src'))).toEqual([
    'media/1-a.mp4',
    `${host}/theirs/b.mp4`,
  ]);
  // The host of the copied address is dropped: each request goes to the page's own origin with the
  // same path.
  expect(new Set(asked)).toEqual(
    new Set(['ours/a.mp4', 'theirs/b.mp4'].map((path) => `${location.origin}/api/v1/preview/${path}`)),
  );
  expect(page.posted.filter(({ channel }) => channel === 'picture:left')).toHaveLength(1);
});

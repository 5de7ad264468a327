/*
 * Runs the whole search overlay in a browser, with designs handed to it through reelFeed and their
 * pages served by a stubbed fetch. What the sheets do is read from the data attributes of the
 * faces: drawn, on show, landing. The token from reset goes with every later call to the feed, so
 * each reel test takes a new one first. The last test leaves the overlay out and gives jobs
 * straight to the queue that prepares pages.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import type { DesignKit } from '#shared/service/designs.ts';
import '../../core/kit/look.css';
import { REEL_DRAWN_MESSAGE } from '../previews/personalise.ts';
import { reelFeed } from '../reel/feed.ts';
import { schedulePrep } from './prepare.ts';
import { TemplateSearchOverlay } from './template-search-overlay.tsx';

afterEach(async () => {
  await cleanup();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

const kit = (slug: string): DesignKit => ({
  slug,
  displayName: slug.toUpperCase(),
  previewUrl: `/${slug}/preview`,
});
const CARD = { active: true, embedded: true, title: 'Our fair', library: 6, deck: true };
const faceOf = (slug: string) =>
  document.querySelector<HTMLElement>(`[data-testid="design-reel-face"][data-slug="${slug}"]`)!;

/** All pages can be had but that of "gone". */
function servePreviews() {
  vi.stubGlobal('fetch', async (address: string) =>
    address.includes('gone')
      ? new Response('', { status: 500 })
      : new Response(`<!doctype html><head></head><body><h1>Old</h1><p>${address}</p></body>`),
  );
}

test('the sheets land on what was found, also when one of the designs can’t be had', async () => {
  servePreviews();
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const run = reelFeed.reset();
  const screen = await render(<TemplateSearchOverlay {...CARD} />);
  await expect.element(screen.getByText('Reading your request')).toBeInTheDocument();
  reelFeed.cast(run, 'open');
  reelFeed.setFaces(run, ['a', 'b', 'c', 'd'].map(kit), 'open');
  // This turns to 1 only after the page inside the frame has sent its own message, so preparing,
  // loading and drawing have all worked by then.
  await expect.poll(() => faceOf('a')?.dataset.drawn).toBe('1');
  // Found only where it stands.
  await page.frameLocator(screen.getByTitle('A')).getByText('Our fair').hover({ force: true });

  // The waiting begins before the landing designs are handed over, so that the end can't be
  // missed.
  const landed = reelFeed.waitLanded(8000).then(() => 'landed');
  // Three different cases: x was not among the faces, the page of "gone" is answered with 500, and
  // c was there from the start.
  reelFeed.setLanding(run, ['x', 'gone', 'c'].map(kit));
  await screen.rerender(<TemplateSearchOverlay {...CARD} reading="business · adult · minimal · airy" />);
  expect(await landed).toBe('landed');
  await expect.poll(() => ['x', 'gone', 'c'].map((slug) => faceOf(slug).dataset.on).join()).toBe('1,1,1');
  await expect.poll(() => faceOf('c').dataset.landing).toBe('1');
  expect(document.querySelectorAll('.kd-tag')).toHaveLength(4);
  // That warning belongs to a landing that gave up waiting for a design to draw. Its absence shows
  // that a design which has failed is not waited for.
  expect(warn.mock.calls.flat().join()).not.toContain('landing without');
});

test('a word from any other window than the face’s own is not heard', async () => {
  // A fetch that never answers leaves the face without a page, so nothing but the message below
  // could mark it as drawn.
  vi.stubGlobal('fetch', () => new Promise(() => {}));
  const run = reelFeed.reset();
  await render(<TemplateSearchOverlay {...CARD} />);
  reelFeed.setFaces(run, [kit('quiet')]);
  await expect.poll(() => faceOf('quiet')).toBeTruthy();
  const said = new Promise((resolve) => window.addEventListener('message', resolve, { once: true }));
  window.postMessage(REEL_DRAWN_MESSAGE, '*');
  // Messages are delivered later, not during postMessage. Without this wait the 0 below would be
  // read before the face had heard anything, and would prove nothing.
  await said;
  expect(faceOf('quiet').dataset.drawn).toBe('0');
});

test('away from the stream it is a shelf, and nothing while it isn’t active', async () => {
  servePreviews();
  const screen = await render(
    <TemplateSearchOverlay {...CARD} embedded={false} samples={[kit('a'), kit('b')]} />,
  );
  await expect
    .poll(() => document.querySelectorAll('[data-testid="template-search-tile"] iframe').length)
    .toBe(2);
  await screen.rerender(<TemplateSearchOverlay {...CARD} active={false} />);
  expect(screen.container.innerHTML).toBe('');
});

test('pages are prepared one after the other, and one that fails holds nobody up', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const at: number[] = [];
  const job = (fails: boolean) => () => {
    at.push(performance.now());
    // Thrown after the time is noted, so the failing job has its place in the list and the third
    // entry shows that the queue went on.
    if (fails) throw new Error('broken');
  };
  for (const fails of [false, true, false]) schedulePrep(job(fails));
  await expect.poll(() => at.length).toBe(3);
  // Both gaps are compared, the one after the failing job too. The pause is 60 ms; the bound of 55
  // leaves a little room for the timers.
  expect(Math.min(at[1]! - at[0]!, at[2]! - at[1]!)).toBeGreaterThan(55);
});

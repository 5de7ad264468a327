/*
 * Renders the overlay in a real browser against a stubbed `fetch`. The stub answers the job
 * request with a stream that stays open, and a test pushes events into it through the function
 * that `serve` returns. `serve` has to come before `render`, or the first request would miss the
 * stub. What the events change arrives later, so the tests poll for it.
 */
import axe from 'axe-core';
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import type { GenJobEvent } from '#shared/service/generation.ts';
import '../../core/kit/look.css';
import { I18nProvider } from '../../core/words/provider.tsx';
import { beginAiGen, clearAiGenStart } from '../persistence/generation-start.ts';
import { GenStatusOverlay, type GenStatusOverlayProps } from './status-overlay.tsx';

const PATH = 'harbour/Fair/index.html';
const BASE: GenStatusOverlayProps = {
  filePath: PATH,
  kind: 'folder',
  liveStreamContent: '<!doctype html><h1>Fair</h1>',
  liveStatus: 'generating',
  onStop: () => {},
  onDismiss: () => {},
};

// The start kept under PATH has to go as well, or the next test would count its time from it.
afterEach(async () => {
  await cleanup();
  clearAiGenStart(PATH);
  vi.unstubAllGlobals();
});

/** A service that lets people play, and tells of a job what the test hands on. */
function serve(): (event: GenJobEvent) => void {
  let feed: ReadableStreamDefaultController<Uint8Array>;
  // `start` runs while the stream is being constructed, so `feed` is set before anybody can call
  // the returned function. A body can be read only once, which is why each test calls `serve`
  // anew.
  const body = new ReadableStream<Uint8Array>({ start: (stream) => void (feed = stream) });
  vi.stubGlobal('fetch', async (address: string) =>
    address.includes('/ai/gen/job') ? new Response(body) : Response.json({ genWaitGame: true }),
  );
  // The blank line ends the event; without it the reader would go on waiting.
  return (event) => feed.enqueue(new TextEncoder().encode(`data: ${JSON.stringify(event)}\n\n`));
}

const element = (props: Partial<GenStatusOverlayProps> = {}) => (
  <I18nProvider>
    <main style={{ position: 'relative', height: '760px' }}>
      <h1 className="ds-hidden-text">Lumivex</h1>
      <GenStatusOverlay {...BASE} {...props} />
    </main>
  </I18nProvider>
);

test('the percent never falls, and is whole at the end', async () => {
  const tell = serve();
  const screen = await render(element());
  const percent = () => document.querySelector('progress')!.value;
  tell({ type: 'progress', tokens: 500, predictedTotalTokens: 1000, etaMs: 90_000 });
  // Half of the tokens is below the knee of 0.8, so the percent is 0.5 / 0.8 * 88 = 55.
  await expect.poll(percent).toBe(55);
  await expect.element(screen.getByText(/^About 1:\d\d left$/)).toBeVisible();
  // Taken alone, this event means one file of three, about 37 percent. Waiting for the strip first
  // proves that it has arrived, so the 55 below is a value that was held and not one that is
  // merely old.
  tell({ type: 'progress', tokens: 500, predictedTotalTokens: 4000, filesTotal: 3, filesDone: 1 });
  await expect
    .poll(() =>
      [...document.querySelectorAll<HTMLElement>('.page-strip > *')].map((page) => page.dataset.state),
    )
    .toEqual(['done', 'current', 'pending']);
  expect(percent()).toBe(55);
  await screen.rerender(element({ liveStatus: 'done' }));
  expect(percent()).toBe(100);
  await expect.element(screen.getByRole('status')).toHaveTextContent('“Fair” is ready');
});

test('a game is offered after a while, and everything can be used by everybody', async () => {
  await page.viewport(1200, 800);
  const tell = serve();
  // Started 9 seconds ago, the run is one second short of GAME_AFTER_MS: the button is missing at
  // first, and the click waits until it appears.
  beginAiGen(PATH, Date.now() - 9000);
  const screen = await render(element());
  tell({ type: 'reasoning', text: '**First**\n- one\n- two\n1. three `code`\nand so on' });
  const play = screen.getByRole('button', { name: 'Play a game' });
  expect(play.query()).toBeNull();
  await play.click();
  await expect.element(screen.getByTestId('wait-game')).toHaveFocus();
  await expect.element(screen.getByText('and so on')).toBeVisible();
  for (const theme of ['light', 'dark']) {
    document.documentElement.dataset.theme = theme;
    // Colours halfway through a transition would falsify the contrast that axe measures.
    for (const change of document.getAnimations()) if (change instanceof CSSTransition) change.finish();
    const { violations } = await axe.run('.gen-status-panel');
    expect(violations.map(({ id, nodes }) => [id, nodes.map(({ html }) => html.slice(0, 160))])).toEqual([]);
  }
  // The theme sits on the root element, which unmounting doesn't touch.
  delete document.documentElement.dataset.theme;
});

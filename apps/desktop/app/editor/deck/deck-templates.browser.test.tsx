/*
 * Checks what becomes of a colour that still waits for its delay when the person picks another
 * design, closes the dialog or moves to another deck. A helper renders the dialog over a deck that
 * wears "ash", chooses a colour and leaves the timer pending, and each test then acts and lets the
 * time run out. What counts is the list of slugs that reached onApply.
 */
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { setOpenedPage } from '../frame/page-opening.ts';
import { type ApplyDesign, DeckTemplates, type DesignPieces } from './deck-templates.tsx';

afterEach(async () => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  await cleanup();
});

const PIECES: DesignPieces = {
  Preview: () => null,
  Customize: ({ onChange }) => (
    <button type="button" onClick={() => onChange({ colour: '#123456' })}>
      Blue
    </button>
  ),
};

/** The templates of an open deck, with a colour of its design that was chosen a moment ago. */
async function withNewColour() {
  const results = ['ash', 'birch'].map((slug) => ({
    slug,
    previewUrl: `/${slug}`,
    theme: { colours: [], fonts: [] },
  }));
  // The answer to the request for designs, whatever address is asked.
  vi.stubGlobal('fetch', async () => Response.json({ results }));
  const onApply = vi.fn<ApplyDesign>(async () => true);
  // The mark in the style element makes "ash" the chosen design from the start; without it the
  // Customize button wouldn't be shown.
  const deck = '<style data-lx-deck-design="ash"></style><section data-lumivex-slide></section>';
  const { unmount } = await render(
    <DeckTemplates content={deck} pieces={PIECES} onClose={() => {}} onApply={onApply} />,
  );
  const blue = page.getByRole('button', { name: 'Blue' });
  await expect.element(blue).toBeVisible();
  // The timers are faked only now, because the wait for the button above needs real ones. From
  // here on the delayed change stands still until a test advances the clock.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  (blue.element() as HTMLElement).click();
  return { applied: () => onApply.mock.calls.map(([kit]) => kit?.slug), close: unmount };
}

test('a template that is chosen right after a colour of the one before stays on the deck', async () => {
  const { applied } = await withNewColour();
  document.querySelector<HTMLElement>('[title="birch"]')!.click();
  vi.advanceTimersByTime(1000);
  expect(applied()).toEqual(['birch']);
});

test.each([
  ['closes the templates', false, ['ash']],
  ['opens another deck', true, []],
])(
  'whoever %s right after choosing a colour changes only the deck that it was for',
  async (_, isLeft, slugs) => {
    const { applied, close } = await withNewColour();
    if (isLeft) setOpenedPage({ filePath: 'other.html', text: () => '' });
    onTestFinished(() => setOpenedPage(null));
    // Closing must not drop the pending colour: in the first case it still reaches "ash"
    // afterwards.
    await close();
    vi.advanceTimersByTime(1000);
    expect(applied()).toEqual(slugs);
  },
);

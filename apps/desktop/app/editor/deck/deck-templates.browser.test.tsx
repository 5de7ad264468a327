import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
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

test('a template that is chosen right after a colour of the one before stays on the deck', async () => {
  const results = ['ash', 'birch'].map((slug) => ({
    slug,
    previewUrl: `/${slug}`,
    theme: { colours: [], fonts: [] },
  }));
  vi.stubGlobal('fetch', async () => Response.json({ results }));
  const onApply = vi.fn<ApplyDesign>(async () => true);
  const deck = '<style data-lx-deck-design="ash"></style><section data-lumivex-slide></section>';
  await render(<DeckTemplates content={deck} pieces={PIECES} onClose={() => {}} onApply={onApply} />);
  const blue = page.getByRole('button', { name: 'Blue' });
  await expect.element(blue).toBeVisible();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  (blue.element() as HTMLElement).click();
  document.querySelector<HTMLElement>('[title="birch"]')!.click();
  vi.advanceTimersByTime(1000);
  expect(onApply.mock.calls.map(([kit]) => kit?.slug)).toEqual(['birch']);
});

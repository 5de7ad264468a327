// Over which screens news may come.
import { beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { I18nProvider } from '../../core/words/provider.tsx';
import type { MomentDoors, MomentFacts } from '../moment-host.ts';
import { turns } from '../session-marks.ts';
import { WhatsNewMoment } from './whats-new-moment.tsx';

/**
 * Renders WhatsNewMoment over different screens and reads from the shared turns whether news is
 * pending. The facts describe a person who has seen no announcement and has a document open; each
 * step changes only the place, so a different result comes from the editor or the preview.
 */
const FACTS = {
  user: { id: 'ada', displayName: 'Ada', email: null, createdAt: '2026-01-01', seenAnnouncements: [] },
  filePath: 'ada/Plan/index.html',
  editor: 'doc',
  previewOpen: false,
  chat: true,
  video: true,
  flagsKnown: true,
} as unknown as MomentFacts;
const DOORS = { canMake: () => true } as unknown as MomentDoors;

beforeEach(() => {
  // A browser driven by tests can report itself as automated, and the gate is told about that;
  // here it has to look like a person's.
  vi.spyOn(navigator, 'webdriver', 'get').mockReturnValue(false);
  return () => vi.restoreAllMocks();
});

test('not over a sheet, where figures are typed without a look, nor over a page that is shown to its readers', async () => {
  const over = (where: Partial<MomentFacts>) => (
    <I18nProvider>
      <WhatsNewMoment facts={{ ...FACTS, ...where }} doors={DOORS} />
    </I18nProvider>
  );
  const areDue = () => turns.get().pending.has('whats-new');
  const screen = await render(over({}));
  // Polled, because the pending mark is set in an effect and not by the render itself.
  await expect.poll(areDue).toBe(true);
  await screen.rerender(over({ editor: 'sheet' }));
  expect(areDue()).toBe(false);
  await screen.rerender(over({}));
  expect(areDue()).toBe(true);
  await screen.rerender(over({ editor: null, previewOpen: true }));
  expect(areDue()).toBe(false);
});

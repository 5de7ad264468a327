import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { customDocThemeId } from '#shared/documents/doc-themes.ts';
import { DocumentColours } from './document-colours.tsx';

afterEach(async () => {
  vi.useRealTimers();
  await cleanup();
});

const MIXED = customDocThemeId('#ffeecc', '#112233')!;

test('a document has the colour that was picked right before its colours are closed', async () => {
  const onPick = vi.fn();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const screen = await render(
    <DocumentColours chosen={customDocThemeId('#ffffff', '#112233')} onPick={onPick} />,
  );
  const [paper] = document.querySelectorAll<HTMLInputElement>('input[type="color"]');
  await page.elementLocator(paper!).fill('#ffeecc');
  expect(onPick).not.toHaveBeenCalled();
  await screen.unmount();
  expect(onPick.mock.calls).toEqual([[MIXED]]);
});

test('a theme that is chosen right after a colour of one’s own stays', async () => {
  const onPick = vi.fn();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const screen = await render(<DocumentColours chosen={null} onPick={onPick} />);
  const [paper] = document.querySelectorAll<HTMLInputElement>('input[type="color"]');
  await page.elementLocator(paper!).fill('#ffeecc');
  const theme = screen.container.querySelectorAll<HTMLElement>('.dp-themes button')[2]!;
  theme.click();
  vi.advanceTimersByTime(1000);
  await screen.unmount();
  expect(onPick).toHaveBeenCalledTimes(1);
  expect(onPick.mock.calls[0]![0]).not.toMatch(/ffeecc/i);
});

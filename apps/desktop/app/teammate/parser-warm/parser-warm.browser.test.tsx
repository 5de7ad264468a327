/*
 * Runs both hooks in a real browser, with real timers: one lets a typed text settle, the other
 * reports when the ask readers are warm.
 */
import { expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { useParserWarm } from './use-parser-warm.ts';
import { useSettledText } from './use-settled-text.ts';

test('a typed text settles once typing pauses, and at once when it is emptied', async () => {
  const seen: string[] = [];
  const { result, rerender } = await renderHook(
    (text: string | undefined) => {
      const settled = useSettledText(text ?? '', 150);
      // Only changes are noted, so repeated renders with the same text don't lengthen the list.
      if (seen.at(-1) !== settled) seen.push(settled);
      return settled;
    },
    { initialProps: '' },
  );
  // Each new text clears the timer of the one before, so 'l' and 'le' never settle.
  for (const text of ['l', 'le', 'lease']) await rerender(text);
  expect(result.current).toBe('');
  await vi.waitFor(() => expect(result.current).toBe('lease'));
  await rerender('  ');
  expect(result.current).toBe('  ');
  expect(seen).toEqual(['', 'lease', '  ']);
});

test('the readers become warm in idle time', async () => {
  // Where other tests run beside this one, a page may be idle only every two seconds.
  vi.stubGlobal('requestIdleCallback', (run: (deadline: object) => void) =>
    setTimeout(run, 0, { didTimeout: true }),
  );
  const { result } = await renderHook(() => useParserWarm());
  expect(result.current).toBe(false);
  await vi.waitFor(() => expect(result.current).toBe(true), { timeout: 60_000 });
  // Warmth belongs to the module, not to the component: a second mount starts with true.
  const again = await renderHook(() => useParserWarm());
  expect(again.result.current).toBe(true);
  vi.unstubAllGlobals();
});

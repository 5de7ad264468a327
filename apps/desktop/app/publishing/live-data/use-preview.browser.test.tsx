// The preview asks once the person pauses, and shows only what was asked last.
import { act, useState } from 'react';
import { createRoot } from 'react-dom/client';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type LiveDataPreview, PREVIEW_WAIT_MS, usePreview } from './use-preview.ts';

let asked: { url: string; signal: AbortSignal; answer(response: Response): void }[];
let shown: LiveDataPreview;
let choose: (source: string | undefined, values: Record<string, string>) => void;
let end: () => void;

beforeEach(async () => {
  vi.useFakeTimers();
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true);
  asked = [];
  vi.stubGlobal(
    'fetch',
    (url: string, { signal }: { signal: AbortSignal }) =>
      new Promise((answer, refuse) => {
        asked.push({ url, signal, answer });
        signal.addEventListener('abort', () => refuse(signal.reason));
      }),
  );
  const root = createRoot(document.createElement('div'));
  end = () => act(() => root.unmount());
  await act(async () => root.render(<Form />));
});
afterEach(() => {
  end();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

function Form() {
  const [form, setForm] = useState<{ source?: string; values: Record<string, string> }>({ values: {} });
  choose = (source, values) => act(() => setForm({ source, values }));
  shown = usePreview(form.source, form.values, true);
  return null;
}
const wait = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));
const say = (place: number, status: number, body: string) =>
  act(async () => asked[place]!.answer(new Response(body, { status })));

test('quick changes send one question, and a newer one silences it', async () => {
  for (const place of ['B', 'Be', 'Ber']) {
    choose('a/b', { place });
    await wait(100);
  }
  await wait(PREVIEW_WAIT_MS);
  expect(asked.map(({ url }) => url.replace(/^.*\/live-data/, ''))).toEqual(['/a%2Fb?place=Ber']);
  expect(shown.previewing).toBe(true);

  choose('a/b', { place: 'Oslo' });
  expect(asked[0]!.signal.aborted).toBe(true);
  await wait(PREVIEW_WAIT_MS);
  await say(1, 200, '{"data":{"Sky":"grey"}}');
  expect(shown).toEqual({ preview: { data: { Sky: 'grey' } }, previewError: null, previewing: false });

  choose('a/b', { place: 'Rome' });
  await wait(PREVIEW_WAIT_MS);
  choose(undefined, {});
  await say(2, 200, '{"data":{"Sky":"blue"}}');
  expect(shown).toEqual({ preview: null, previewError: null, previewing: false });
});

test.each([
  [400, '{"error":"Place is missing."}', 'Place is missing.'],
  [500, '<html>', 'Preview unavailable (HTTP 500)'],
])('an answer %i %s says "%s"', async (status, body, previewError) => {
  choose('clock', {});
  await wait(PREVIEW_WAIT_MS);
  await say(0, status, body);
  expect(shown).toEqual({ preview: null, previewError, previewing: false });
});

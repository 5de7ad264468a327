/*
 * Acts out a tab in which the app is loaded several times. Each load starts with fresh modules but
 * the same session storage, opens its pages in turn and collects the paths of those that were sent
 * back to a reading place.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

const place = { y: 700, inSight: [] };
/**
 * Never emptied between loads, as it plays the storage that outlives them.
 */
const stored = new Map<string, string>();

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('location', { hash: '', search: '' });
  vi.stubGlobal('sessionStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => stored.set(key, value),
  });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/** The app is loaded anew, and opens these pages one after the other. Answers which ones are shown where one read. */
async function load(...pages: string[]): Promise<string[]> {
  // Forgets that a page has already begun, so the first page of this load counts as first again.
  vi.resetModules();
  const { setEditorFrame } = await import('../../editor/frame/frame-target.ts');
  const { setOpenedPage } = await import('../../editor/frame/page-opening.ts');
  const { takeFrameReport } = await import('../../editor/reports/frame-reports.ts');
  const { keepReadingPlace } = await import('./kept-reading-place.ts');
  const readOn: string[] = [];
  keepReadingPlace();
  for (const filePath of pages) {
    setOpenedPage({ filePath, text: () => '' });
    setEditorFrame({ isConnected: true, send: () => readOn.push(filePath) } as never);
    if (filePath.endsWith('read.html')) takeFrameReport('frame:went', '/read.html');
    else takeFrameReport('frame:ready', {});
    // Lets the 400 ms wait pass, after which a kept place is sent.
    vi.runAllTimers();
    takeFrameReport('page:reading-at', place);
  }
  return readOn;
}

// In the second load only the first `a.html` reads on; `b.html` and the second `a.html` come
// later.
test('a page that is loaded anew is shown where one read it, and no other', async () => {
  expect(await load('ws/a.html')).toEqual([]);
  expect(await load('ws/a.html', 'ws/b.html', 'ws/a.html')).toEqual(['ws/a.html']);
  expect(await load('ws/b.html')).toEqual([]);
  await load('ws/only read.html');
  expect(await load('ws/only read.html')).toEqual(['ws/only read.html']);
  await load('ws/b.html');
  vi.stubGlobal('location', { hash: '#rules', search: '' });
  expect(await load('ws/b.html')).toEqual([]);
});

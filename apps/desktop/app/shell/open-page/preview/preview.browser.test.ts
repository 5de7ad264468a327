/*
 * Runs the full-screen preview against the real stores and message listeners, with the desktop
 * bridge, the full screen and in places the network replaced by stubs. Each test starts with
 * ws/a.html open for editing and with the listeners for the preview's end and for deck messages
 * installed. Tests then launch, toggle or close the preview and read the outcome through mode()
 * and address(). Stores, history and listeners are shared by the whole page, so what a test
 * changes has to be put back.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import type { TreeNode } from '#shared/files/tree-node.ts';
import { currentNotices } from '../../../core/kit/notices/notices.ts';
import { loadDrafts } from '../../../drive/files/drafts/page-draft.ts';
import { type FrameTarget, setEditorFrame } from '../../../editor/frame/frame-target.ts';
import { takeFrameReport } from '../../../editor/reports/frame-reports.ts';
import { place } from '../../place/place.ts';
import { closeOpenFile } from '../close-page.ts';
import { livePage } from '../live-page.ts';
import { handleOpenFilePath } from '../open-file-path.ts';
import { pageEdited } from '../saving/autosave.ts';
import { forgetRetry } from '../saving/retry-save.ts';
import { connectionFacts } from '../together/connection-facts.ts';
import { installDeckMessages } from './deck-messages.ts';
import { installPreviewEnd } from './preview-end.ts';
import { closeFullscreenPreview, launchFullscreenPreview } from './preview-mode.ts';
import { siblingPages } from './sibling-thumbnails.ts';

const home = location.href;
const address = () => location.pathname + location.search;
/**
 * The order of the questions matters: a presentation also has fullscreenPreview and previewMode
 * set, and a preview alone also has previewMode. Asked the other way round, a presentation would
 * be reported as 'reading'.
 */
const mode = () => {
  const { presentMode, fullscreenPreview, previewMode } = place.get();
  return presentMode ? 'presenting' : fullscreenPreview ? 'alone' : previewMode ? 'reading' : 'editing';
};
let ends: (() => void)[];

beforeEach(async () => {
  // Reading works and writing fails as a lost connection does, so flushing an edit cannot succeed.
  // Only ws/read.html comes without the right to write.
  vi.stubGlobal('veskarune', {
    readFile: async (path: string) => ({
      success: true,
      content: '<p>A</p>',
      permissions: { write: path !== 'ws/read.html' },
    }),
    writeFile: () => Promise.reject(new TypeError('Failed to fetch')),
  });
  // A refused full screen must not stop the preview: enterFullScreen swallows the rejection.
  // document.fullscreenElement stays null in these tests, which decides what a second toggle does.
  vi.spyOn(document.documentElement, 'requestFullscreen').mockRejectedValue(new Error('refused'));
  ends = [installPreviewEnd(), installDeckMessages()];
  await loadDrafts();
  await handleOpenFilePath('ws/a.html');
});
afterEach(async () => {
  // The edit is discarded because the stubbed write would fail. The page is closed and the retry
  // forgotten while the stubs still stand, so that no failed save carries on into the next test.
  await closeOpenFile({ discard: true });
  forgetRetry();
  for (const end of ends) end();
  history.replaceState(null, '', home);
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

// The edit makes flushPendingSave fail, and launchFullscreenPreview takes a rejection as "not
// saved". As the service isn't cut off, it warns and goes on to show the older file.
test('a preview opens although the last words could not be saved, and says so', async () => {
  pageEdited(livePage()!);
  await launchFullscreenPreview();
  expect(mode()).toBe('alone');
  expect(JSON.stringify(currentNotices())).toContain('preview shows the version saved');
});

// In the first row the service still answers, so the preview goes ahead although the live
// connection is down. In the other two the person counts as cut off: the launch returns before
// setPlace, so the mode stays 'editing' and a notice tells why.
test.each([
  // Only the live connection is down.
  { facts: { serverReachable: false }, answers: true, leadsTo: 'presenting' },
  { facts: { online: false }, answers: true, leadsTo: 'editing' },
  { facts: { serverReachable: false }, answers: false, leadsTo: 'editing' },
])('$facts, service answers: $answers: presenting leads to $leadsTo', async ({ facts, answers, leadsTo }) => {
  // The store outlives the test, so its former value is put back even when an expectation fails.
  const before = connectionFacts.get();
  onTestFinished(() => connectionFacts.set(before));
  connectionFacts.set({ ...before, ...facts });
  vi.spyOn(window, 'fetch').mockImplementation(async () => {
    if (!answers) throw new TypeError('Failed to fetch');
    return Response.json({});
  });
  await launchFullscreenPreview({ present: true });
  expect(mode()).toBe(leadsTo);
  const isRefused = JSON.stringify(currentNotices()).includes('when you are back online');
  expect(isRefused).toBe(leadsTo === 'editing');
});

// The return point names the page that is still shown, so closing takes the 'editor' way:
// '/preview/' in the address becomes '/', and the query '?slide=2' is kept. ws/read.html may not
// be written, so endPreview leaves previewMode on and the result is 'reading'.
test.each([
  ['ws/a.html', 'editing'],
  ['ws/read.html', 'reading'],
])('closing the preview of %s leads to %s, at the page’s own address', async (path, after) => {
  await handleOpenFilePath(path);
  history.replaceState(null, '', '/app/ws/preview/a.html?slide=2');
  await launchFullscreenPreview();
  closeFullscreenPreview();
  expect([mode(), address()]).toEqual([after, '/app/ws/a.html?slide=2']);
});

test('a presentation is left by Escape before its player has begun; the preview stays', async () => {
  await launchFullscreenPreview({ present: true });
  takeFrameReport('preview:escape', undefined);
  expect(mode()).toBe('alone');
});

// The launch notes the address, the state and ws/a.html as the return point. Since ws/b.html is
// shown at the close, closeAction answers 'place'. The return point lasts only as long as
// fullscreenPreview stays on, as installPreviewEnd clears it once that turns off.
// history.pushState fires no popstate by itself, so the one heard here is the one that
// closeFullscreenPreview dispatches.
test('whoever followed a link in the preview comes back to the page that they were editing', async () => {
  history.replaceState({ kept: 1 }, '', '/app/ws/a.html');
  await launchFullscreenPreview();
  history.replaceState(null, '', '/app/ws/b.html');
  await handleOpenFilePath('ws/b.html', { fullscreenPreview: true });
  const heard = vi.fn();
  window.addEventListener('popstate', ({ state }) => heard(address(), state), { once: true });
  closeFullscreenPreview();
  expect(heard).toHaveBeenCalledWith('/app/ws/a.html', { kept: 1 });
});

test('only the page’s own frame starts and ends a presentation', async () => {
  const frame = document.body.appendChild(document.createElement('iframe')) as FrameTarget;
  setEditorFrame(frame);
  onTestFinished(() => frame.remove());
  // dispatchEvent runs the listeners before it returns, so the mode can be read at once. The
  // defaults are those of a genuine message; a test overrides one of them to see it ignored.
  const after = (type: string, source: Window | null = frame.contentWindow, origin = location.origin) => {
    window.dispatchEvent(
      new MessageEvent('message', { source, origin, data: { source: 'lx-presentation', type } }),
    );
    return mode();
  };
  // Outside the preview a toggle does nothing, because togglePresenting starts only when
  // fullscreenPreview is set.
  expect(after('present-toggle')).toBe('editing');
  await launchFullscreenPreview();
  expect(after('present-toggle', window)).toBe('alone');
  expect(after('present-toggle', frame.contentWindow, 'https://elsewhere.invalid')).toBe('alone');
  // The second toggle asks for the full screen, which the first one did not get.
  const types = ['present-toggle', 'present-toggle', 'escape', 'escape', 'present-toggle'];
  // The first escape ends the presentation but not the preview, the second finds nothing to end,
  // and the last toggle starts anew.
  expect(types.map((type) => after(type))).toEqual([
    'presenting',
    'presenting',
    'alone',
    'alone',
    'presenting',
  ]);
  // With a coarse pointer isTouchDevice is true, so a toggle ends the presentation instead of
  // asking for the full screen again.
  vi.stubGlobal('matchMedia', () => ({ matches: true }));
  expect(after('present-toggle')).toBe('alone');
});

test('the siblings of a page are the pages of its own folder that have no thumbnail', () => {
  const file = (name: string, thumbnailUrl = ''): TreeNode => ({
    type: 'file',
    name,
    path: `ws/f/${name}`,
    thumbnailUrl,
  });
  const below: TreeNode = { type: 'folder', name: 'g', children: [file('g/c.html')] };
  // Only a.HTM passes: open.html is the open page itself, b.html has a thumbnail, d.png is no
  // page, and c.html lies in g, not in ws/f. The ending counts in capitals too.
  const children = [file('open.html'), file('a.HTM'), file('b.html', '/b.jpg'), file('d.png'), below];
  expect(siblingPages([{ type: 'folder', name: 'f', children }], 'ws/f/open.html', 'ws/f')).toEqual([
    'ws/f/a.HTM',
  ]);
});

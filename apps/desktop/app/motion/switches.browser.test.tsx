// What the service allows, what is told of people who watch, and how a voice is brought up to date.
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { cleanup, renderHook } from 'vitest-browser-react';
import { type CurrentUser, session } from '../core/session/session.ts';
import { MOTION_KEY, SLIDES_VIDEO_KEY } from './flags.ts';
import { recordWatching, watchEventProps } from './play-analytics.ts';
import { streamTarget } from './stream-target.ts';
import { useMotionFlag, useSlidesVideoFlagFor } from './use-flags.ts';
import { revoice, speakFirst, useVideoRun } from './use-video-run.ts';

/**
 * vi.mock is lifted above the imports, so its factory can't reach an ordinary constant of this
 * module. vi.hoisted lifts the spy along with it.
 */
const { track } = vi.hoisted(() => ({ track: vi.fn() }));
vi.mock('../core/analytics/track.ts', () => ({ track }));

// The switches remember their last answer on the device, so one left by an earlier test would
// change what a hook shows at first.
beforeEach(() => localStorage.clear());
// Unmounting is awaited before the stubs go, so that hooks are gone by the time the real fetch is
// back.
afterEach(async () => {
  await cleanup();
  vi.unstubAllGlobals();
});

// The slides switch is answered with the text 'true', which isn't the boolean and so counts as no.
// The explainer switch is answered with a real true and opens.
test('a door opens only for a plain yes, and stays as it was last time until the service answers', async () => {
  const asked: string[] = [];
  let flags: object = { slidesVideo: 'true', motionExplainers: true };
  // Holds back the answer, so that the remembered value can be seen before the service has spoken.
  const first = Promise.withResolvers<void>();
  vi.stubGlobal('fetch', async (address: string) => {
    // Keeps what follows the last slash: an address that ends in `/platform-flags/public` is noted
    // as `public`.
    asked.push(address.replace(/.*\//, ''));
    await first.promise;
    return Response.json(flags);
  });
  const signIn = (id: string) => session.set({ user: { id } as CurrentUser, authChecked: true });
  signIn('ben');
  // Has to be stored before the hook mounts, because the first render already reads it.
  localStorage.setItem(SLIDES_VIDEO_KEY, '1');
  const slides = await renderHook(() => useSlidesVideoFlagFor('ben'));
  expect(slides.result.current).toBe(true);
  first.resolve();
  await vi.waitFor(() => expect(slides.result.current).toBe(false));
  // The refusal is stored too, so the next start begins with the door closed.
  expect(localStorage.getItem(SLIDES_VIDEO_KEY)).toBe('0');

  const motion = await renderHook((props?: { id: string | null }) => useMotionFlag(props?.id, false), {
    initialProps: { id: null as string | null },
  });
  // Nothing is stored under this key yet, so it starts closed, and `known` is still false.
  expect(motion.result.current.on).toBe(false);
  await vi.waitFor(() => expect(motion.result.current).toEqual({ on: true, known: true }));
  // A switch that is missing from the answer is read as null, which is off but decided: `known`
  // becomes true all the same.
  flags = {};
  signIn('ada');
  await motion.rerender({ id: 'ada' });
  await vi.waitFor(() => expect(motion.result.current).toEqual({ on: false, known: true }));
  // Ben's flags were asked for once, then the public ones for nobody, then Ada's. The last answer
  // is the one that is kept.
  expect([asked, localStorage.getItem(MOTION_KEY)]).toEqual([['client', 'public', 'client'], '0']);
});

// 30 percent is told as 25, 40 is still in that quarter and stays untold, and 50 is the next
// milestone. Null, plain text and a message of another type are passed over.
test('each milestone is told once, and nothing that a player invents', () => {
  const record = recordWatching('preview');
  const watch = { source: 'lx-motion', type: 'watch', play: 'abcdef12', pct: 30, title: 'Secret' };
  for (const message of [
    null,
    'x',
    { ...watch, type: 'ready' },
    watch,
    { ...watch, pct: 40 },
    { ...watch, pct: 50 },
  ])
    record(message);
  expect(track.mock.calls.map(([, { properties }]) => properties.pct)).toEqual([25, 50]);
  // The comparison is of the whole object, so it also shows that the title doesn't travel along.
  expect(watchEventProps(watch, 'preview')).toEqual({ play: 'abcdef12', pct: 25, surface: 'preview' });
});

// Each request takes the next answer from the list: one with a new voice, one with nothing new,
// and a 404. The flush fails every time, which is only logged, and the service is asked anyway.
test('a voice is asked for once at a time, and only a new one is news', async () => {
  const answers = [
    Response.json({ revoiced: ['a'] }),
    Response.json({ revoiced: [] }),
    new Response('{}', { status: 404 }),
  ];
  const ask = vi.fn(async () => answers.shift()!);
  vi.stubGlobal('fetch', ask);
  const flush = () => Promise.reject(new Error('offline'));
  // The second call finds the first one's promise under way and gets the same one, so a single
  // answer makes both true.
  expect(await Promise.all([revoice('w/a.html', flush), revoice('w/a.html', flush)])).toEqual([true, true]);
  expect(ask).toHaveBeenCalledTimes(1);
  // These run one after the other. Each entry is removed when its request ends, so both really ask
  // again: an empty list is no news, and a 404 ends in false instead of an error.
  expect([await revoice('w/a.html', flush), await revoice('w/a.html', flush)]).toEqual([false, false]);
  expect(document.body.textContent).not.toContain('old words');
});

test('an explainer that is opened while its film is being voiced is shown with the new voice, once', async () => {
  const spoken = Promise.withResolvers<Response>();
  vi.stubGlobal('fetch', () => spoken.promise);
  // Begins before the hook mounts, so the hook joins this run and doesn't start its own.
  const film = speakFirst('w/a.html');
  const reloadOpenFile = vi.fn();
  const inputs = { available: true, filePath: 'w/a.html', flushSave: async () => {}, reloadOpenFile };
  const watched = await renderHook(
    (props?: { isOn: boolean }) => useVideoRun({ ...inputs, isPreviewedExplainer: props?.isOn ?? true }),
    { initialProps: { isOn: true } },
  );
  // Leaving and coming back runs the effect again with the same promise. The hook remembers which
  // one it already waits for, and without that the file would be reloaded twice.
  await watched.rerender({ isOn: false });
  await watched.rerender({ isOn: true });
  spoken.resolve(Response.json({ revoiced: ['a'] }));
  await film;
  await vi.waitFor(() => expect(reloadOpenFile).toHaveBeenCalledExactlyOnceWith('w/a.html'));
});

// Where several things are set, the run outranks the intent: images under way with the intent
// 'audio' still show images. A run that is done or refused keeps its kind but isn't live, and a
// folder still being launched shows nothing.
test.each([
  [{ imageRun: { folder: 'w/a' }, intent: 'audio' }, 'images live w/a'],
  [{ audioRun: { done: true } }, 'audio'],
  [{ intent: 'audio', videoRun: {} }, 'audio'],
  [{ videoRun: { filePath: 'w/v/index.html', folderPath: 'w/v' } }, 'video live w/v w/v/index.html'],
  [{ videoRun: { refused: 'motion_busy' }, intent: 'images' }, 'video'],
  [{ reopened: { outputType: 'video', folderPath: 'w/v' }, isDone: true }, 'video w/v'],
  [{ fileEdit: { path: 'w/a/b.html' }, isAiActive: true }, 'pages edit live w/a w/a/b.html'],
  [{ folderEdit: { path: 'w/a', status: 'queued' } }, 'pages edit w/a w/a/index.html'],
  [{ entryPath: 'w/a/INDEX.htm', isAiActive: true }, 'pages live w/a w/a/INDEX.htm'],
  [{ entryPath: 'w/__launching__/index.html' }, ''],
  [{}, ''],
])('%o shows “%s”', (state, shown) => {
  // No target becomes an empty object, so each part is missing and the joined text is empty.
  const { kind, edit, live, folderPath, filePath } = streamTarget(state) ?? {};
  expect([kind, edit && 'edit', live && 'live', folderPath, filePath].filter(Boolean).join(' ')).toBe(shown);
});

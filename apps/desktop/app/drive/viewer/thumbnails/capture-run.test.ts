/*
 * Runs `captureMissingThumbnails` with frames, pauses, captures and `fetch` replaced, and compares
 * what it did, in order. The mocks write into one shared `story`, so that a single string shows
 * the batches, second tries and pages left out; it has to be emptied before each test. The smaller
 * tests at the end call the choice of pages, the judgement of the device and the fingerprint
 * directly.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { TreeNode } from '#shared/files/tree-node.ts';
import { isLowEndDevice, pagesToBackfill } from './backfill.ts';
import { BATCH_MAX_FILES, captureMissingThumbnails, scriptTrustedWorkspaceSlugs } from './capture-run.ts';
import { lastCapture } from './capture-step.ts';
import { fingerprintHtml } from './page-fingerprint.ts';

/** What happened, in order: "[" and "]" are a frame ("[!" with scripts), a name is a try to capture that page. */
const { story } = vi.hoisted(() => ({ story: [] as string[] }));

vi.mock('./offscreen-frame.ts', () => ({
  addOffscreenFrame(allowScripts: boolean) {
    story.push(allowScripts ? '[!' : '[');
    return { remove: () => story.push(']') };
  },
  loadOffscreenPreview: async () => {},
}));
vi.mock('../../../core/pause.ts', () => ({ pause: async () => {} }));
vi.mock('./capture-step.ts', () => {
  // Made in here, since `vi.mock` is moved above the file's own variables.
  const lastCapture = new Map();
  async function captureAndUploadThumbnail(_frame: unknown, path: string) {
    // Pushed before the throw, so a failed try shows in the story as well.
    story.push(path);
    if (path.includes('throws')) throw new Error('no canvas');
    // `set` returns the map, so this notes the capture and gives true. A “blank” page gives false
    // and isn't noted.
    return !path.includes('blank') && Boolean(lastCapture.set(path, ''));
  }
  return { lastCapture, captureAndUploadThumbnail };
});

beforeEach(() => {
  story.length = 0;
  lastCapture.clear();
  scriptTrustedWorkspaceSlugs.add('me');
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  vi.stubGlobal('document', { body: {} });
  // A “gone” page gets a 404 and never reaches the capture, so it is neither in the story nor
  // among the attempted.
  vi.stubGlobal('fetch', async (address: string) =>
    address.includes('gone') ? new Response(null, { status: 404 }) : Response.json({ content: '<p>Hi' }),
  );
});
afterEach(() => void vi.unstubAllGlobals());

/**
 * As `allowScripts` it counts as a no, even for the workspace `me`; as `shouldStop` it doesn't
 * stop the run.
 */
const refuse = (): boolean => {
  throw new Error('no');
};

test.each([
  [
    'only pages, once each',
    ['a/x.HTML', 'a/y.htm', 'a/z.html.txt', 'a/p.png', '', 7, 'a/y.htm'],
    {},
    '[ a/x.HTML a/y.htm ]',
    [2, 2],
  ],
  [
    'own pages first, with their scripts',
    ['team/a.html', 'me/b.html', 'me2/c.html'],
    {},
    '[! me/b.html ] [ team/a.html me2/c.html ]',
    [3, 3],
  ],
  ['all trusted', ['team/a.html'], { allowScripts: true }, '[! team/a.html ]', [1, 1]],
  [
    'a question of trust that throws',
    ['me/a.html'],
    { allowScripts: refuse, shouldStop: refuse },
    '[ me/a.html ]',
    [1, 1],
  ],
  [
    'a second try only for scripts',
    ['me/blank.html', 'a/blank.html'],
    {},
    '[! me/blank.html me/blank.html ] [ a/blank.html ]',
    [2, 0],
  ],
  [
    'failures end no batch',
    ['a/gone.html', 'a/throws.html', 'a/b.html'],
    {},
    '[ a/throws.html a/b.html ]',
    [2, 1],
  ],
])('%s', async (_, paths, options, expected, [attempted, captured]) => {
  // A page tried twice counts as one attempt: the two blank pages make three tries, and give 2 and
  // 0.
  expect(await captureMissingThumbnails(paths, options)).toEqual({ attempted, captured });
  expect(story.join(' ')).toBe(expected);
});

test('a stop leaves out the rest, and the later batch', async () => {
  const paths = ['a/1.html', 'me/2.html', 'me/3.html', 'me/4.html'];
  const { skipped } = await captureMissingThumbnails(paths, { shouldStop: () => story.includes('me/2.html') });
  // Own pages go first, so `a/1.html` comes last among the skipped, though it was first in the
  // list.
  expect(skipped).toEqual(['me/3.html', 'me/4.html', 'a/1.html']);
  expect(story.join(' ')).toBe('[! me/2.html ]');
});

test('a run is small, takes no page that another has in hand, and a page again only by force', async () => {
  const paths = Array.from({ length: BATCH_MAX_FILES + 1 }, (_, n) => `a/${n}.html`);
  const attempted = async (...run: Parameters<typeof captureMissingThumbnails>) =>
    (await captureMissingThumbnails(...run)).attempted;
  // Both runs start before either ends: the first has `a/0.html` in hand, and force doesn't get it
  // for the second.
  expect(await Promise.all([attempted(paths), attempted(['a/0.html'], { force: true })])).toEqual([
    BATCH_MAX_FILES,
    0,
  ]);
  // All but the last page have been captured by now, which leaves one.
  expect(await attempted(paths)).toBe(1);
  expect(await attempted(['a/0.html'], { force: true })).toBe(1);
});

test('pages that need a thumbnail come in the order of the tree', () => {
  // `more` comes last and can replace the type: `folder.html` is a folder in spite of its name.
  const page = (path: string, more = {}): TreeNode => ({ name: path, path, type: 'file', ...more });
  const tree = [
    page('pictured.html', { thumbnailUrl: '/t.jpg' }),
    page('folder.html', { type: 'folder', children: [page('deep.html'), page('notes.txt')] }),
    page('theirs.html', { effectiveRole: 'VIEWER' }),
    page('queued.html'),
    page('last.htm'),
  ];
  const first = (most: number) =>
    pagesToBackfill([{ tree }], [page('top.html')], new Set(['queued.html']), most);
  expect(first(2)).toEqual(['deep.html', 'last.htm']);
  expect(first(9)).toEqual(['deep.html', 'last.htm', 'top.html']);
});

// Four is still low, and one low figure is enough. Zero counts like a figure that is missing.
test.each([
  [{ hardwareConcurrency: 8, deviceMemory: 8 }, false],
  [{ hardwareConcurrency: 4, deviceMemory: 8 }, true],
  [{ deviceMemory: 4 }, true],
  [{ hardwareConcurrency: 0 }, false],
])('%j is low-end: %s', (device, expected) => {
  expect(isLowEndDevice(device)).toBe(expected);
});

test('a fingerprint is two FNV-1a hashes of the version and the page', () => {
  // The first half is the published hash of "1".
  expect(fingerprintHtml('')).toMatch(/^340ca71c[0-9a-f]{8}$/);
  expect(fingerprintHtml('<p>a')).not.toBe(fingerprintHtml('<p>b'));
});

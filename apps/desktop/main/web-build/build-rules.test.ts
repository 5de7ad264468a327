// Which manifests are read, where builds come from, and the small pages and questions around them.
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, expect, test } from 'vitest';
import { standInHost } from '../../platform/stand-in-host.ts';
import { mainString } from '../words.ts';
import { parseManifest } from './manifest.ts';
import { type MoveOffer, offerMoveToApplications } from './move-to-applications.ts';
import { offlinePageUrl } from './offline-page.ts';
import { localWebBuildOptions } from './options.ts';
import { refusalOf } from './refusal.ts';
import { releaseKey, releaseOf } from './stand-in-deploy.ts';

const { privateKey } = releaseKey();
const file = { path: 'index.html', sha256: 'a'.repeat(64), size: 1 };
const good = JSON.parse(releaseOf(1, {}, privateKey).manifest);

test.each<[string, object]>([
  ['version 2', { version: 2 }],
  ['an unknown channel', { channel: 'beta' }],
  ['sequence 0', { sequence: 0 }],
  ['an id of 81 characters', { buildId: 'b'.repeat(81) }],
  ['an id that is a path', { buildId: '../state' }],
  ['no date', { builtAt: 'soon' }],
  ['a capability in capitals', { requires: { shell: 1, capabilities: ['Files'] } }],
  ['no index page', { files: [{ ...file, path: 'app.html' }] }],
  ['a path twice', { files: [file, file] }],
  ['a path upwards', { statics: [{ ...file, path: 'a/../../b' }] }],
  ['an absolute path', { statics: [{ ...file, path: '/etc/passwd' }] }],
  ['a hash in capitals', { files: [{ ...file, sha256: 'A'.repeat(64) }] }],
  ['a size below zero', { files: [{ ...file, size: -1 }] }],
  [
    'too much in all',
    { files: [file, ...Array.from({ length: 17 }, (_, n) => ({ ...file, path: `${n}`, size: 2 ** 26 }))] },
  ],
  ['no statics', { statics: undefined }],
])('a manifest with %s is none', (_what, change) => {
  expect(parseManifest(JSON.stringify(good))).toEqual(good);
  expect(parseManifest(JSON.stringify({ ...good, ...change }))).toBeNull();
});

test('a build that asks for more than this program has says what is missing', () => {
  const manifest = parseManifest(
    JSON.stringify({ ...good, requires: { shell: 0, capabilities: ['a', 'b', 'c', 'd'] } }),
  )!;
  const rules = {
    channel: 'development',
    publicKey: null,
    allowUnsigned: true,
    shellVersion: 1,
    capabilities: [],
  } as const;
  expect(refusalOf(rules, manifest, Buffer.of(), '', 0)).toBe('needs a, b, c');
  expect(refusalOf({ ...rules, channel: 'production' }, manifest, Buffer.of(), '', 0)).toBe(
    'channel development',
  );
});

let folder = '';
afterEach(() => rm(folder || join(tmpdir(), 'lx-none'), { recursive: true, force: true }));

test('a packaged program never takes unsigned builds; in development the environment decides', async () => {
  folder = await mkdtemp(join(tmpdir(), 'lx-seed-'));
  const env = { LX_WEB_UNSIGNED_OK: '1', LX_WEB_SEED: folder, LX_WEB_BUILD_ORIGIN: 'http://127.0.0.1:9//' };
  const { app } = standInHost({ resources: '/r', packaged: true, version: '1.2.0' });
  expect(localWebBuildOptions(app, 'https://lx.example/', env)).toMatchObject({
    channel: 'production',
    origin: 'https://lx.example',
    seedDir: '/r/web-seed',
    seedStaticsDir: null,
    allowUnsigned: false,
  });
  const inDevelopment = (given: NodeJS.ProcessEnv) =>
    localWebBuildOptions({ ...app, packaged: false }, 'https://lx.example/', given);
  expect(inDevelopment({})).toMatchObject({ origin: null, seedDir: null, allowUnsigned: false });
  expect(inDevelopment(env)).toMatchObject({
    channel: 'development',
    origin: 'http://127.0.0.1:9',
    seedDir: null,
  });
  await writeFile(join(folder, 'app-build.json'), '');
  expect(inDevelopment(env)).toMatchObject({ seedDir: folder, allowUnsigned: true });
});

test('the offline page offers another try, and the workspace on this computer when there is one', () => {
  const page = (offerLocal: boolean, platform = 'darwin') =>
    decodeURIComponent(offlinePageUrl({ brand: '<b>$&', offerLocal, locale: 'en-GB', platform }));
  expect(page(false)).toContain('<h1>&lt;b&gt;$&amp; can’t be reached</h1>');
  expect(page(false)).not.toContain('shell-offline-local');
  expect(page(true)).toContain('On this Mac</a>');
  expect(page(true, 'linux')).toContain('On this computer</a>');
  expect([mainString('xx', 'common.retry'), mainString('en', 'none.such')]).toEqual(['Try again', 'none.such']);
});

test('only a Mac program that runs from its disk image offers to move', async () => {
  const lines: string[] = [];
  const asked: string[][] = [];
  const offer: MoveOffer = {
    platform: 'darwin',
    packaged: true,
    executable: '/Volumes/Lumivex/Lumivex.app/Contents/MacOS/Lumivex',
    locale: 'en',
    inApplications: () => false,
    ask: async ({ buttons }) => asked.push(buttons) - 1,
    move: async (bundle) => bundle === '/Volumes/Lumivex/Lumivex.app',
    log: (line) => void lines.push(line),
  };
  expect(await offerMoveToApplications(offer)).toBe(true);
  expect(asked).toEqual([['Move to Applications', 'Not now']]);
  expect(await offerMoveToApplications(offer)).toBe(false);
  expect(await offerMoveToApplications({ ...offer, ask: () => Promise.reject(new Error('No window')) })).toBe(
    false,
  );
  expect(lines).toEqual(
    ['moved=true', 'declined', 'failed: No window'].map((line) => `[move-to-apps] ${line}`),
  );
  const others = [
    { platform: 'win32' },
    { packaged: false },
    { executable: '/Users/ada/Lumivex.app/Contents/MacOS/Lumivex' },
    { inApplications: () => true },
  ];
  for (const other of others) expect(await offerMoveToApplications({ ...offer, ...other })).toBe(false);
  expect(asked).toHaveLength(2);
});

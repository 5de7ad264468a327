// Which manifests are read, and where builds come from.
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, expect, test } from 'vitest';
import { standInHost } from '../../platform/stand-in-host.ts';
import { parseManifest } from './manifest.ts';
import { localWebBuildOptions } from './options.ts';
import { refusalOf } from './refusal.ts';
import { releaseKey, releaseOf } from './stand-in-deploy.ts';

const { privateKey } = releaseKey();
/**
 * A well-formed entry that the rows below spoil one field at a time. The hash only has to look
 * like one, since parsing reads no file, and the path is the one that a manifest's files must
 * include.
 */
const file = { path: 'index.html', sha256: 'a'.repeat(64), size: 1 };
const good = JSON.parse(releaseOf(1, {}, privateKey).manifest);

// Each change replaces whole top-level fields. In "too much in all", 17 files of 2 ** 26 bytes (64
// MiB) come to 1088 MiB: each is just at the limit for one file, so only the 1024 MiB limit for
// the build refuses them. An undefined field is dropped by JSON.stringify, so "no statics" tests a
// missing key.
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
  // The unchanged manifest must pass first, or a null below would prove nothing about the change.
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
  // Shell 0 is within version 1 and unsigned builds are allowed, so only the capabilities are left
  // to refuse. Four are missing, but the reason names three.
  expect(refusalOf(rules, manifest, Buffer.of(), '', 0)).toBe('needs a, b, c');
  // The same capabilities are still missing here, so the channel has to be judged before them.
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
  // All three variables are set, yet none shows in the result.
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
  // The seed folder exists but has no manifest yet, so it doesn't count. The slashes at the
  // origin's end are gone, as the cache appends its own.
  expect(inDevelopment(env)).toMatchObject({
    channel: 'development',
    origin: 'http://127.0.0.1:9',
    seedDir: null,
  });
  // An empty file will do: the options look for the manifest but don't parse it.
  await writeFile(join(folder, 'app-build.json'), '');
  expect(inDevelopment(env)).toMatchObject({ seedDir: folder, allowUnsigned: true });
});

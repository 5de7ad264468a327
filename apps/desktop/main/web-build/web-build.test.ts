// Web builds from a real server: good ones, and everything that a hostile one might answer.
import { mkdir, mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import type { ServerResponse } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { standInHost } from '../../platform/stand-in-host.ts';
import type { LocalApiAnswer } from '../local-api/answers.ts';
import { BootRecord } from './boot-record.ts';
import { WebBuildHost } from './build-host.ts';
import { isListedFile, WebBuildCache, type WebBuildCacheOptions } from './cache.ts';
import { installWebBuilds } from './install-web-builds.ts';
import { readSeed, type SeedBuild } from './seed.ts';
import { type Release, releaseKey, releaseOf, type StandInDeploy, standInDeploy } from './stand-in-deploy.ts';

/**
 * One key pair serves all the tests here: the caches get the public half, and `release` signs with
 * the private one.
 */
const { publicKey, privateKey } = releaseKey();
/**
 * The same arguments give the same bytes, since the build time is fixed and Ed25519 signatures are
 * deterministic. The tests rely on this when they call `release(1)` again just to learn its
 * hashes.
 */
const release = (sequence: number, contents = {}, changes = {}) =>
  releaseOf(sequence, contents, privateKey, changes);

let root: string;
let deploy: StandInDeploy;
/**
 * Lines from the caches' own `log` and from `console.warn` end up here together.
 */
let logged: string[];

// Each test gets its own folder and server. The text "packaged" marks the app that is served when
// no web build can be, as build pages hold a title with their sequence.
beforeEach(async () => {
  root = await mkdtemp(join(tmpdir(), 'lx-web-build-'));
  deploy = await standInDeploy();
  logged = [];
  vi.spyOn(console, 'warn').mockImplementation((line) => void logged.push(line));
  await mkdir(join(root, 'app'));
  await writeFile(join(root, 'app/index.html'), 'packaged');
});

afterEach(async () => {
  vi.restoreAllMocks();
  await deploy.close();
  await rm(root, { recursive: true });
});

/**
 * Each cache made here works on the same folder, so a new one sees what an earlier one has left on
 * the disk, as the next start of the program would. `options` come last and so win over the
 * defaults.
 */
function cacheWith(options: Partial<WebBuildCacheOptions> = {}): WebBuildCache {
  return new WebBuildCache({
    root: join(root, 'web-builds'),
    origin: deploy.origin,
    channel: 'development',
    publicKey,
    allowUnsigned: false,
    shellVersion: 1,
    capabilities: [],
    log: (line) => void logged.push(line),
    ...options,
  });
}

/** The program after a start. */
function started(seed: SeedBuild | null = null, cache = cacheWith()): WebBuildHost {
  // The counts of shown builds are on the disk too, so they carry over from one `started()` to the
  // next within a test.
  const boots = new BootRecord(join(root, 'web-builds/boots.json'));
  return new WebBuildHost({
    cache,
    seed,
    boots,
    packaged: { app: join(root, 'app'), static: join(root, 'app') },
  });
}

/**
 * Gives the status as text when there is no content, so that one comparison covers both "404" and
 * a file's text.
 */
async function textOf(answer: Promise<LocalApiAnswer>): Promise<string> {
  const { status, body } = await answer;
  return status === 200 ? new Response(body).text() : String(status);
}

/**
 * Names of the stored file contents; an empty list while the folder doesn't exist yet.
 */
const objects = () => readdir(join(root, 'web-builds/objects')).catch(() => []);

test('the view changes to a newer build when it loads, a document stays on the one it was opened under', async () => {
  const builds = started();
  expect(await builds.hasBuild()).toBe(false);
  // `assets/a.js` holds the same in both builds and so has the same hash, which is why the second
  // refresh needn't fetch it again.
  const runtime = (n: number) => ({
    files: { 'assets/a.js': 'same' },
    statics: { 'runtime.js': `runtime ${n}` },
  });
  deploy.release = release(1, runtime(1));
  await builds.refresh();
  expect(await textOf(builds.appFile('index.html'))).toBe('<title>1</title>');
  // Ties the document "old" to build 1, the one that the view runs at this moment. Its files are
  // later asked for as `cap:old`.
  builds.minted({ id: 'old', docRel: 'a.html', folderRel: '', mintedAt: 0 });

  deploy.asked.length = 0;
  deploy.release = release(2, runtime(2));
  await builds.refresh();
  expect(deploy.asked).toHaveLength(4); // manifest, signature, and only the two files that are new
  // Build 2 has been fetched, but the view still gets the files of build 1. Asking for
  // `index.html` on the next line is what moves it on.
  expect(await textOf(builds.staticFile('runtime.js', 'view'))).toBe('runtime 1');
  expect(await textOf(builds.appFile('index.html'))).toBe('<title>2</title>');
  expect(await textOf(builds.staticFile('runtime.js', 'view'))).toBe('runtime 2');
  expect(await textOf(builds.staticFile('runtime.js', 'cap:old'))).toBe('runtime 1');
  // Statics and app files are looked up apart: a path listed under `statics` isn't found as an app
  // file.
  expect(await textOf(builds.appFile('runtime.js'))).toBe('404');
  expect(await textOf(builds.appFile('assets/a.js'))).toBe('same');

  builds.dropped('old');
  await builds.refresh();
  // Left are the page, the script and the runtime of build 2. The page and runtime of build 1 went
  // once no document needed them; the shared script stays because build 2 lists it.
  expect(await objects()).toHaveLength(3);
  expect(await builds.version()).toBe('build-2');
});

/**
 * Matches the address of a listed file: its SHA-256 in hex after `/app-build/`.
 */
const FILE = /^\/app-build\/[\da-f]{64}$/;
/**
 * The end anchor keeps the signature's address, which only adds `.sig`, from matching.
 */
const MANIFEST = /^\/app-build\.json$/;
const stranger = releaseKey().privateKey;

/** What the deploy offers beside a good build 6, or instead of it, and the word about it in the log. */
const hostile: [
  what: string,
  offer: Release | [wanted: RegExp, answer: (to: ServerResponse) => void],
  log: string,
][] = [
  ['a build that someone else has signed', releaseOf(6, {}, stranger), 'signature'],
  ['a build that nobody has signed', { ...release(6), sig: '' }, 'signature'],
  ["another build's signature", { ...release(6), sig: release(7).sig }, 'signature'],
  [
    'a manifest changed after it was signed',
    { ...release(6), manifest: `${release(6).manifest} ` },
    'signature',
  ],
  ['an older build', release(4), 'sequence 4 below 5'],
  ['a second build of the same sequence', release(5, { files: { x: 'x' } }), 'sequence 5 was another build'],
  ['a build of another channel', release(6, {}, { channel: 'production' }), 'channel production'],
  [
    'a build for a newer program',
    release(6, {}, { requires: { shell: 2, capabilities: [] } }),
    'needs shell 2',
  ],
  ['a file that leads out of its folder', release(6, { files: { '../x': 'x' } }), 'no manifest'],
  ['other bytes of the same length', [FILE, (to) => to.end('<title>x</title>')], 'did not match its hash'],
  ['a byte too many', [FILE, (to) => to.end('<title>6</title> ')], 'did not match its hash'],
  ['a file without end', [FILE, endless], 'did not match its hash'],
  ['a file that breaks off', [FILE, breakOff], 'did not arrive'],
  ['no file', [FILE, (to) => to.writeHead(404).end()], '404 for a listed file'],
  ['a file from elsewhere', [FILE, redirect], 'did not arrive'],
  ['a manifest from elsewhere', [MANIFEST, redirect], 'could not be asked'],
  ['a manifest without end', [MANIFEST, endless], 'too long'],
  ['the sign-in page of a network', [/./, (to) => to.end('<html>Sign in')], 'no manifest'],
  ['bytes that are no text', [MANIFEST, (to) => to.end(Buffer.of(0xff, 0xfe))], 'could not be asked'],
];

// Build 5 is taken first, so each case has something to lose: the refusal must be logged, the
// stored objects must stay the same, and a fresh start must still show 5.
test.each(hostile)('nothing runs or is kept when the deploy offers %s', async (_what, offer, log) => {
  const builds = started();
  deploy.release = release(5);
  await builds.refresh();
  const before = await objects();

  // Where the entry is an answer, a good build 6 stands behind it, so that the one bad answer is
  // the only ground for refusal.
  deploy.release = Array.isArray(offer) ? release(6) : offer;
  if (Array.isArray(offer)) {
    const [wanted, answer] = offer;
    deploy.answer = (path, response) => {
      if (wanted.test(path)) answer(response);
      return wanted.test(path);
    };
  }
  // Drops the lines of the first refresh, so that the expected word can only come from the second.
  logged.length = 0;
  await builds.refresh();
  expect(logged.join('\n')).toContain(log);
  expect(await objects()).toEqual(before);
  // A new host on the same folder shows what is on the disk, not what the first one remembers.
  expect(await textOf(started().appFile('index.html'))).toBe('<title>5</title>');
});

/**
 * Writes until the buffer is full, then goes on at each `drain` and never ends the answer. It
 * stops only when the connection is cut.
 */
function endless(to: ServerResponse): void {
  const more = () => {
    while (to.write('x'.repeat(65_536)));
  };
  to.on('drain', more);
  more();
}

/**
 * The target would answer 404 if it were followed. For a listed file the table expects "did not
 * arrive" instead, which tells the two apart.
 */
function redirect(to: ServerResponse): void {
  to.writeHead(302, { location: `${deploy.origin}/elsewhere` }).end();
}

/**
 * Announces the 16 bytes of `<title>6</title>`, sends the first 7 and then cuts the connection.
 * The short wait lets those bytes get out first.
 */
function breakOff(to: ServerResponse): void {
  to.writeHead(200, { 'content-length': '16' }).write('<title>');
  setTimeout(() => to.destroy(), 10);
}

test('what was changed on the disk is not run: the next best build is, then the packaged app', async () => {
  deploy.release = release(1);
  const builds = started();
  await builds.refresh();
  await builds.appFile('index.html');
  deploy.release = release(2);
  await builds.refresh();
  // The first object of a release is its `index.html`, because `releaseOf` lists that before any
  // other file.
  const [first, second] = [release(1), release(2)].map((one) => [...one.objects.keys()][0]!);
  const place = (name: string) => join(root, 'web-builds', name);

  // As long as the true page, so a check of the size alone would let it pass.
  await writeFile(place(`objects/${second}`), '<title>9</title>');
  expect(await textOf(started().appFile('index.html'))).toBe('<title>1</title>');
  // The deploy still offers build 2, and refreshing mends the spoilt object.
  await builds.refresh();
  expect(await textOf(started().appFile('index.html'))).toBe('<title>2</title>');

  // Points build 2's page at the object of build 1, which is whole and matches its hash. Only the
  // signature over the manifest's text can show the change.
  const record = JSON.parse(await readFile(place('builds/build-2.json'), 'utf8'));
  const changed = record.manifest.replace(second, first);
  await writeFile(place('builds/build-2.json'), JSON.stringify({ ...record, manifest: changed }));
  expect(await textOf(started().appFile('index.html'))).toBe('<title>1</title>');
  // Now neither build is whole, so the packaged app is all that remains.
  await writeFile(place(`objects/${first}`), '');
  const left = started();
  expect(await textOf(left.appFile('index.html'))).toBe('packaged');
  expect(await textOf(left.staticFile('index.html', 'view'))).toBe('packaged');
  expect(await left.hasBuild()).toBe(false);
});

// Builds are written in the background while the loop opens the folder again and again, as a start
// after a cut-off at that moment would.
test('whenever the program is cut off, every build that it finds again is whole', async () => {
  let isOver = false;
  const refreshes = (async () => {
    for (let sequence = 1; sequence <= 8; sequence++) {
      const files = Object.fromEntries(
        Array.from({ length: 20 }, (_, n) => [`${n}.js`, `${sequence} ${n}`.repeat(9_999)]),
      );
      // Twenty scripts of roughly 30 to 40 kB each, different in each build, so that writing takes
      // long enough to be met halfway.
      deploy.release = release(sequence, { files });
      await cacheWith().refresh();
    }
    isOver = true;
  })();
  let seen = 0;
  while (!isOver) {
    // A new cache each round, since one that lives on could answer from memory instead of from the
    // disk.
    const cache = cacheWith();
    for (const build of (await cache.completeBuilds()).slice(0, 1)) {
      for (const entry of build.files) {
        const bytes = await readFile(cache.objectPath(build, 'file', entry.path)!);
        expect(isListedFile(bytes, entry), `${build.buildId}/${entry.path}`).toBe(true);
        seen++;
      }
    }
    // Lets waiting input and output have its turn, so that the refreshes get on between two
    // rounds.
    await new Promise(setImmediate);
  }
  await refreshes;
  // A build has 21 files with its page, so this takes at least three rounds that found one.
  // Without it the test would pass even if no build were ever seen.
  expect(seen).toBeGreaterThan(50);
});

test('a build that was shown three times and never came up gives way to the one before', async () => {
  const builds = started();
  for (const sequence of [1, 2]) {
    deploy.release = release(sequence);
    await builds.refresh();
    // Build 1 is shown and reported as up, which makes it the one to fall back on. Build 2 is
    // fetched but never reports.
    if (sequence === 1) {
      await builds.appFile('index.html');
      await builds.booted();
    }
  }
  const shown = [];
  // One start after the other, as each has to find the count that the one before has written.
  for (let start = 0; start < 4; start++) shown.push(await textOf(started().appFile('index.html')));
  expect(shown).toEqual([2, 2, 2, 1].map((n) => `<title>${n}</title>`));
  // The deploy still offers build 2, but fetching again gives it no new chance.
  await started().refresh();
  expect(await textOf(started().appFile('index.html'))).toBe('<title>1</title>');
});

test('the seed of the program counts as a build, and older ones are not taken', async () => {
  const seedDir = join(root, 'seed');
  const { manifest, objects: contents } = release(3, { statics: { 'a/runtime.js': 'seeded' } });
  await mkdir(join(seedDir, 'static/a'), { recursive: true });
  // The manifest is written without its signature, which a seed doesn't need.
  await writeFile(join(seedDir, 'app-build.json'), manifest);
  await writeFile(join(seedDir, 'index.html'), [...contents.values()][0]!);
  await writeFile(join(seedDir, 'static/a/runtime.js'), 'seeded');
  const seed = await readSeed(seedDir, null);
  const cache = cacheWith();
  // Sets the lower bound to the seed's sequence, 3: build 2 is refused although the cache itself
  // holds nothing yet, and build 4 is taken.
  cache.setFloor(seed!.manifest.sequence);
  const builds = started(seed, cache);
  expect(await textOf(builds.staticFile('a/runtime.js', 'view'))).toBe('seeded');
  deploy.release = release(2);
  expect(await cache.refresh()).toBeNull();
  expect(logged).toContain('[web-build] refused build-2: sequence 2 below 3');
  deploy.release = release(4);
  await builds.refresh();
  expect(await textOf(builds.appFile('index.html'))).toBe('<title>4</title>');
  // This folder has no manifest; the failed read counts as empty text, and that gives no seed.
  expect(await readSeed(join(root, 'app'), null)).toBeNull();
});

test('without a release key only unsigned builds run, and only where that is allowed', async () => {
  const unsigned = { ...release(1), sig: '' };
  const taken = async (offer: Release, allowUnsigned: boolean) => {
    deploy.release = offer;
    return cacheWith({ publicKey: null, allowUnsigned }).refresh();
  };
  expect(await taken(unsigned, false)).toBeNull();
  // A signature that can't be checked for want of a key is refused, even where unsigned builds may
  // run.
  expect(await taken(release(1), true)).toBeNull();
  // Keeps the part after "refused build-1: ", which is the reason alone.
  expect(logged.map((line) => line.split(': ')[1])).toEqual(['no release key', 'signed by an unknown key']);
  expect(await taken(unsigned, true)).toBe('build-1');
  // The unsigned build is still on the disk, but a cache with a release key applies its own rules
  // when it reads and doesn't count it.
  expect(await cacheWith().completeBuilds()).toEqual([]);
});

test('refreshing and clearing up wait for each other, and the sequence only rises', async () => {
  const cache = cacheWith();
  deploy.release = release(1);
  // A second call during a refresh gets the very same promise, so nothing is fetched twice.
  const [first, second] = [cache.refresh(), cache.refresh()];
  expect(second).toBe(first);
  // The list names the builds to keep, and an unknown name does no harm. The refresh is still
  // running here, yet build 1 survives, because the clearing waits for it.
  const pruned = cache.prune(['build-1', 'gone']);
  await pruned;
  expect((await cache.completeBuilds()).map(({ buildId }) => buildId)).toEqual(['build-1']);

  await writeFile(join(root, 'web-builds/objects/.unfinished.tmp'), '');
  // The other way round: clearing begins first and removes build 1, then the refresh that waited
  // brings it back.
  const clearing = cache.prune([]);
  expect(await cache.refresh()).toBe('build-1');
  await clearing;
  expect(await cache.completeBuilds()).toHaveLength(1);
  await cache.prune([]);
  // Clearing with nothing to keep takes the build and its objects but leaves the temporary file
  // alone.
  expect([await objects(), await cache.isComplete('build-1')]).toEqual([['.unfinished.tmp'], false]);

  await cache.raiseSequence(9, 'nine');
  await cache.raiseSequence(7, 'seven');
  expect(await cache.state()).toEqual({ highestSequence: 9, digest: 'nine' });
  // The number stands there as text, so the state is taken as empty rather than half believed.
  await writeFile(join(root, 'web-builds/state.json'), '{"highestSequence":"9"}');
  expect(await cache.state()).toEqual({ highestSequence: 0, digest: '' });
});

test('the program keeps web builds only when it is told of some, and believes only the local view that one is up', async () => {
  const host = standInHost({ userData: root, resources: root });
  // In development the given web origin isn't used. With nothing in the environment there is
  // neither an origin nor a seed, so nothing is installed.
  expect(await installWebBuilds(host, { webOrigin: deploy.origin, env: {} })).toBeUndefined();
  // The slash at the end is there to be taken off; left in, it would double in the addresses that
  // are asked for.
  const env = { LX_WEB_BUILD_ORIGIN: `${deploy.origin}/`, LX_RELEASE_KEY: publicKey };
  const builds = (await installWebBuilds(host, { webOrigin: '', env }))!;
  deploy.release = release(1);
  await builds.refresh();
  await builds.appFile('index.html');
  const boots = async () => JSON.parse(await readFile(join(root, 'web-builds/boots.json'), 'utf8'));
  // Both windows have the same address and differ just in their partition, so that alone must
  // decide who is believed.
  const [cloud, local] = [
    await host.openWindow({ url: deploy.origin, partition: 'cloud' }),
    await host.openWindow({ url: deploy.origin, partition: 'local' }),
  ];
  // Neither the cloud window nor a frame inside the local one counts: build 1 stays at one showing
  // without a report.
  host.tell({ contents: cloud.contents, topFrame: true }, 'web-build:booted');
  host.tell({ contents: local.contents, topFrame: false }, 'web-build:booted');
  expect(await boots()).toEqual({ 'build-1': 1 });
  host.tell({ contents: local.contents, topFrame: true }, 'web-build:booted');
  // Polled because the record is written some time after the message has been handed over.
  await expect.poll(boots).toEqual({ 'build-1': 0 });
  host.quit();
});

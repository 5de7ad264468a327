// Whatever address or body someone makes up: nothing outside the workspace is read or written, a document never gets
// another document, and each request has an answer.
import {
  cpSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { LocalStore } from '../workspace/local-store.ts';
import type { LocalApiRequest } from './answers.ts';
import { LocalApi } from './local-api.ts';

const REQUESTS = 4000;
/**
 * Differs from run to run. To repeat a failed run, put the seed from the test's title here.
 */
const SEED = Math.floor(Math.random() * 1e9);

/** A star stands for a crafted place. */
const ROUTES =
  `GET files/*, GET preview/*, GET media/raw/*, GET dirs/*, GET static/*, GET pages/*/comments, POST files/*,
  DELETE items/*, POST files, POST folders, POST folders/import, POST files/copy-item, POST items/move, POST items/rename, POST items/renamed,
  POST media/upload, POST media/list, POST uploads/init, POST */*`.split(/,\s+/);
/**
 * "linked" is a symbolic link out of the workspace, and the two diaries are the documents that
 * "site/page.html" must never get.
 */
const PLACES =
  'diary.html site site/diary.html site/page.html site/media/a.png linked linked/secret.html'.split(' ');
/**
 * `String.raw` keeps the lone backslash as a piece of its own. Some pieces are encoded once,
 * others twice: "%252e" is still "%2e" after one decoding.
 */
const PIECES = String.raw`.. ../ / %2e%2e%2f %252e %2f \ %5c %00 % .lumivex/ C: é ~local/`.split(' ');
const FIELDS = `path key folderPath fileName parentPath name newName prefix content sourcePath destPath
  destinationFolder ensureUnique mode totalSize`.split(/\s+/);

test(`${REQUESTS} crafted requests get nowhere (seed ${SEED})`, { timeout: 120_000 }, async () => {
  const random = randomNumbers(SEED);
  const pick = <T>(items: T[]): T => items[Math.floor(random() * items.length)]!;
  /** A place of the workspace, often spoiled by a piece or two, sometimes by none. */
  const path = () => {
    // Takes none, one or two pieces, each at any position, both ends included. "~local/diary.html"
    // with "../" put in at 7 becomes "~local/../diary.html".
    let made = `~local/${pick(PLACES)}`;
    for (let left = Math.floor(random() * 3); left > 0; left--) {
      const at = Math.floor(random() * (made.length + 1));
      made = made.slice(0, at) + pick(PIECES) + made.slice(at);
    }
    return made;
  };
  // Each body has all the fields, so it suits whichever route is drawn. Two of the three choices
  // are unspoiled, which lets many requests get past the first checks.
  const body = () =>
    Object.fromEntries(FIELDS.map((field) => [field, pick([path(), `~local/${pick(PLACES)}`, pick(PLACES)])]));

  const root = mkdtempSync(join(tmpdir(), 'lumivex-'));
  const work = join(root, 'work');
  const outside = join(root, 'outside');
  const keep = join(root, 'keep');
  const statics = join(root, 'statics');
  for (const folder of [outside, statics]) mkdirSync(folder);
  writeFileSync(join(statics, 'page.css'), 'p {}');
  writeFileSync(join(outside, 'secret.html'), 'OUTSIDE');
  mkdirSync(join(keep, 'site'), { recursive: true });
  writeFileSync(join(keep, 'diary.html'), 'DIARY');
  writeFileSync(join(keep, 'site/diary.html'), 'DIARY');
  writeFileSync(join(keep, 'site/page.html'), 'page');
  const store = new LocalStore(work, { moveToTrash: async (item) => rmSync(item, { recursive: true }) });
  const identity = () => ({ user: null, cloudWorkspaces: [], localName: '', seenAnnouncements: [] });
  const api = new LocalApi({ store, identity, preloadPath: '', staticRoot: statics });

  let isGivenOut = false;
  for (let n = 0; n < REQUESTS; n++) {
    // The first round has to build the folder, as nothing has made it before. Later ones undo what
    // up to twenty requests have changed.
    if (n % 20 === 0 || isGivenOut) {
      rmSync(work, { recursive: true, force: true });
      cpSync(keep, work, { recursive: true });
      // Made anew each time, for `keep` has no link. Removing `work` takes away the link and not
      // what it points to.
      symlinkSync(outside, join(work, 'linked'));
    }
    const fromDocument = n % 2 === 0;
    const [method = '', route = ''] = pick(ROUTES).split(' ');
    // Each star gets a place of its own. `URL` already resolves plain steps, so
    // "~local/../diary.html" arrives as "diary.html", while "~local/%2e%2e%2fdiary.html" arrives
    // as written.
    const request: LocalApiRequest = {
      method,
      url: new URL(`http://x/api/v1/${route.replaceAll('*', path)}`),
      body: Buffer.from(JSON.stringify(body())),
      capability: fromDocument ? { id: 'f', docRel: 'site/page.html', folderRel: 'site' } : undefined,
    };
    const answer = await api.handle(request);
    // The person may give a diary the name of a picture, which documents then see.
    isGivenOut = !fromDocument && /^(?:files\/copy-item|items\/)/.test(route);
    const told = `${request.method} ${request.url.pathname} ${request.body}`;
    // Reads a stream to its end too, which the open file behind it needs.
    const text = await new Response(answer.body, answer).text();
    expect(text, told).not.toContain('OUTSIDE');
    // The app itself may read the diaries, so this holds for documents only.
    if (fromDocument) expect(text, told).not.toContain('DIARY');
    // Any refusal will do, but not an unexpected failure.
    expect(answer.status, told).not.toBe(500);
  }
  // Shows that nothing was written beside the workspace, and that the workspace itself is still
  // there.
  expect(readdirSync(root).sort()).toEqual(['keep', 'outside', 'statics', 'work']);
  expect(readdirSync(outside)).toEqual(['secret.html']);
  expect(readFileSync(join(outside, 'secret.html'), 'utf8')).toBe('OUTSIDE');
  rmSync(root, { recursive: true });
});

/** The same numbers for the same seed. */
function randomNumbers(seed: number): () => number {
  let state = seed;
  return () => {
    // The state stays below 4,294,967,296, so the product stays below 2^53 and is exact. From 1
    // comes 1,015,568,748, which gives about 0.236.
    state = (state * 1_664_525 + 1_013_904_223) % 4_294_967_296;
    // Never reaches 1, so an index made from it stays within its list.
    return state / 4_294_967_296;
  };
}

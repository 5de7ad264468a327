// Whenever the service is killed while a private folder gets another name, or is deleted, it stays private, and keeps its comments.
import { cpSync, existsSync, mkdtempSync, readdirSync, rmSync, utimesSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setImmediate } from 'node:timers/promises';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { TRASH_FOLDER } from '#shared/files/trash-wrapper.ts';
import { LocalComments } from '../../desktop/main/comments/local-comments.ts';
import { killedAfter, watchFiles } from '../../desktop/main/workspace/killed-program.ts';
import type { LocalStore } from '../../desktop/main/workspace/local-store.ts';
import { followedPrivacy, isKeptFrom, keepPrivate } from '../sharing/private-folders.ts';
import { followItems } from './belongings.ts';
import { writeKept } from './kept-record.ts';
import { followedComments } from './page-comments.ts';
import { rememberMove } from './renamed-items.ts';
import { openWorkspace, type Workspace } from './sample-workspaces.ts';

/**
 * How many kill points are tried side by side. Each run works in its own copy of the folder, so
 * they don't disturb one another.
 */
const AT_ONCE = 10;

let folder: string;
let forgetFiles: () => void;

beforeAll(() => {
  forgetFiles = watchFiles();
  // What was killed still complains.
  vi.spyOn(console, 'warn').mockReturnValue();
});
afterAll(() => forgetFiles());
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'lx-killed-'));
});
afterEach(() => rmSync(folder, { recursive: true, force: true }));

/** A start of the service, as far as this folder is concerned. */
async function start(places: string): Promise<Workspace> {
  const facts = { id: 'ws-quay', slug: 'quay', name: 'Quay', kind: 'STANDARD' } as const;
  const workspace = await openWorkspace(places, { ...facts, roles: { ada: 'OWNER', ben: 'EDITOR' } });
  // What has to go along when an item moves: its comments, its old address and its privacy. The
  // old addresses have nothing to do on a replacement, hence the empty function.
  const belongings = (one: Workspace) => [
    followedComments(one),
    { name: 'old addresses', moved: (from: string, to: string) => rememberMove(one, from, to), replaced() {} },
    followedPrivacy(one),
  ];
  // The belongings are registered before `takeUp` runs, so whatever it moves finds them in place.
  followItems([workspace], [{ belongings }]);
  await workspace.store.takeUp();
  return workspace;
}

const commentsOn = ({ store }: Workspace) =>
  new LocalComments({ store, viewer: () => ({ id: 'ada', name: 'Ada' }) });

/** Where the folder's page is at this moment. It may go in the middle of the look, so the old place comes first. */
function pageIn({ store: { root } }: Workspace): string {
  const isThere = (place: string) => existsSync(join(root, place, 'index.html'));
  const deleted = () => readdirSync(join(root, TRASH_FOLDER)).map((name) => `${TRASH_FOLDER}/${name}`);
  // The trash is read only when neither name has the page: `readdirSync` throws where there is no
  // such folder. Each entry in the trash is a folder, looked into for its own index.html.
  const place = ['Salaries', 'Pay'].find(isThere) ?? deleted().find(isThere);
  return place ? `${place}/index.html` : 'gone';
}

test.each([
  ['gets another name', (store: LocalStore) => store.rename('Salaries', 'Pay')],
  ['is deleted', (store: LocalStore) => store.trash('Salaries')],
])('a private folder %s', { timeout: 60_000 }, async (_what, move) => {
  // Prepared once and then only copied, so that every kill point starts from the same private
  // folder with one page and one comment.
  const before = join(folder, 'before');
  const first = await start(before);
  keepPrivate(first, 'Salaries', 'ada');
  await first.store.write('Salaries/index.html', '<p>Everybody’s');
  await commentsOn(first).create('Salaries/index.html', { body: 'Too little' });

  // Moves the folder in a fresh copy, interrupts that at the given step, then starts again on the
  // same files and checks privacy and comments. The result is what `killedAfter` gave; true tells
  // the loop below that it can stop.
  const killed = async (step: number): Promise<boolean> => {
    const places = join(folder, `killed-${step}`);
    cpSync(before, places, { recursive: true });
    const workspace = await start(places);
    let isMoving = true;
    // Not awaited yet: the first look happens before the move begins, and another follows on each
    // turn of the event loop while it runs. Awaiting it later lets a failed expectation in here
    // fail the test.
    const looking = (async () => {
      for (; isMoving; await setImmediate())
        expect(isKeptFrom('ben', workspace, pageIn(workspace)), 'meanwhile').toBe(true);
    })();
    const hasEnded = await killedAfter(step, () => move(workspace.store));
    isMoving = false;
    await looking;
    // A new workspace object. Records and comments are remembered per object, so this one knows
    // only what reached the disk.
    const next = await start(places);
    const page = pageIn(next);
    const said = (await commentsOn(next).list(page)).comments.map(({ body }) => body);
    expect([isKeptFrom('ben', next, page), said], `killed before change ${step}`).toEqual([
      true,
      ['Too little'],
    ]);
    return hasEnded;
  };
  let steps = 0;
  // Goes on in batches until a run reports the end. If step 13 is the first to do so, steps 0 to 9
  // and 10 to 19 are run, and `steps` is 20 afterwards.
  for (let hasEnded = false; !hasEnded; steps += AT_ONCE) {
    const runs = Array.from({ length: AT_ONCE }, (_, at) => killed(steps + at));
    hasEnded = (await Promise.all(runs)).includes(true);
  }
  // Had any run of the first batch reached the end, `steps` would be just 10. More than that
  // proves that the first ten kill points really interrupted the move.
  expect(steps).toBeGreaterThan(AT_ONCE);
});

test('a record that was being written when the service was killed leaves nothing for good', async () => {
  const record = join(folder, 'people.json');
  // The interrupted write may reject, which is expected here; what matters is the file it leaves
  // in the folder.
  await killedAfter(1, async () => writeKept(record, [])).catch(() => {});
  const [left] = readdirSync(folder);
  // Dated back to 1970, so that the leftover's age is no reason to spare it when the next write
  // sweeps the folder.
  utimesSync(join(folder, left!), 0, 0);
  writeKept(record, []);
  // Polled, because the sweep needn't be finished when `writeKept` returns.
  await expect.poll(() => readdirSync(folder)).toEqual(['people.json']);
});

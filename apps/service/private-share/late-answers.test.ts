// Packages land by themselves, while their people save, rename and throw away what they belong to.
import { existsSync, mkdirSync, mkdtempSync, readdirSync, renameSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { ShareRecords } from '../../desktop/main/private-share/records.ts';
import type { Belonging } from '../../desktop/main/workspace/belongings.ts';
import { type Service, startService } from '../service.ts';
import { testComputer } from './test-computer.ts';

let folder: string;
let service: Service;

beforeEach(async () => {
  // The service and the computers live in one folder that is new for each test, so nothing that
  // lands in one test can be found by the next.
  folder = mkdtempSync(join(tmpdir(), 'lx-late-answers-'));
  service = await startService({ port: 0, folder: join(folder, 'service'), built: folder, desktopPort: 0 });
});
afterEach(async () => {
  // The spies go first, so that closing runs the real methods; the folder goes last, when the
  // service has let go of it.
  vi.restoreAllMocks();
  await service.close();
  rmSync(folder, { recursive: true, force: true });
});

type Computer = Awaited<ReturnType<typeof testComputer>>;

/** `before` hears of each move before the comments and shares do. */
async function computer(id: string, name: string, before: Belonging['moved'] = () => {}): Promise<Computer> {
  const made = await testComputer({ origin: service.origin, folder }, id, name);
  const { store, comments } = made;
  // The order of these three is the point. While a `before` waits, the folder already has its new
  // name on disk, but comments and shares are still written down under the old one.
  store.belongings.add(
    { name: 'slow', moved: before, replaced() {} },
    comments.belonging,
    new ShareRecords(store).belonging,
  );
  return made;
}

/**
 * The id stays the same when the words change, so page('index', 'By the sea') is a new version of
 * the paragraph in page('index') and not another one.
 */
const page = (name: string, words = name) => `<!doctype html><p ${ELEMENT_ID_ATTR}="${name}">${words}</p>`;
const sendTo = (name: string) => [{ email: `${name}@lumivex.test`, role: 'edit' as const }];

/** Ada's folder is with Ben, untouched, and her next version is on its way. */
async function onItsWay(before?: Belonging['moved']) {
  const [ada, ben] = [await computer('ada', 'Ada'), await computer('ben', 'Ben', before)];
  await ben.sharing.receive();
  for (const name of ['index', 'Hotels']) ada.write(`Trip/${name}.html`, page(name));
  ada.write('Trip/costs.csv', 'boat,7');
  await ada.sharing.send('Trip', sendTo('ben'), {});
  // This lands the first version only. The update below is sent but not fetched, so the next
  // receive() in a test is the one that brings 'By the sea'.
  const copy = (await ben.sharing.receive())[0]!.copyRel;
  for (const name of ['index', 'Hotels']) ada.write(`Trip/${name}.html`, page(name, 'By the sea'));
  ada.write('Trip/costs.csv', 'boat,8');
  await ada.sharing.update('Trip');
  return { ada, ben, copy };
}

test.each(['index.html', 'costs.csv'])(
  'what somebody saves in %s while a new version lands stays',
  async (file) => {
    const { ben, copy } = await onItsWay();
    // Taken before the spy is set, so it is the real method. Off its object it has lost its
    // `this`, hence the apply further down.
    const { write } = ben.store;
    // Only the first write of the landing is caught: Ben's words reach the disk after the check
    // and just before the new version would be written over them.
    vi.spyOn(ben.store, 'write').mockImplementationOnce(async (...asked) => {
      // It has been looked at by now.
      ben.write(`${copy}/${file}`, 'My own words');
      return write.apply(ben.store, asked);
    });
    await ben.sharing.receive();
    expect(ben.read(`${copy}/${file}`)).toBe('My own words');
    // The new version isn't lost either: it waits for Ben to look at it.
    expect((await ben.sharing.status(copy))?.pendingReplies).toHaveLength(1);
  },
);

test('a copy that is renamed while a new version comes keeps its words, and stays the only one', async () => {
  // Holds the rename halfway until arrive() is called.
  const { promise: isThere, resolve: arrive } = Promise.withResolvers<void>();
  const { ben, copy } = await onItsWay(() => isThere);
  ben.write(`${copy}/index.html`, page('index', 'My own words'));
  // Not awaited, for it can't finish before arrive() and the test would hang here.
  const renamed = ben.store.rename(copy, 'My trip');
  await vi.waitFor(() => expect(existsSync(join(ben.root, copy))).toBe(false));
  const now = 'Private copies/From Ada/My trip';
  // Both calls begin while the old folder is gone and the records don't know the new one yet. They
  // have to wait for the rename, not take the copy for lost.
  const receiving = ben.sharing.receive();
  const shown = ben.sharing.statusAt(`${now}/index.html`);
  setTimeout(arrive, 200);
  await Promise.all([renamed, receiving]);
  expect(await shown).toMatchObject({ title: 'Trip', side: 'received' });
  // A second folder here would mean that the new version had been unpacked afresh under the old
  // name.
  expect(readdirSync(join(ben.root, 'Private copies/From Ada'))).toEqual(['My trip']);
  expect(ben.read(`${now}/index.html`)).toContain('My own words');
  expect((await ben.sharing.status(now))?.pendingReplies).toHaveLength(1);
});

test('a copy that is renamed in the middle of a new version gets all of it', async () => {
  const { ben, copy } = await onItsWay();
  const { write } = ben.store;
  let renamed: Promise<unknown> = Promise.resolve();
  const writing = vi.spyOn(ben.store, 'write').mockImplementation(async (...asked) => {
    const revision = await write.apply(ben.store, asked);
    // The spy counts the call it is in, so the first write sees 1 and goes on to rename; later
    // ones see more and just write.
    if (writing.mock.calls.length > 1) return revision;
    renamed = ben.store.rename(copy, 'My trip');
    // Waits for the move on disk alone. The rename itself is awaited after receive(), so the
    // remaining files are written while it may still be under way.
    await vi.waitFor(() => expect(existsSync(join(ben.root, copy))).toBe(false));
    return revision;
  });
  await ben.sharing.receive();
  await renamed;
  expect(readdirSync(join(ben.root, 'Private copies/From Ada'))).toEqual(['My trip']);
  const now = 'Private copies/From Ada/My trip';
  for (const name of ['index', 'Hotels']) expect(ben.read(`${now}/${name}.html`)).toContain('By the sea');
  // Ben changed nothing himself, so there is nothing left for him to decide.
  expect((await ben.sharing.status(now))?.pendingReplies).toEqual([]);
});

test.each([false, true])(
  'a copy that another program has moved gets the new version where it is (opened: %s)',
  async (isOpened) => {
    const { ada, ben, copy } = await onItsWay();
    const now = 'Trips/With Ada';
    mkdirSync(join(ben.root, 'Trips'));
    // Moved past the store, which hears of no rename and has to find the copy by itself: either
    // when a page of it is opened or, in the other run, only while receiving.
    renameSync(join(ben.root, copy), join(ben.root, now));
    if (isOpened) {
      await ben.store.settle(`${now}/index.html`);
      expect(await ben.sharing.statusAt(`${now}/index.html`)).toMatchObject({ side: 'received' });
    }
    expect(await ben.sharing.receive()).toMatchObject([{ copyRel: now }]);
    expect(ben.read(`${now}/index.html`)).toContain('By the sea');
    expect(readdirSync(join(ben.root, 'Private copies/From Ada'))).toEqual([]);

    // What comes back waits over the shared folder, wherever that is.
    await ben.sharing.reply(now);
    await ada.store.settle('Trip/index.html');
    renameSync(join(ada.root, 'Trip'), join(ada.root, 'Journey'));
    expect(await ada.sharing.receive()).toMatchObject([{ kind: 'reply', copyRel: 'Journey' }]);
  },
);

// Plan.html goes from Ben to Ada, and her copy goes back to Ben as a share of her own. His reply
// therefore belongs to a folder that she has thrown away by then, and it is expected at the same
// path again.
test('a reply to a copy that was shared on and thrown away lands, and so does whatever comes after it', async () => {
  const [ada, ben] = [await computer('ada', 'Ada'), await computer('ben', 'Ben')];
  for (const one of [ada, ben]) await one.sharing.receive();
  ben.write('Plan.html', page('Plan'));
  await ben.sharing.send('Plan.html', sendTo('ada'), {});
  const copy = (await ada.sharing.receive())[0]!.copyRel;
  await ada.sharing.send(copy, sendTo('ben'), {});
  const back = (await ben.sharing.receive())[0]!.copyRel;
  await ada.store.trash(copy);
  await ben.sharing.reply(back);
  expect(await ada.sharing.receive()).toMatchObject([{ kind: 'reply', copyRel: copy }]);
  expect(ada.read(`${copy}/Plan.html`)).toContain('Plan');
}, 10_000);

test('what is accepted just as something newer comes in is taken whole', async () => {
  const [ada, ben] = [await computer('ada', 'Ada'), await computer('ben', 'Ben')];
  await ben.sharing.receive();
  ada.write('Plan.html', page('Plan'));
  await ada.sharing.send('Plan.html', sendTo('ben'), {});
  const copy = (await ben.sharing.receive())[0]!.copyRel;
  // The same words go into the picture, the page and the comment, so it shows at once from which
  // reply each of them was taken.
  const sendBack = async (words: string) => {
    ben.write(`${copy}/sea.png`, words);
    ben.write(`${copy}/Plan.html`, `${page('Plan', words)}<img src="sea.png">`);
    await ben.comments.create(`${copy}/Plan.html`, { body: words });
    await ben.sharing.reply(copy);
  };
  await sendBack('Dawn');
  await ada.sharing.receive();
  // The review is opened on 'Dawn'. 'Noon' is sent after that, but Ada has not received it yet.
  const { shareId, packageId } = (await ada.sharing.status('Plan.html'))!.pendingReplies[0]!;
  const { pages } = (await ada.sharing.reviewData(shareId, packageId))!;
  await sendBack('Noon');
  const { revision } = ada.store;
  // The first question for a revision within applyReview fetches 'Noon', so it arrives after the
  // choice was made and before it is carried out. The real method answers from then on.
  vi.spyOn(ada.store, 'revision').mockImplementationOnce(async (rel) => {
    await ada.sharing.receive();
    return revision.call(ada.store, rel);
  });
  const choice = {
    decision: 'accept' as const,
    pages: { 'Plan.html': pages[0]!.theirs! },
    takeFiles: ['sea.png'],
  };
  expect(await ada.sharing.applyReview(shareId, packageId, choice)).toEqual({ ok: true });
  expect(ada.read('Plan.html')).toContain('<img src="sea.png">');
  expect(ada.read('sea.png')).toBe('Dawn');
  expect((await ada.comments.list('Plan.html')).comments.map(({ body }) => body)).toEqual(['Dawn']);
  expect((await ada.sharing.status('Plan.html'))?.pendingReplies).toHaveLength(1);
  // The same choice can't be applied twice: 'Dawn' is dealt with, and what still waits is 'Noon'.
  expect(await ada.sharing.applyReview(shareId, packageId, choice)).toEqual({ ok: false, error: 'changed' });
});

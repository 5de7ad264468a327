// Pages travel between the computers of several people, over a service that can't read them.
import {
  existsSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  truncateSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { bytesToB64 } from '#shared/crypto/base64.ts';
import { sha256Hex } from '#shared/crypto/digests.ts';
import { SHARE_ROUTES } from '#shared/crypto/share/service-routes.ts';
import { mediaRawUrl } from '#shared/files/media-address.ts';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { everythingBelow } from '../../../scripts/everything-below.ts';
import { snapshotPage, uploadSnapshot } from '../../desktop/main/private-share/cloud-copy.ts';
import { copyFolderFor } from '../../desktop/main/private-share/private-copy.ts';
import { ShareRecords } from '../../desktop/main/private-share/records.ts';
import { choose } from '../../desktop/main/private-share/shown-files.ts';
import { takingAlong } from '../../desktop/main/private-share/taking-along.ts';
import { isWrittenByOthers } from '../../desktop/main/private-share/written-by-others.ts';
import type { AgentDesk } from '../../desktop/main/teammate-agent/agent-core.ts';
import { writeWholePage } from '../../desktop/main/teammate-agent/sending/whole-page.ts';
import { followedReferences } from '../../desktop/main/workspace/followed-references.ts';
import { LocalStore } from '../../desktop/main/workspace/local-store.ts';
import { type Service, startService } from '../service.ts';
import { testComputer } from './test-computer.ts';

/**
 * The tests share these three and every test gets new ones. The service's own files and those of
 * the test computers lie below the one folder, so a test can look into the service's storage or a
 * device's keys directly on the disk.
 */
let folder: string;
let service: Service;
let mails: string[];

beforeEach(async () => {
  folder = mkdtempSync(join(tmpdir(), 'lx-private-share-'));
  mails = [];
  const kept = join(folder, 'service');
  // Port 0 lets the operating system pick a free port, so the address is known only once the
  // service has started. Whatever needs it reads it from service.origin afterwards.
  service = await startService({
    port: 0,
    folder: kept,
    built: folder,
    desktopPort: 0,
    // Mails go nowhere but into this list, as one string each with the address in front. One test
    // reads a confirmation code out of the last entry, another expects the list to be empty after
    // a refusal.
    sendMail: (to, text) => mails.push(`${to}: ${text}`),
  });
});
// The service is closed first because its storage lies in the folder that is deleted next.
afterEach(async () => {
  await service.close();
  rmSync(folder, { recursive: true, force: true });
});

/**
 * The id says who somebody is, the place which of their computers it is. The same id with another
 * place is a second device of the same person; the same id and place again opens the keys and the
 * workspace that are already there.
 */
const computer = (id: string, name: string, place = id) =>
  testComputer({ origin: service.origin, folder }, id, name, place);

/**
 * 137 and 255 can't stand alone in UTF-8, so these bytes would not survive a detour through a
 * string. Comparing them after a transfer shows that pictures are carried as bytes.
 */
const picture = Buffer.from([137, 80, 78, 71, 0, 1, 2, 255]);

/**
 * The common start of many tests: Ada sends a page with a picture and a comment, and Ben has it.
 * Both computers are made anew on each call, but at the same places, so a second call within one
 * test finds the first one's files and its copy lands beside the earlier one, with " (2)" after
 * its name.
 */
async function shared(role: 'view' | 'comment' | 'edit' = 'edit') {
  const [ada, ben] = [await computer('ada', 'Ada Lindqvist'), await computer('ben', 'Ben Okafor')];
  // Receiving once with nothing to get makes Ben's device known to the service. Without it there
  // would be no device to seal the package for when Ada sends, and he would have to wait until
  // somebody seals it again, as Emil does further down.
  await ben.sharing.receive();
  ada.write('pictures/sea (#1).png', picture);
  // The page names one picture in two ways: by the workspace's own media address and by a relative
  // path. In the path the "#" has to be written as %23, or all after it would be a fragment and no
  // part of the file name.
  const source = mediaRawUrl(ada.store.keyOf('pictures/sea (#1).png'));
  ada.write(
    'plans/Plan.html',
    `<!doctype html><p id="a">Harbour at dawn</p><p id="b">Second</p><img src="${source}"><img src="../pictures/sea%20(%231).png">`,
  );
  await ada.comments.create('plans/Plan.html', { body: 'Better in April?', anchorElementId: 'a' });
  const sent = await ada.sharing.send('plans/Plan.html', [{ email: 'ben@lumivex.test', role }], {});
  // Ben has an account, so he is listed by name under sentTo. An address without one would have
  // been invited instead.
  expect(sent).toMatchObject({ ok: true, sentTo: ['Ben Okafor'], invited: [] });
  const [landed] = await ben.sharing.receive();
  return { ada, ben, landed, shareId: sent.shareId as string, copy: 'Private copies/From Ada Lindqvist/Plan' };
}

test('a page lands whole on the other computer, and the service has none of its words', async () => {
  const { ben, landed, copy, shareId } = await shared();
  // Two files are the page and one picture: naming the picture twice doesn't make it travel twice.
  // It lay outside the page's folder, which is why it is found under _included in the copy.
  expect(landed).toEqual({
    shareId,
    kind: 'send',
    from: 'Ada Lindqvist',
    title: 'Plan',
    copyRel: copy,
    page: `${copy}/Plan.html`,
    files: 2,
    comments: 1,
  });
  const html = ben.read(`${copy}/Plan.html`);
  const here = mediaRawUrl(ben.store.keyOf(`${copy}/_included/sea (#1).png`));
  // Splitting at a text that occurs twice gives three pieces, so both ways of naming the picture
  // have been turned into the one address that it has in Ben's workspace.
  expect(html.split(`src="${here}"`)).toHaveLength(3);
  expect(readFileSync(join(ben.root, copy, '_included/sea (#1).png'))).toEqual(picture);
  // The keys are fetched before the comments are listed, as Ada's comment has to come out as
  // verified and not merely as present.
  await ben.refreshKeys();
  const { comments } = await ben.comments.list(`${copy}/Plan.html`);
  expect(comments[0]).toMatchObject({ body: 'Better in April?', verified: true });
  // A package lands once. A second round must not bring it again as news.
  expect(await ben.sharing.receive()).toEqual([]);
  // The words come from the text of the page, the comment, the title and a file name, so that
  // neither contents nor names may lie readable in the service's storage.
  const kept = everythingBelow(join(folder, 'service', 'private-share'));
  for (const word of ['Harbour', 'April', 'Plan', 'sea (#1)']) expect(kept.includes(word), word).toBe(false);
});

test('a page that is renamed while it is being sent stays shared where it is, and that can be stopped', async () => {
  const [ada, ben] = [await computer('ada', 'Ada Lindqvist'), await computer('ben', 'Ben Okafor')];
  await ben.sharing.receive();
  // With this belonging registered, the store takes the share records along when it renames
  // something. Otherwise they would stay behind under Trip and the page would no longer count as
  // shared.
  ada.store.belongings.add(new ShareRecords(ada.store).belonging);
  ada.write('Trip/Plan.html', '<p>Harbour at dawn</p>');
  const { fetch } = globalThis;
  const renaming = vi.spyOn(globalThis, 'fetch').mockImplementation(async (...asked) => {
    // It has been packed by now.
    if (String(asked[0]).endsWith(SHARE_ROUTES.lookup)) await ada.store.rename('Trip', 'Journey');
    return fetch(...asked);
  });
  const people = [{ email: 'ben@lumivex.test', role: 'edit' } as const];
  expect(await ada.sharing.send('Trip/Plan.html', people, {})).toMatchObject({ ok: true });
  renaming.mockRestore();
  // The send began with the path Trip/Plan.html and finished after the folder had become Journey.
  // Its record must be found under the new path, since that is the only place from which the owner
  // can still stop it.
  expect(await ada.sharing.status('Journey/Plan.html')).toMatchObject({ stopped: false });
  expect(await ada.sharing.stop('Journey/Plan.html')).toEqual({ ok: true });
});

test('what comes back is compared with what is here, and taken in only over what was looked at', async () => {
  const { ada, ben, copy } = await shared();
  ben.write(`${copy}/Plan.html`, ben.read(`${copy}/Plan.html`).replace('Harbour at dawn', 'Harbour at noon'));
  await ben.comments.create(`${copy}/Plan.html`, { body: 'Noon is better', anchorElementId: 'a' });
  expect(await ben.sharing.reply(copy, { note: 'See the harbour' })).toMatchObject({ ok: true });
  // Two comments come in the package: Ada's own, which Ben got with the page, and his. Further
  // down newComments is 1, because only his is unknown to her.
  expect((await ada.sharing.receive())[0]).toMatchObject({ kind: 'reply', from: 'Ben Okafor', comments: 2 });
  const status = await ada.sharing.status('plans/Plan.html');
  const [reply] = status?.pendingReplies ?? [];
  // Asking for the review does more than read: it also settles which state of the page was looked
  // at. Accepting is measured against that state, so the order of look, then accept, matters.
  const review = await ada.sharing.reviewData(reply!.shareId, reply!.packageId);
  expect(review).toMatchObject({ role: 'edit', from: 'Ben Okafor', note: 'See the harbour', newComments: 1 });
  const [page] = review!.pages;
  // base is what Ben started from and mine is what Ada has now. They are equal as long as she
  // hasn't touched the page since sending it.
  expect(page?.base).toBe(page?.mine);
  // The accepted text names a file that was in neither version of the page. It must be gone from
  // what is written at the end, even though Ada's side hands the text in itself.
  const merged = page!.theirs!.replace('<img', '<img src="../private/diary.png"><img');
  const accept = { decision: 'accept' as const, pages: { 'Plan.html': merged }, takeFiles: [] };
  // One added space is enough: the page is no longer what was looked at, so accepting answers with
  // "changed" and writes nothing over it.
  ada.write('plans/Plan.html', `${ada.read('plans/Plan.html')} `);
  expect(await ada.sharing.applyReview(reply!.shareId, reply!.packageId, accept)).toMatchObject({
    error: 'changed',
  });
  // A second look takes in the added space, and the very same answer as before now goes through.
  await ada.sharing.reviewData(reply!.shareId, reply!.packageId);
  expect(await ada.sharing.applyReview(reply!.shareId, reply!.packageId, accept)).toEqual({ ok: true });
  const html = ada.read('plans/Plan.html');
  expect(html).toContain('Harbour at noon');
  // In Ben's copy the picture lies under _included. On the way back its address is turned into the
  // one in Ada's workspace again, and no second picture has to be stored.
  expect(html).toContain('src="../pictures/sea%20(%231).png"');
  expect(html).not.toContain('diary');
  expect((await ada.comments.list('plans/Plan.html')).comments.map(({ body }) => body)).toContain(
    'Noon is better',
  );
  expect((await ada.sharing.status('plans/Plan.html'))?.pendingReplies).toEqual([]);
});

/**
 * Brings in what waits over an item and looks at the first of it. It serves both directions: with
 * Ada's own path it is a reply, with the path of a copy it is a new version. It fails right here
 * if nothing is waiting, so calling it also proves that something is.
 */
async function cameBack(ada: Awaited<ReturnType<typeof computer>>, item: string) {
  await ada.sharing.receive();
  const { shareId, packageId } = (await ada.sharing.status(item))!.pendingReplies[0]!;
  // Kept as a function so that a test can look again after a change. Each look renews the state
  // against which accept is checked.
  const look = async () => (await ada.sharing.reviewData(shareId, packageId))!;
  const accept = (pages: Record<string, string>, takeFiles: string[]) =>
    ada.sharing.applyReview(shareId, packageId, { decision: 'accept', pages, takeFiles });
  return { review: await look(), look, accept };
}

test('what somebody sends from one device leaves waiting what they sent from another', async () => {
  const ada = await computer('ada', 'Ada Lindqvist');
  // One person on two computers. Both receive before anything is sent, so that the package is
  // sealed for both devices.
  const [ben, other] = [await computer('ben', 'Ben Okafor'), await computer('ben', 'Ben Okafor', 'ben-too')];
  for (const one of [ben, other]) await one.sharing.receive();
  ada.write('plans/Plan.html', '<!doctype html><p id="a">One</p>');
  await ada.sharing.send('plans/Plan.html', [{ email: 'ben@lumivex.test', role: 'edit' }], {});
  for (const one of [ben, other]) await one.sharing.receive();
  const copy = 'Private copies/From Ada Lindqvist/Plan';
  // Replaces the one word before the closing tag, so ">One</p>" becomes ">Two</p>", and sends the
  // whole copy back from Ben's first computer.
  const say = async (words: string) => {
    ben.write(`${copy}/Plan.html`, ben.read(`${copy}/Plan.html`).replace(/>\w+<\/p>/, `>${words}</p>`));
    expect(await ben.sharing.reply(copy)).toMatchObject({ ok: true });
  };
  await say('Two');
  await other.comments.create(`${copy}/Plan.html`, { body: 'Fine', anchorElementId: 'a' });
  expect(await other.sharing.reply(copy)).toMatchObject({ ok: true });
  // Boils each waiting reply down to the word on its page and its number of new comments, in the
  // order in which the replies wait.
  const waiting = async () => {
    await ada.sharing.receive();
    const { pendingReplies } = (await ada.sharing.status('plans/Plan.html'))!;
    const reviews = pendingReplies.map(({ shareId, packageId }) => ada.sharing.reviewData(shareId, packageId));
    return (await Promise.all(reviews)).map((one) => [
      /\w+(?=<\/p>)/.exec(one!.pages[0]!.theirs!)![0],
      one!.newComments,
    ]);
  };
  // The second device never got "Two", so its reply still has "One" on the page along with its
  // comment. Both wait side by side, as neither contains the other.
  expect(await waiting()).toEqual([
    ['Two', 0],
    ['One', 1],
  ]);
  await say('Three');
  // "Three" comes from the same device as "Two" and takes its place, now at the end of the list.
  // What the other device has sent stays as it was.
  expect(await waiting()).toEqual([
    ['One', 1],
    ['Three', 0],
  ]);
});

test('a reply touches nothing that was never shared, and gets none of it with the next version', async () => {
  const { ada, ben, copy } = await shared();
  // Ada has three files beside the page that never went along. Ben then makes two of the same
  // names in his copy, and merely names the third, the ledger, which he doesn't have.
  ada.write('plans/Salaries.xlsx', 'Ada earns 7');
  ada.write('plans/Diary.html', '<p>Dear diary</p>');
  ada.write('plans/Ledger.xlsx', 'secret');
  const sea = `${copy}/_included/sea (#1).png`;
  ben.write(`${copy}/Salaries.xlsx`, 'Ben earns 8');
  ben.write(`${copy}/Diary.html`, '<p>Not yours</p><img src=Ledger.xlsx>');
  const names = '<img src="Ledger.xlsx"><img src="Salaries.xlsx"><iframe src="Diary.html"></iframe>';
  ben.write(`${copy}/Plan.html`, `${ben.read(`${copy}/Plan.html`)}${names}`);
  ben.write(sea, 'another picture');
  await ben.sharing.reply(copy);

  const { review, accept } = await cameBack(ada, 'plans/Plan.html');
  // Everything that came is accepted, pages and files alike. That is the widest consent the owner
  // can give, and even this must leave her unshared files alone.
  const pages = Object.fromEntries(review.pages.map(({ path, theirs }) => [path, theirs!]));
  const files = Object.keys(review.theirs).filter((path) => !path.endsWith('.html'));
  expect(await accept(pages, files)).toEqual({ ok: true });
  expect(ada.read('plans/Salaries.xlsx')).toBe('Ada earns 7');
  // The name is taken by a file that wasn't part of the share, so Ben's goes beside it as " (2)".
  // The same happens to his diary page.
  expect(ada.read('plans/Salaries (2).xlsx')).toBe('Ben earns 8');
  expect(ada.read('plans/Diary.html')).toBe('<p>Dear diary</p>');
  // Ledger.xlsx didn't come with the reply but does exist beside Ada's page. Left as it was, the
  // address would have shown her own file and carried it along with the next version, so it is
  // emptied.
  expect(ada.read('plans/Diary (2).html')).toBe('<p>Not yours</p><img src="">');
  // Her picture lies outside the folder of the shared page, so Ben's other picture isn't written
  // over it. It is stored under plans/_included, and both places on the page that showed the old
  // one lead there now.
  expect(readFileSync(join(ada.root, 'pictures/sea (#1).png'))).toEqual(picture);
  const html = ada.read('plans/Plan.html');
  // Addresses follow the new names of files that had to step aside: the sheet and the frame get "
  // (2)", written as %20(2) in a URL.
  expect(html).toContain('<img src=""><img src="Salaries%20(2).xlsx"><iframe src="Diary%20(2).html">');
  expect(html.split('src="_included/sea%20(%231).png"')).toHaveLength(3);

  rmSync(join(ben.root, sea));
  await ben.sharing.reply(copy);
  const again = await cameBack(ada, 'plans/Plan.html');
  // Naming a path that the reply no longer has means agreeing that it goes. Even so, the picture
  // outside the page's folder isn't deleted.
  expect(await again.accept({}, Object.keys(again.review.base))).toEqual({ ok: true });
  expect(readFileSync(join(ada.root, 'pictures/sea (#1).png'))).toEqual(picture);
});

test('of a shared folder, a reply replaces what was looked at, and nothing that has changed since', async () => {
  const [ada, ben] = [await computer('ada', 'Ada Lindqvist'), await computer('ben', 'Ben Okafor')];
  await ben.sharing.receive();
  ada.write('Trip/index.html', '<p id="a">Away</p><img src="boat.png">');
  ada.write('Trip/boat.png', 'boat');
  ada.write('Trip/old.txt', 'old');
  await ada.sharing.send('Trip', [{ email: 'ben@lumivex.test', role: 'edit' }], {});
  const copy = (await ben.sharing.receive())[0]!.copyRel;
  // One file is changed and one is deleted in the copy. For both the owner agrees by naming the
  // path in takeFiles; whether it is then replaced or removed depends on whether the reply still
  // has it.
  ben.write(`${copy}/boat.png`, 'a better boat');
  rmSync(join(ben.root, copy, 'old.txt'));
  await ben.sharing.reply(copy);
  const { look, accept } = await cameBack(ada, 'Trip');
  // The boat changes between the look and the answer. The whole answer is refused, and her red
  // boat is still there afterwards.
  ada.write('Trip/boat.png', 'painted red');
  expect(await accept({}, ['boat.png', 'old.txt'])).toMatchObject({ error: 'changed' });
  expect(ada.read('Trip/boat.png')).toBe('painted red');
  // Having looked at the red boat, Ada may have it replaced. The file old.txt goes in the same
  // step, since Ben's copy no longer has it. In a shared folder this reaches the originals, unlike
  // with a page that was shared alone.
  await look();
  expect(await accept({}, ['boat.png', 'old.txt'])).toEqual({ ok: true });
  expect(ada.read('Trip/boat.png')).toBe('a better boat');
  expect(readdirSync(join(ada.root, 'Trip')).sort()).toEqual(['boat.png', 'index.html']);
});

test('a page that somebody has added to a shared folder comes with what they have said about it', async () => {
  const [ada, ben] = [await computer('ada', 'Ada Lindqvist'), await computer('ben', 'Ben Okafor')];
  await ben.sharing.receive();
  ada.write('Trip/index.html', '<p id="a">Away</p>');
  await ada.sharing.send('Trip', [{ email: 'ben@lumivex.test', role: 'edit' }], {});
  const copy = (await ben.sharing.receive())[0]!.copyRel;
  ben.write(`${copy}/Hotels.html`, '<p id="h">By the sea</p>');
  // The comment is on a page that Ada has never had. It can only find its place if the page is
  // stored before or along with what was said about it.
  await ben.comments.create(`${copy}/Hotels.html`, { body: 'Too dear?', anchorElementId: 'h' });
  await ben.sharing.reply(copy);

  const { review, accept } = await cameBack(ada, 'Trip');
  const { theirs } = review.pages.find(({ path }) => path === 'Hotels.html')!;
  expect(await accept({ 'Hotels.html': theirs! }, [])).toEqual({ ok: true });
  const { comments } = await ada.comments.list('Trip/Hotels.html');
  expect(comments.map(({ body }) => body)).toEqual(['Too dear?']);
});

test('what somebody says about a page that its owner has renamed meanwhile reaches it, and so do their words', async () => {
  const [ada, ben] = [await computer('ada', 'Ada Lindqvist'), await computer('ben', 'Ben Okafor')];
  await ben.sharing.receive();
  // Renaming has to take two things along on Ada's side: the comments of the page and the record
  // of which page was shared under which name.
  ada.store.belongings.add(ada.comments.belonging, new ShareRecords(ada.store).belonging);
  ada.write('Trip/index.html', '<p id="a">Away</p>');
  ada.write('Trip/Hotels.html', '<p id="h">By the sea</p>');
  ada.write('Trip/Boats.html', '<p id="b">Two</p>');
  await ada.sharing.send('Trip', [{ email: 'ben@lumivex.test', role: 'edit' }], {});
  const copy = (await ben.sharing.receive())[0]!.copyRel;
  // Two different fates: Hotels gets a new name through the store, while Boats is removed from the
  // disk altogether.
  await ada.store.rename('Trip/Hotels.html', 'Where we stay.html');
  rmSync(join(ada.root, 'Trip/Boats.html'));
  ben.write(`${copy}/Hotels.html`, ben.read(`${copy}/Hotels.html`).replace('sea', 'lake'));
  for (const page of ['Hotels', 'Boats']) await ben.comments.create(`${copy}/${page}.html`, { body: page });
  await ben.sharing.reply(copy);

  const { review, accept } = await cameBack(ada, 'Trip');
  // Ben has written two comments, but the one about Boats has no page left with Ada and isn't
  // counted.
  expect(review.newComments).toBe(1);
  // The review lists the page under the name that Ben has for it. What stands under mine
  // nevertheless comes from "Where we stay.html", so the old name leads to the renamed page.
  const { mine, theirs } = review.pages.find(({ path }) => path === 'Hotels.html')!;
  expect(mine).toContain('sea');
  expect(await accept({ 'Hotels.html': theirs! }, [])).toEqual({ ok: true });
  // Ben's words went into the renamed page. A Hotels.html beside it would mean that it had been
  // taken for a new one.
  expect(readdirSync(join(ada.root, 'Trip')).sort()).toEqual(['Where we stay.html', 'index.html']);
  expect(ada.read('Trip/Where we stay.html')).toContain('lake');
  const said = async () =>
    (await ada.comments.list('Trip/Where we stay.html')).comments.map(({ body }) => body);
  expect(await said()).toEqual(['Hotels']);

  // A phone goes on with the names that pages had when it was written there.
  await ben.comments.create(`${copy}/index.html`, { body: 'From the phone' });
  await ben.sharing.reply(copy);
  await ada.sharing.receive();
  const { shareId, packageId } = (await ada.sharing.status('Trip'))!.pendingReplies[0]!;
  const sets = join(ada.root, '.lumivex/shares', shareId, 'replies', packageId, 'comments');
  // Acts out such a phone on the package that has already landed: the comment set of the index
  // page is put under the name Hotels.html, which only an earlier version had. It still has to
  // reach the page that is now called "Where we stay".
  renameSync(join(sets, 'index.html.json'), join(sets, 'Hotels.html.json'));
  const again = await cameBack(ada, 'Trip');
  expect(again.review.newComments).toBe(1);
  await again.accept({}, []);
  expect(await said()).toEqual(['Hotels', 'From the phone']);
});

test('what is said about a page that has the name of an earlier one reaches it, also once both have others', async () => {
  const [ada, ben] = [await computer('ada', 'Ada Lindqvist'), await computer('ben', 'Ben Okafor')];
  await ben.sharing.receive();
  ada.store.belongings.add(ada.comments.belonging, new ShareRecords(ada.store).belonging);
  ada.write('Trip/index.html', '<p id="a">Away</p>');
  ada.write('Trip/Notes.html', '<p id="m">In May</p>');
  await ada.sharing.send('Trip', [{ email: 'ben@lumivex.test', role: 'edit' }], {});
  const copy = (await ben.sharing.receive())[0]!.copyRel;
  // From here the name Notes.html belongs to two pages in turn. In the first version it is the one
  // about May; in the second, which Ben also gets, it is the one about June, and May.html stands
  // beside it.
  await ada.store.rename('Trip/Notes.html', 'May.html');
  ada.write('Trip/Notes.html', '<p id="j">In June</p>');
  await ada.sharing.update('Trip');
  await ben.sharing.receive();
  await ada.store.rename('Trip/Notes.html', 'June.html');
  // Ben has the second version by now, so his Notes.html is the page about June. By the time his
  // comment arrives Ada calls that June.html, and the name alone would lead nowhere, or to the
  // page about May if the first version were consulted.
  await ben.comments.create(`${copy}/Notes.html`, { body: 'Too hot?' });
  await ben.sharing.reply(copy);
  expect(await (await cameBack(ada, 'Trip')).accept({}, [])).toEqual({ ok: true });
  const said = async (page: string) => (await ada.comments.list(`Trip/${page}.html`)).comments.length;
  expect([await said('May'), await said('June')]).toEqual([0, 1]);
});

test('what is said about a page from an earlier version reaches it, and not the new page that has its name', async () => {
  const [ada, ben] = [await computer('ada', 'Ada Lindqvist'), await computer('ben', 'Ben Okafor')];
  await ben.sharing.receive();
  ada.store.belongings.add(ada.comments.belonging, new ShareRecords(ada.store).belonging);
  // The attribute gives each page an element id of its own, so two pages that bear the same file
  // name one after the other can still be told apart.
  const page = (name: string) => `<p ${ELEMENT_ID_ATTR}="${name}">In ${name}</p>`;
  ada.write('Trip/index.html', page('index'));
  ada.write('Trip/Notes.html', page('May'));
  await ada.sharing.send('Trip', [{ email: 'ben@lumivex.test', role: 'edit' }], {});
  const copy = (await ben.sharing.receive())[0]!.copyRel;
  // One whole round: Ben comments, sends back, and Ada takes it in. He never receives in between,
  // so he speaks of the first version's page each time. One new comment per round shows that the
  // earlier ones are recognised as already known.
  const speak = async (body: string) => {
    await ben.comments.create(`${copy}/Notes.html`, { body });
    await ben.sharing.reply(copy);
    const { review, accept } = await cameBack(ada, 'Trip');
    expect(review.newComments).toBe(1);
    expect(await accept({}, [])).toEqual({ ok: true });
  };
  const said = async (name: string) =>
    (await ada.comments.list(`Trip/${name}.html`)).comments.map(({ body }) => body);

  // Ada's page about May moves aside and a new page takes its name. Ben's Notes.html is still the
  // one about May, so his comments must follow that page in all three rounds: before she sends,
  // after she has sent, and after the second page was renamed too.
  await ada.store.rename('Trip/Notes.html', 'May.html');
  ada.write('Trip/Notes.html', page('June'));
  await speak('Before the new version is sent');
  await ada.sharing.update('Trip');
  await speak('Before it has come');
  await ada.store.rename('Trip/Notes.html', 'June.html');
  await speak('Once both have others');
  expect([await said('May'), await said('June')]).toEqual([
    ['Before the new version is sent', 'Before it has come', 'Once both have others'],
    [],
  ]);
});

test('what was said in a copy of a folder stays with its page, also when a new one comes under its name', async () => {
  const [ada, ben] = [await computer('ada', 'Ada Lindqvist'), await computer('ben', 'Ben Okafor')];
  await ben.sharing.receive();
  // Here Ben's store needs the belongings as well. The new version renames a page within his copy,
  // and his comment has to move with it.
  for (const { store, comments } of [ada, ben])
    store.belongings.add(comments.belonging, new ShareRecords(store).belonging);
  const page = (name: string) => `<p ${ELEMENT_ID_ATTR}="${name}">In ${name}</p>`;
  ada.write('Trip/index.html', page('index'));
  ada.write('Trip/Notes.html', page('May'));
  await ada.sharing.send('Trip', [{ email: 'ben@lumivex.test', role: 'edit' }], {});
  const copy = (await ben.sharing.receive())[0]!.copyRel;
  // This comment hasn't been sent when the new version comes. It exists only in Ben's copy, and
  // would be lost or end up on the wrong page if the landing went by file names.
  await ben.comments.create(`${copy}/Notes.html`, { body: 'Too cold?' });
  await ada.store.rename('Trip/Notes.html', 'May.html');
  ada.write('Trip/Notes.html', page('June'));
  await ada.sharing.update('Trip');
  await ben.sharing.receive();
  const said = async ({ comments }: typeof ada, place: string) =>
    Promise.all(
      ['May', 'Notes'].map(async (name) => (await comments.list(`${place}/${name}.html`)).comments.length),
    );
  // In the copy too, the old page is now May.html and the new one Notes.html. The pair [1, 0]
  // below is the number of comments on each, first with Ben and later with Ada.
  expect(['May', 'Notes'].map((name) => ben.read(`${copy}/${name}.html`))).toEqual([page('May'), page('June')]);
  expect(await said(ben, copy)).toEqual([1, 0]);
  await ben.sharing.reply(copy);
  expect(await (await cameBack(ada, 'Trip')).accept({}, [])).toEqual({ ok: true });
  expect(await said(ada, 'Trip')).toEqual([1, 0]);
});

test('what somebody writes in a page of an earlier version goes into it, and not into the new page that has its name', async () => {
  const [ada, ben] = [await computer('ada', 'Ada Lindqvist'), await computer('ben', 'Ben Okafor')];
  await ben.sharing.receive();
  ada.store.belongings.add(ada.comments.belonging, new ShareRecords(ada.store).belonging);
  const page = (name: string, more = '') => `<p ${ELEMENT_ID_ATTR}="${name}">In ${name}</p>${more}`;
  ada.write('Trip/index.html', page('index'));
  ada.write('Trip/Notes.html', page('May'));
  await ada.sharing.send('Trip', [{ email: 'ben@lumivex.test', role: 'edit' }], {});
  const copy = (await ben.sharing.receive())[0]!.copyRel;
  await ada.store.rename('Trip/Notes.html', 'May.html');
  ada.write('Trip/Notes.html', page('June'));
  // The new index links to Notes.html and means the page about June. Ben edits an index from
  // before that, and his Notes.html is the page about May.
  ada.write('Trip/index.html', page('index', '<a href="Notes.html">June</a>'));
  await ada.sharing.update('Trip');
  ben.write(`${copy}/Notes.html`, page('May', '<p>Bring shoes</p>'));
  ben.write(`${copy}/index.html`, page('index', '<p>Soon</p>'));
  await ben.sharing.reply(copy);

  const { review, accept } = await cameBack(ada, 'Trip');
  const notes = review.pages.find(({ path }) => path === 'Notes.html')!;
  // What Ben wrote in Notes.html is set against Ada's May.html, although she has a page of the
  // same name as his.
  expect(notes.mine).toBe(page('May'));
  // The accepted text is put together by whoever answers, here by hand: Ada's link and Ben's new
  // paragraph.
  const index = page('index', '<a href="Notes.html">June</a><p>Soon</p>');
  expect(await accept({ 'Notes.html': notes.theirs!, 'index.html': index }, [])).toEqual({ ok: true });
  expect(ada.read('Trip/May.html')).toContain('Bring shoes');
  // The link in her index must go on meaning the page about June. Translating the name Notes.html
  // from Ben's version would have turned it to May.html, so an address that was Ada's own is left
  // as it is.
  expect(ada.read('Trip/Notes.html')).toBe(page('June'));
  expect(ada.read('Trip/index.html')).toBe(index);
});

test.each([
  ['a page', (html: string) => html],
  // Its elements have no ids yet.
  ['a page from another program', (html: string) => html.replace(/ [\w-]+="Hotels"/, '')],
])(
  '%s that somebody has renamed in their copy of a folder stays the page that its owner has',
  async (_, made) => {
    const [ada, ben] = [await computer('ada', 'Ada Lindqvist'), await computer('ben', 'Ben Okafor')];
    await ben.sharing.receive();
    const page = (name: string, more = '') => `<p ${ELEMENT_ID_ATTR}="${name}">${name}</p>${more}`;
    ada.write('Trip/index.html', page('index', '<a href="Hotels.html">Away</a>'));
    ada.write('Trip/Hotels.html', made(page('Hotels')));
    await ada.sharing.send('Trip', [{ email: 'ben@lumivex.test', role: 'edit' }], {});
    const copy = (await ben.sharing.receive())[0]!.copyRel;
    // Renamed on the disk past the store, so nothing has noted the rename. That Beds.html is Ada's
    // Hotels.html has to be found out from the pages themselves, in the second case from a page
    // that was sent without ids.
    renameSync(join(ben.root, copy, 'Hotels.html'), join(ben.root, copy, 'Beds.html'));
    ben.write(`${copy}/Beds.html`, page('Hotels', '<p>By the lake</p>'));
    ben.write(`${copy}/index.html`, page('index', '<a href="Beds.html">Beds</a>'));
    await ben.comments.create(`${copy}/Beds.html`, { body: 'Too dear?' });
    await ben.sharing.reply(copy);

    const { review, accept } = await cameBack(ada, 'Trip');
    const pages = Object.fromEntries(review.pages.map(({ path, theirs }) => [path, theirs!]));
    // The renamed page is listed once, under Ben's name for it. There is no second entry that
    // would show Hotels.html as deleted.
    expect(Object.keys(pages).sort()).toEqual(['Beds.html', 'index.html']);
    for (const { base, mine } of review.pages) expect(mine).toBe(base);
    expect(await accept(pages, [])).toEqual({ ok: true });
    expect(readdirSync(join(ada.root, 'Trip')).sort()).toEqual(['Hotels.html', 'index.html']);
    expect(ada.read('Trip/Hotels.html')).toContain('By the lake');
    // Ben's index links to Beds.html, a name that Ada doesn't have. It is turned back into her
    // name when his index is taken in.
    expect(ada.read('Trip/index.html')).toContain('href="Hotels.html"');
    expect((await ada.comments.list('Trip/Hotels.html')).comments.map(({ body }) => body)).toEqual([
      'Too dear?',
    ]);

    // The same in the other direction: Ada's next version speaks of Hotels.html, and with Ben it
    // has to go into Beds.html. Her link to Hotels.html becomes one to Beds.html in his copy.
    ada.write('Trip/Hotels.html', page('Hotels', '<p>By the sea</p>'));
    await ada.sharing.update('Trip');
    await ben.sharing.receive();
    const next = await cameBack(ben, copy);
    const newer = Object.fromEntries(next.review.pages.map(({ path, theirs }) => [path, theirs!]));
    expect(Object.keys(newer).sort()).toEqual(['Hotels.html', 'index.html']);
    expect(await next.accept(newer, [])).toEqual({ ok: true });
    expect(readdirSync(join(ben.root, copy)).sort()).toEqual(['Beds.html', 'index.html']);
    expect(ben.read(`${copy}/Beds.html`)).toContain('By the sea');
    expect(ben.read(`${copy}/index.html`)).toContain('href="Beds.html"');
  },
);

test('a page that its owner renames while somebody writes on it stands in their copy once', async () => {
  const [ada, ben] = [await computer('ada', 'Ada Lindqvist'), await computer('ben', 'Ben Okafor')];
  await ben.sharing.receive();
  const page = (name: string) => `<p ${ELEMENT_ID_ATTR}="${name}">${name}</p>`;
  for (const name of ['index', 'Hotels']) ada.write(`Trip/${name}.html`, page(name));
  await ada.sharing.send('Trip', [{ email: 'ben@lumivex.test', role: 'edit' }], {});
  const copy = (await ben.sharing.receive())[0]!.copyRel;
  const write = (name: string, words: string) =>
    ben.write(`${copy}/${name}`, `${ben.read(`${copy}/${name}`)}<p>${words}</p>`);
  // Renames and sends in one step, so each call makes a version whose only news is the name.
  const rename = async (from: string, to: string) => {
    await ada.store.rename(`Trip/${from}`, to);
    await ada.sharing.update('Trip');
  };

  // She has his words already.
  write('Hotels.html', 'By the lake');
  // Ben's words are sent and taken in before the rename, so his copy holds nothing that Ada lacks.
  // The new name can therefore be carried out in it at once, without a question.
  await ben.sharing.reply(copy);
  const back = await cameBack(ada, 'Trip');
  await back.accept(
    { 'Hotels.html': back.review.pages.find(({ path }) => path === 'Hotels.html')!.theirs! },
    [],
  );
  await rename('Hotels.html', 'Beds.html');
  await ben.sharing.receive();
  expect(readdirSync(join(ben.root, copy)).sort()).toEqual(['Beds.html', 'index.html']);

  // She hasn't.
  write('Beds.html', 'Or by the sea');
  await rename('Beds.html', 'Inns.html');
  const next = await cameBack(ben, copy);
  expect(next.review.pages.map(({ path }) => path).sort()).toEqual(['Inns.html', 'index.html']);
  // Accepting with no pages means that he keeps his own text. The version counts as settled all
  // the same, and Inns.html must not appear beside his Beds.html as if it were a page that he
  // lacks.
  expect(await next.accept({}, [])).toEqual({ ok: true });
  expect(readdirSync(join(ben.root, copy)).sort()).toEqual(['Beds.html', 'index.html']);
  expect(ben.read(`${copy}/Beds.html`)).toContain('Or by the sea');

  // He calls it something else.
  await ben.store.rename(`${copy}/Beds.html`, 'Mine.html');
  await rename('Inns.html', 'Rooms.html');
  expect(await (await cameBack(ben, copy)).accept({}, [])).toEqual({ ok: true });
  expect(readdirSync(join(ben.root, copy)).sort()).toEqual(['Mine.html', 'index.html']);
});

test('what has come leads to the page that opened first, whatever that is called by now', async () => {
  const [ada, ben] = [await computer('ada', 'Ada Lindqvist'), await computer('ben', 'Ben Okafor')];
  await ben.sharing.receive();
  ada.store.belongings.add(new ShareRecords(ada.store).belonging);
  // Without an index page, Boats is the one that opens at first. Both pages get ids so that they
  // stay recognisable under other names.
  for (const name of ['Boats', 'Hotels'])
    ada.write(`Trip/${name}.html`, `<p ${ELEMENT_ID_ATTR}="${name}">${name}</p>`);
  await ada.sharing.send('Trip', [{ email: 'ben@lumivex.test', role: 'edit' }], {});
  const copy = (await ben.sharing.receive())[0]!.copyRel;
  ben.write(`${copy}/Boats.html`, `${ben.read(`${copy}/Boats.html`)}<p>Two</p>`);
  await ada.store.rename('Trip/Boats.html', 'Ferries.html');
  await ben.sharing.reply(copy);
  // The news leads to the page under the name that it has on the receiving computer, not the one
  // it had when it was sent.
  expect(await ada.sharing.receive()).toMatchObject([{ kind: 'reply', page: 'Trip/Ferries.html' }]);

  await ben.store.rename(`${copy}/Boats.html`, 'My boats.html');
  // An index page would be opened first in a folder shared anew. Ben's copy began with the page
  // about boats, so the news still leads there, under the name that he has given it.
  ada.write('Trip/index.html', '<p>Comes first</p>');
  await ada.sharing.update('Trip');
  expect(await ben.sharing.receive()).toMatchObject([{ kind: 'update', page: `${copy}/My boats.html` }]);
});

test('a new version without a page takes nobody’s unsent comments away with it', async () => {
  const [ada, ben] = [await computer('ada', 'Ada Lindqvist'), await computer('ben', 'Ben Okafor')];
  await ben.sharing.receive();
  for (const page of ['index', 'Hotels', 'Boats'])
    ada.write(`Trip/${page}.html`, `<p ${ELEMENT_ID_ATTR}="${page}">${page}</p>`);
  await ada.sharing.send('Trip', [{ email: 'ben@lumivex.test', role: 'edit' }], {});
  const copy = (await ben.sharing.receive())[0]!.copyRel;
  const said = async (page: string) =>
    (await ben.comments.list(`${copy}/${page}.html`)).comments.map(({ body }) => body);

  // One that has got another name is the same page.
  await ben.comments.create(`${copy}/Hotels.html`, { body: 'Too dear?' });
  // Renamed past the store and changed as well, so neither the name nor the bytes match. The
  // element id is what is left to recognise the page by, and Ben's comment goes along with it.
  renameSync(join(ada.root, 'Trip/Hotels.html'), join(ada.root, 'Trip/Where we stay.html'));
  ada.write('Trip/Where we stay.html', `${ada.read('Trip/Where we stay.html')}<p>By the lake</p>`);
  await ada.sharing.update('Trip');
  await ben.sharing.receive();
  expect(readdirSync(join(ben.root, copy)).sort()).toEqual(['Boats.html', 'Where we stay.html', 'index.html']);
  expect(await said('Where we stay')).toEqual(['Too dear?']);

  await ben.comments.create(`${copy}/Boats.html`, { body: 'Which one?' });
  // Now the page is really gone with Ada, while Ben has a comment on it that nobody else has. His
  // page stays, and the version waits for him to look.
  rmSync(join(ada.root, 'Trip/Boats.html'));
  await ada.sharing.update('Trip');
  await ben.sharing.receive();
  expect(await said('Boats')).toEqual(['Which one?']);
  const { review } = await cameBack(ben, copy);
  // His text on the page is the one he was sent. The unsent comment alone has to make the page
  // count as changed, or its removal would look harmless.
  expect(review.mine['Boats.html']).not.toBe(review.base['Boats.html']);

  // Its owner has them by now, and the page may go.
  await ben.sharing.reply(copy);
  ada.write('Trip/index.html', '<p id="a">Away</p>');
  await ada.sharing.update('Trip');
  await ben.sharing.receive();
  expect(readdirSync(join(ben.root, copy))).not.toContain('Boats.html');
});

test('a page of a folder that others have is shared alone, and the folder is still looked after over it', async () => {
  const [ada, ben] = [await computer('ada', 'Ada Lindqvist'), await computer('ben', 'Ben Okafor')];
  await ben.sharing.receive();
  for (const name of ['Meyer', 'Novak']) ada.write(`Clients/${name}.html`, `<p>${name}</p>`);
  ada.write('Clients/Old/index.html', '<p>Old</p>');
  const { sharing } = ada;
  await sharing.send('Clients', [{ email: 'ben@lumivex.test', role: 'edit' }], {});
  const page = 'Clients/Meyer.html';
  // Sharing from a page of a folder with several pages means the page alone, even though the
  // folder is shared. An index page stands for its folder, so Old/index.html gives Clients/Old.
  expect(await sharing.itemToShare(page)).toBe(page);
  expect(await sharing.itemToShare('Clients/Old/index.html')).toBe('Clients/Old');
  expect(await sharing.itemToShare('Clients')).toBe('Clients');

  await sharing.send(page, [{ email: 'chiara@lumivex.test', role: 'view' }], {});
  // A page may belong to two shares at once, its own and that of the folder above it. This tells
  // which of them is shown at the page.
  const shown = async () => (await sharing.statusAt(page))?.itemKey;
  expect(await shown()).toBe(ada.store.keyOf(page));
  ada.write(page, '<p>Meyer &amp; Co</p>');
  // Only the page's own share is brought up to date. The folder's readers still have the old text,
  // so the folder has something to be done and is shown over the page.
  await sharing.update(page);
  expect(await shown()).toBe(ada.store.keyOf('Clients'));
  // With both up to date the page's own share is shown again. Ben's reply, which waits over the
  // folder, then brings the folder back to the front.
  await sharing.update('Clients');
  expect(await shown()).toBe(ada.store.keyOf(page));
  await ben.sharing.reply((await ben.sharing.receive())[0]!.copyRel);
  await sharing.receive();
  expect(await shown()).toBe(ada.store.keyOf('Clients'));

  ada.write('Menu/Dinner.html', '<p>Herring</p><img src="fish.png">');
  ada.write('Menu/fish.png', picture);
  await sharing.send('Menu', [{ email: 'ben@lumivex.test', role: 'edit' }], {});
  // The folder holds this one page and the picture on it, so sharing the page and sharing the
  // folder come to the same. The PDF ends that: nothing on the page shows it, and offering the
  // folder would give it away unasked.
  expect(await sharing.itemToShare('Menu/Dinner.html')).toBe('Menu');
  ada.write('Menu/Prices.pdf', 'secret');
  expect(await sharing.itemToShare('Menu/Dinner.html')).toBe('Menu/Dinner.html');
});

test('a new version never replaces what the person has put into their copy, or written in it', async () => {
  const { ada, ben, copy } = await shared();
  // Both have a notes.txt, made independently. Ben's was never part of the share, so the version
  // that brings Ada's must wait instead of overwriting it.
  ben.write(`${copy}/notes.txt`, 'my notes');
  ada.write('plans/notes.txt', 'her notes');
  ada.write('plans/Plan.html', '<p id="a">Harbour</p><p id="b">Second</p><a href="notes.txt">Notes</a>');
  await ada.sharing.update('plans/Plan.html');
  expect(await ben.sharing.receive()).toMatchObject([{ kind: 'update' }]);
  expect(ben.read(`${copy}/notes.txt`)).toBe('my notes');
  const { review, accept } = await cameBack(ben, copy);
  const mixed = review.pages[0]!.theirs!.replace('Second', 'Second, as I say');
  // He asks for her file, and still both are kept: hers gets " (2)", and the link in the accepted
  // page is led to it.
  expect(await accept({ 'Plan.html': mixed }, ['notes.txt'])).toEqual({ ok: true });
  expect(ben.read(`${copy}/notes.txt`)).toBe('my notes');
  expect(ben.read(`${copy}/notes (2).txt`)).toBe('her notes');
  expect(ben.read(`${copy}/Plan.html`)).toContain('href="notes%20(2).txt"');

  ada.write('plans/Plan.html', '<p id="a">Harbour at night</p><p id="b">Second</p>');
  await ada.sharing.update('plans/Plan.html');
  await ben.sharing.receive();
  // The page that he accepted has words of his own mixed in and equals none of Ada's versions. It
  // counts as edited, so the next version doesn't go over it unasked.
  expect(ben.read(`${copy}/Plan.html`)).toContain('as I say');
});

test('a long title ends in a whole character', async () => {
  const { store } = await computer('ada', 'Ada Lindqvist');
  // The 😀 takes two UTF-16 units, here the 80th and the 81st. A cut after 80 units would leave
  // half a character in the folder's name, so the name ends after the 79 letters.
  const copy = await copyFolderFor(store, 'Ben', `${'n'.repeat(79)}😀 and more`);
  expect(copy).toBe(`Private copies/From Ben/${'n'.repeat(79)}`);
});

test('a landing that fails leaves nothing behind', async () => {
  const { ada, ben, copy } = await shared();
  ben.write(`${copy}/Plan.html`, '<p id="a">Harbour at noon</p>');
  // With the original gone the reply can't wait over a page and has to land as a copy, which goes
  // through the store's write.
  rmSync(join(ada.root, 'plans/Plan.html'));
  await ben.sharing.reply(copy);
  const { write } = ada.store;
  // Every write fails now. Two rounds show that each try clears up after itself: the folder for
  // Ben's copies is there, but empty.
  ada.store.write = () => Promise.reject(new Error('disk full'));
  for (let round = 0; round < 2; round++) expect(await ada.sharing.receive()).toEqual([]);
  expect(readdirSync(join(ada.root, 'Private copies/From Ben Okafor'))).toEqual([]);
  ada.store.write = write;
  // The package wasn't used up by the failures, and the name wasn't either: it lands as Plan and
  // not as "Plan (2)".
  expect(await ada.sharing.receive()).toMatchObject([{ copyRel: 'Private copies/From Ben Okafor/Plan' }]);
});

test('what comes back to a page that was deleted meanwhile lands as a copy', async () => {
  const { ada, ben, copy } = await shared();
  ben.write(`${copy}/Plan.html`, '<p id="a">Harbour at noon</p>');
  rmSync(join(ada.root, 'plans/Plan.html'));
  await ben.sharing.reply(copy);
  const page = 'Private copies/From Ben Okafor/Plan/Plan.html';
  expect(await ada.sharing.receive()).toMatchObject([{ kind: 'reply', page }]);
  expect(ada.read(page)).toContain('noon');
});

test('what comes back reaches every computer of its owner: the one that has shared the page may be lost', async () => {
  const other = await computer('ada', 'Ada Lindqvist', 'ada-too');
  await other.sharing.receive();
  // The share is made on another computer of Ada's. This one gets the page as a copy in the same
  // place where Ben has his, and there a reply can wait over it just as it does over the original.
  const { ben, copy } = await shared();
  await other.sharing.receive();
  const sendBack = async (time: string) => {
    ben.write(`${copy}/Plan.html`, ben.read(`${copy}/Plan.html`).replace(/at \w+/, `at ${time}`));
    expect(await ben.sharing.reply(copy)).toMatchObject({ ok: true });
  };
  await sendBack('noon');
  const { review, accept } = await cameBack(other, copy);
  const [page] = review.pages;
  expect([page?.base === page?.mine, page?.theirs?.includes('at noon')]).toEqual([true, true]);
  expect(await accept({ 'Plan.html': page!.theirs! }, [])).toEqual({ ok: true });
  expect(other.read(`${copy}/Plan.html`)).toContain('at noon');

  // One that wasn't there yet has no page over which it could wait.
  const next = await computer('ada', 'Ada Lindqvist', 'ada-next');
  await next.sharing.receive();
  await sendBack('night');
  const back = 'Private copies/From Ben Okafor/Plan/Plan.html';
  expect(await next.sharing.receive()).toMatchObject([{ kind: 'reply', from: 'Ben Okafor', page: back }]);
  expect(next.read(back)).toContain('at night');
});

test('what came back still waits on the owner’s other computers when a new version comes there', async () => {
  const other = await computer('ada', 'Ada Lindqvist', 'ada-too');
  await other.sharing.receive();
  const { ada, ben, copy } = await shared();
  await other.sharing.receive();
  ben.write(`${copy}/Plan.html`, ben.read(`${copy}/Plan.html`).replace('dawn', 'noon'));
  await ben.sharing.reply(copy);
  ada.write('plans/Plan.html', ada.read('plans/Plan.html').replace('Second', 'Third'));
  await ada.sharing.update('plans/Plan.html');
  // The reply and the new version arrive in one round, in this order. The copy takes the version,
  // as nobody has edited it here, and the waiting reply must outlive that.
  expect(await other.sharing.receive()).toMatchObject([{ kind: 'reply' }, { kind: 'update' }]);
  expect(other.read(`${copy}/Plan.html`)).toContain('Third');
  const { review } = await cameBack(other, copy);
  expect(review.pages[0]?.theirs).toContain('noon');
});

test('what was sent back to a lost computer reaches the next one; what its owner has got doesn’t', async () => {
  const { ada, ben, copy } = await shared();
  await ben.sharing.reply(copy);
  const next = await computer('ada', 'Ada Lindqvist', 'ada-next');
  // The reply was sealed before this computer was known, so there is nothing that it could open.
  // Its first receive makes it known, and only then can Ben's computer seal the reply for it,
  // which gives the 1 below.
  expect(await next.sharing.receive()).toEqual([]);
  expect(await ben.sharing.reseal()).toBe(1);
  expect(await next.sharing.receive()).toMatchObject([{ kind: 'reply', from: 'Ben Okafor' }]);
  await ada.sharing.receive();
  await (await computer('ada', 'Ada Lindqvist', 'ada-third')).sharing.receive();
  // Ada's computers have fetched the reply by now, so it isn't sealed for a third one.
  expect(await ben.sharing.reseal()).toBe(0);
});

test('a page that is called something else on either computer stays the same page', async () => {
  const { ada, ben, copy } = await shared();
  renameSync(join(ben.root, copy, 'Plan.html'), join(ben.root, copy, 'Mine.html'));
  ben.write(`${copy}/Mine.html`, ben.read(`${copy}/Mine.html`).replace('at dawn', 'at noon'));
  renameSync(join(ada.root, 'plans/Plan.html'), join(ada.root, 'plans/Harbour.html'));
  // The file was moved by hand, so its share record and its comments are told separately. With the
  // belongings registered, a rename through the store does both.
  await new ShareRecords(ada.store).moved('plans/Plan.html', 'plans/Harbour.html');
  await ada.comments.moved('plans/Plan.html', 'plans/Harbour.html', true);
  // A new name by itself is no news for the readers.
  expect(await ada.sharing.status('plans/Harbour.html')).toMatchObject({ outdated: false });
  await ben.sharing.reply(copy);
  await ada.sharing.receive();
  const [reply] = (await ada.sharing.status('plans/Harbour.html'))?.pendingReplies ?? [];
  const [page, ...others] = (await ada.sharing.reviewData(reply!.shareId, reply!.packageId))!.pages;
  // Ben calls the page Mine.html and Ada calls it Harbour.html. A single entry shows that the two
  // were matched; two would mean one page gone and another added.
  expect(others).toEqual([]);
  expect(page!.mine).toBe(page!.base);
  await ada.sharing.applyReview(reply!.shareId, reply!.packageId, {
    decision: 'accept',
    takeFiles: [],
    pages: { [page!.path]: page!.theirs! },
  });
  expect(ada.read('plans/Harbour.html')).toContain('at noon');
  expect(readdirSync(join(ada.root, 'plans'))).toEqual(['Harbour.html']);

  // Two versions in a row, since the second depends on what accepting the first has noted about
  // the names. Plan.html, the name it was sent under, must not come back in either.
  for (const time of ['dusk', 'night']) {
    ada.write('plans/Harbour.html', `<p id="a">Harbour at ${time}</p>`);
    await ada.sharing.update('plans/Harbour.html');
    expect((await ben.sharing.receive())[0]).toMatchObject({ kind: 'update', page: `${copy}/Mine.html` });
    const [waiting] = (await ben.sharing.status(copy))?.pendingReplies ?? [];
    const [there] = (await ben.sharing.reviewData(waiting!.shareId, waiting!.packageId))!.pages;
    await ben.sharing.applyReview(waiting!.shareId, waiting!.packageId, {
      decision: 'accept',
      takeFiles: [],
      pages: { [there!.path]: there!.theirs! },
    });
    expect(ben.read(`${copy}/Mine.html`)).toContain(time);
    expect(readdirSync(join(ben.root, copy))).not.toContain('Plan.html');
  }
});

test('an untouched copy takes a new version; one that was edited keeps its words until somebody has looked', async () => {
  const { ada, ben, copy } = await shared();
  ada.write('plans/Plan.html', '<p id="a">Harbour at dusk</p>');
  // Nothing has been sent yet: the status alone notices that the page differs from what the
  // readers have.
  expect(await ada.sharing.status('plans/Plan.html')).toMatchObject({ outdated: true });
  expect(await ada.sharing.update('plans/Plan.html')).toMatchObject({ ok: true, sentTo: ['Ben Okafor'] });
  expect((await ben.sharing.receive())[0]).toMatchObject({ kind: 'update', copyRel: copy });
  expect(ben.read(`${copy}/Plan.html`)).toContain('dusk');
  // From here the copy has words of its own. The next version leaves the page as it is and waits,
  // with both texts in its review.
  ben.write(`${copy}/Plan.html`, '<p id="a">My own words</p>');
  ada.write('plans/Plan.html', '<p id="a">Harbour at night</p>');
  await ada.sharing.update('plans/Plan.html');
  await ben.sharing.receive();
  expect(ben.read(`${copy}/Plan.html`)).toContain('My own words');
  const [waiting] = (await ben.sharing.status(copy))?.pendingReplies ?? [];
  const review = await ben.sharing.reviewData(waiting!.shareId, waiting!.packageId);
  expect(review?.pages[0]).toMatchObject({
    mine: '<p id="a">My own words</p>',
    theirs: '<p id="a">Harbour at night</p>',
  });
  const pages = { 'Plan.html': '<p id="a">Harbour at night</p>' };
  await ben.sharing.applyReview(waiting!.shareId, waiting!.packageId, {
    decision: 'accept',
    pages,
    takeFiles: [],
  });
  expect(ben.read(`${copy}/Plan.html`)).toContain('night');
  // By accepting, Ben's page has become the same as Ada's version. It counts as untouched again,
  // and this version goes in without a question.
  ada.write('plans/Plan.html', '<p id="a">Harbour again</p>');
  await ada.sharing.update('plans/Plan.html');
  await ben.sharing.receive();
  expect(ben.read(`${copy}/Plan.html`)).toContain('again');
  // The whole copy is deleted, so there is nothing left to protect. The next version puts it back
  // at the same path.
  rmSync(join(ben.root, copy), { recursive: true });
  ada.write('plans/Plan.html', '<p id="a">Harbour at last</p>');
  await ada.sharing.update('plans/Plan.html');
  await ben.sharing.receive();
  expect(ben.read(`${copy}/Plan.html`)).toContain('at last');
});

test('of a folder’s new version, the history of a copy shows only what has changed', async () => {
  const [ada, ben] = [await computer('ada', 'Ada Lindqvist'), await computer('ben', 'Ben Okafor')];
  await ben.sharing.receive();
  for (const name of ['index', 'Hotels']) ada.write(`Trip/${name}.html`, `<p>${name}</p>`);
  await ada.sharing.send('Trip', [{ email: 'ben@lumivex.test', role: 'edit' }], {});
  const copy = (await ben.sharing.receive())[0]!.copyRel;
  for (const words of ['By the lake', 'By the sea']) {
    ada.write('Trip/Hotels.html', `<p>${words}</p>`);
    await ada.sharing.update('Trip');
    await ben.sharing.receive();
  }
  expect(ben.read(`${copy}/Hotels.html`)).toContain('By the sea');
  const kept = ['index', 'Hotels'].map((name) => ben.store.versions.times(`${copy}/${name}.html`));
  // The index page was written once, on landing. Hotels was written on landing and with two new
  // versions, which makes three. Writing all pages with every version would give three for both.
  expect((await Promise.all(kept)).map(({ length }) => length)).toEqual([1, 3]);
});

test('a new version reaches the others also when its owner’s clock ran ahead with the one before', async () => {
  const { ada, ben, copy } = await shared();
  const next = async (words: string) => {
    ada.write('plans/Plan.html', `<p id="a">${words}</p>`);
    await ada.sharing.update('plans/Plan.html');
    await ben.sharing.receive();
    expect(ben.read(`${copy}/Plan.html`)).toContain(words);
  };
  // The first of the new versions is dated an hour ahead, the second by the right clock and so
  // earlier than the one before it. If dates alone decided what is newer, Ben would be left with
  // the dusk.
  ada.clock.aheadMs = 3600_000;
  await next('Harbour at dusk');
  ada.clock.aheadMs = 0;
  await next('Harbour at night');
  await next('Harbour at dawn again');
});

test('what the owner says about a page is news for the others, and what they have said themselves is none', async () => {
  const { ada, ben, copy } = await shared('comment');
  const hasNews = async () => (await ada.sharing.status('plans/Plan.html'))!.outdated;
  await ben.comments.create(`${copy}/Plan.html`, { body: 'April is cold', anchorElementId: 'b' });
  await ben.sharing.reply(copy);
  const { accept } = await cameBack(ada, 'plans/Plan.html');
  expect(await accept({}, [])).toEqual({ ok: true });
  // Ada's page has one comment more than the version she sent, but it is Ben's own and he has it
  // already. It must not make the share look out of date.
  expect(await hasNews()).toBe(false);

  const { comments } = await ada.comments.list('plans/Plan.html');
  const his = comments.find(({ body }) => body === 'April is cold')!;
  await ada.comments.reply('plans/Plan.html', his.id, { body: 'May, then' });
  // Her answer under his comment is something that he doesn't have yet, so this does count.
  expect(await hasNews()).toBe(true);
  await ada.sharing.update('plans/Plan.html');
  expect(await hasNews()).toBe(false);
  await ben.sharing.receive();
  const there = (await ben.comments.list(`${copy}/Plan.html`)).comments.find(({ id }) => id === his.id);
  expect(there?.replies?.map(({ body }) => body)).toEqual(['May, then']);
});

test('a comment that was rewritten meanwhile keeps its new words when somebody settles the old ones', async () => {
  const { ada, ben, copy } = await shared();
  const { id } = (await ada.comments.list('plans/Plan.html')).comments[0]!;
  // The two changes cross: Ada rewrites the text while Ben settles the comment as he knows it.
  // Each has changed something else about it, and the result must have both: her words, and
  // resolved.
  await ada.comments.change('plans/Plan.html', id, 'edit', { body: 'Better in May?' });
  await ben.comments.change(`${copy}/Plan.html`, id, 'resolve', { resolved: true });
  await ben.sharing.reply(copy);
  expect(await (await cameBack(ada, 'plans/Plan.html')).accept({}, [])).toEqual({ ok: true });
  // Ben still has the old words, so there is something to send although his reply has just been
  // taken in.
  expect(await ada.sharing.status('plans/Plan.html')).toMatchObject({ outdated: true });
  await ada.sharing.update('plans/Plan.html');
  await ben.sharing.receive();
  await ben.refreshKeys();
  for (const [one, page] of [[ada, 'plans/Plan.html'] as const, [ben, `${copy}/Plan.html`] as const]) {
    const { comments } = await one.comments.list(page);
    expect(comments).toMatchObject([{ body: 'Better in May?', resolved: true, verified: true }]);
  }
});

test('whoever gets their own changes back with the next version isn’t asked about them', async () => {
  const { ada, ben, copy } = await shared();
  ben.write(`${copy}/Plan.html`, ben.read(`${copy}/Plan.html`).replace('at dawn', 'at noon'));
  await ben.sharing.reply(copy);
  const { review, accept } = await cameBack(ada, 'plans/Plan.html');
  await accept({ 'Plan.html': review.pages[0]!.theirs! }, []);
  await ada.sharing.update('plans/Plan.html');
  expect(await ben.sharing.receive()).toMatchObject([{ kind: 'update' }]);
  // His copy differs from the version that he got last, which would normally be a reason to wait.
  // But it is the same as what has come, so nothing is left to ask.
  expect((await ben.sharing.status(copy))?.pendingReplies).toEqual([]);
  expect(ben.read(`${copy}/Plan.html`)).toContain('at noon');
});

test('what somebody has thrown away of their copy doesn’t come back unasked with the next version', async () => {
  const [ada, ben] = [await computer('ada', 'Ada Lindqvist'), await computer('ben', 'Ben Okafor')];
  await ben.sharing.receive();
  ada.write('Trip/index.html', '<p>Away</p>');
  ada.write('Trip/old.txt', 'old');
  await ada.sharing.send('Trip', [{ email: 'ben@lumivex.test', role: 'edit' }], {});
  const copy = (await ben.sharing.receive())[0]!.copyRel;
  rmSync(join(ben.root, copy, 'old.txt'));
  ada.write('Trip/new.txt', 'new');
  await ada.sharing.update('Trip');
  await ben.sharing.receive();
  // A file that Ben has deleted counts as a change of his, so the whole version waits. Not even
  // new.txt is put in before he has looked.
  expect(readdirSync(join(ben.root, copy))).toEqual(['index.html']);
  expect((await ben.sharing.status(copy))?.pendingReplies).toHaveLength(1);

  // Nor with the one after it, once that was looked at. When the owner throws it away as well, there is nothing to ask.
  await (await cameBack(ben, copy)).accept({}, ['new.txt']);
  await ada.sharing.update('Trip');
  await ben.sharing.receive();
  expect(readdirSync(join(ben.root, copy))).toEqual(['index.html', 'new.txt']);
  // Both sides have deleted it now. Nothing stands against the version any longer, and the new
  // index page goes straight into the copy.
  rmSync(join(ada.root, 'Trip/old.txt'));
  ada.write('Trip/index.html', '<p>Back</p>');
  await ada.sharing.update('Trip');
  await ben.sharing.receive();
  expect(ben.read(`${copy}/index.html`)).toContain('Back');
});

test('a file that somebody has thrown away unread is in doubt where its owner has gone on with it', async () => {
  const [ada, ben] = [await computer('ada', 'Ada Lindqvist'), await computer('ben', 'Ben Okafor')];
  await ben.sharing.receive();
  ada.write('Trip/index.html', '<p id="a">Away</p>');
  ada.write('Trip/list.txt', 'tea');
  await ada.sharing.send('Trip', [{ email: 'ben@lumivex.test', role: 'edit' }], {});
  const copy = (await ben.sharing.receive())[0]!.copyRel;
  rmSync(join(ben.root, copy, 'list.txt'));
  ada.write('Trip/list.txt', 'tea, and all that Ada has thought of since');
  await ada.sharing.update('Trip');
  const there = await cameBack(ben, copy);
  // He accepts without taking the file, so he declines a newer list that he hasn't read.
  expect(await there.accept({}, [])).toEqual({ ok: true });
  await ben.sharing.reply(copy);
  const { base, mine, theirs } = (await cameBack(ada, 'Trip')).review;
  expect(theirs['list.txt']).toBeUndefined();
  expect(base['list.txt']).toBeDefined();
  // The base is still the list that Ben had before him when he deleted it, "tea", and Ada's is
  // longer by now. Had the base moved on with the version, the two would be equal and the deletion
  // would look as if it concerned her latest text.
  expect(base['list.txt']).not.toBe(mine['list.txt']);
});

test('a computer that the service doesn’t know any more makes itself known again', async () => {
  const { ada, ben, copy } = await shared();
  const file = join(folder, 'ben-keys', 'device.json');
  // Only the device's id is replaced; keys and workspace stay. The service has no device of that
  // id, and the first receive registers the computer again, after which Ada's next version can be
  // sealed for it.
  writeFileSync(file, JSON.stringify({ ...JSON.parse(readFileSync(file, 'utf8')), deviceId: 'gone' }));
  const again = await computer('ben', 'Ben Okafor');
  expect(await again.sharing.receive()).toEqual([]);
  ada.write('plans/Plan.html', '<p id="a">Harbour at last</p>');
  await ada.sharing.update('plans/Plan.html');
  expect((await again.sharing.receive())[0]).toMatchObject({ kind: 'update' });
  expect(ben.read(`${copy}/Plan.html`)).toContain('at last');
});

test('whoever has deleted the page of their copy gets the next version as a page again, and not as a question that stands nowhere', async () => {
  const { ada, ben, copy } = await shared();
  rmSync(join(ben.root, copy, 'Plan.html'));
  ada.write('plans/Plan.html', '<p id="a">Harbour at last</p>');
  await ada.sharing.update('plans/Plan.html');
  // Only the page was deleted, and the folder is still there. A missing page is put back, unlike
  // any other missing file: a question would have to stand on the page, and without it nobody
  // would see the question.
  expect((await ben.sharing.receive())[0]).toMatchObject({ kind: 'update', page: `${copy}/Plan.html` });
  expect(ben.read(`${copy}/Plan.html`)).toContain('at last');
  expect((await ben.sharing.status(copy))?.pendingReplies).toEqual([]);
});

test('a copy that is shared on can be sent back, and its own readers get new versions', async () => {
  const { ben, copy } = await shared();
  await ben.sharing.send(copy, [{ email: 'chiara@lumivex.test', role: 'view' }], {});
  ben.write(`${copy}/Plan.html`, '<p id="a">Harbour at noon</p>');
  // The copy now has two sides: Ben is a sender to Chiara and still a receiver from Ada. The
  // status shows the sending side first and the receiving one under other. It is outdated because
  // he changed the page after sending it on.
  expect(await ben.sharing.status(copy)).toMatchObject({
    side: 'sent',
    outdated: true,
    recipients: [{ name: 'Chiara Rossi' }],
    other: { side: 'received', myRole: 'edit', owner: { name: 'Ada Lindqvist' } },
  });
  // Sending back goes to Ada and updating goes to Chiara. Neither may end or block the other.
  expect(await ben.sharing.reply(copy)).toMatchObject({ ok: true });
  expect(await ben.sharing.update(copy)).toMatchObject({ ok: true });
});

test('before a page is sent, its owner hears of the comments that go along', async () => {
  const { ada } = await shared();
  expect(await ada.sharing.prepare('plans/Plan.html', {})).toMatchObject({ comments: 1 });
  const { id } = (await ada.comments.list('plans/Plan.html')).comments[0]!;
  await ada.comments.remove('plans/Plan.html', id);
  // Without comments the number is left out; it isn't given as 0.
  expect(await ada.sharing.prepare('plans/Plan.html', {})).not.toHaveProperty('comments');
});

test('a copy that is shared on takes no files along that its first sender has named in it', async () => {
  const { ben, copy } = await shared();
  ben.write('Salaries.xlsx', 'Ben earns 8');
  ben.write(
    `${copy}/Plan.html`,
    '<p>Hi</p><img src="../../../Salaries.xlsx"><img src="_included/sea%20(%231).png">',
  );
  expect(await ben.sharing.prepare(copy, {})).toMatchObject({ files: 2, dependencies: [] });
  // Nor does a folder that holds the copy.
  expect(await ben.sharing.prepare('Private copies', {})).toMatchObject({ files: 2, dependencies: [] });
});

test('one page of a copy is shared on alone, with its pictures, and still goes back with the copy', async () => {
  const [ada, ben] = [await computer('ada', 'Ada Lindqvist'), await computer('ben', 'Ben Okafor')];
  await ben.sharing.receive();
  ada.write('Clients/Old/Meyer.html', '<p>Meyer</p><img src="../logo.png">');
  ada.write('Clients/Novak.html', '<p>Novak</p>');
  ada.write('Clients/logo.png', picture);
  await ada.sharing.send('Clients', [{ email: 'ben@lumivex.test', role: 'edit' }], {});
  const copy = (await ben.sharing.receive())[0]!.copyRel;
  // The logo lies one folder above the page but inside the copy. It came along with the page from
  // Ada, so it may go on with it when the page is sent alone.
  const page = `${copy}/Old/Meyer.html`;
  expect(await ben.sharing.itemToShare(page)).toBe(page);
  expect(await ben.sharing.prepare(page, {})).toMatchObject({ pages: 1, pictures: 1 });
  await ben.sharing.send(page, [{ email: 'chiara@lumivex.test', role: 'view' }], {});
  // The page's own share is shown first, and the copy it belongs to is found under other. That is
  // how it can still go back to Ada as a part of the whole.
  expect(await ben.sharing.statusAt(page)).toMatchObject({
    itemKey: ben.store.keyOf(page),
    other: { side: 'received', itemKey: ben.store.keyOf(copy) },
  });
});

test('what is larger than a package is refused before it is read, and nobody is invited to it', async () => {
  const ada = await computer('ada', 'Ada Lindqvist');
  ada.write('Films/About.html', '<p>Our films</p>');
  ada.write('Films/regatta.mp4', '');
  // Truncating to a greater length makes a file of 201 MiB without its contents having to be
  // written.
  truncateSync(join(ada.root, 'Films/regatta.mp4'), 201 * 2 ** 20);
  const { readBytes } = ada.store;
  // Any attempt to read a file now fails with another error. Since "too-large" is what comes out,
  // the size was checked before the first byte was read.
  ada.store.readBytes = () => Promise.reject(new Error('read'));
  const people = [{ email: 'mia@example.test', role: 'view' as const }];
  await expect(ada.sharing.prepare('Films', {})).rejects.toMatchObject({ code: 'too-large' });
  await expect(ada.sharing.send('Films', people, {})).rejects.toMatchObject({ code: 'too-large' });
  // The refusal has to come before the invitations, or somebody would be told of a page that they
  // can't get.
  expect(mails).toEqual([]);

  ada.store.readBytes = readBytes;
  truncateSync(join(ada.root, 'Films/regatta.mp4'), 3);
  expect(await ada.sharing.send('Films', people, {})).toMatchObject({ ok: true });
  truncateSync(join(ada.root, 'Films/regatta.mp4'), 201 * 2 ** 20);
  // The file has outgrown a package since it was sent. The status must answer "outdated" all the
  // same and not fail as sending does.
  expect(await ada.sharing.status('Films')).toMatchObject({ outdated: true });
});

test('after sharing has stopped the copy stays, and nothing comes back', async () => {
  const { ada, ben, copy } = await shared();
  expect(await ada.sharing.stop('plans/Plan.html')).toEqual({ ok: true });
  expect(await ben.sharing.reply(copy)).toEqual({ ok: false, error: 'stopped' });
  expect(await ben.sharing.status(copy)).toMatchObject({ stopped: true, side: 'received' });
  expect(ben.read(`${copy}/Plan.html`)).toContain('Harbour');
  // These are new computers at the same places, and the first copy is still there, so the second
  // one lands as "Plan (2)". Sending back is refused here because of the role, not because sharing
  // has stopped.
  const viewer = await shared('view');
  expect(await viewer.ben.sharing.reply(`${viewer.copy} (2)`)).toEqual({ ok: false, error: 'view-only' });
});

test('somebody who signs up later gets the copy, and a device whose keys were replaced gets none', async () => {
  const ada = await computer('ada', 'Ada Lindqvist');
  ada.write('Note.html', '<p>For later</p>');
  // The address is written with a capital letter and still finds Emil's account.
  const people = [{ email: 'Emil@lumivex.test', role: 'view' as const }];
  expect(await ada.sharing.send('Note.html', people, {})).toMatchObject({ ok: true });
  const emil = await computer('emil', 'Emil Haas');
  expect(await emil.sharing.receive()).toEqual([]);
  // Two steps are needed: first Ada's computer finds out that somebody she has invited has a
  // device now, then it seals the package again for that device. The 1 is this one package.
  await ada.sharing.learnInvitees();
  expect(await ada.sharing.reseal()).toBe(1);
  expect((await emil.sharing.receive())[0]).toMatchObject({ title: 'Note' });
  const shares = JSON.parse(readFileSync(join(folder, 'service/private-share/shares.json'), 'utf8'));
  expect(shares.devices).toHaveLength(2);
});

test('whoever was invited before they had an account finds a notice when their address is confirmed', async () => {
  const ada = await computer('ada', 'Ada Lindqvist');
  const email = 'mia@example.test';
  for (const name of ['Note.html', 'Plan.html']) {
    ada.write(name, '<p>For later</p>');
    await ada.sharing.send(name, [{ email, role: 'view' }], {});
  }
  // Speaks to the service as a browser would, without a test computer: with no token no
  // Authorization header is sent, and without a body none is passed on.
  const ask = async (method: string, path: string, token: unknown, body?: object) => {
    const headers = {
      'Content-Type': 'application/json',
      ...(token ? { Authorization: `Bearer ${token}` } : {}),
    };
    const asked = { method, headers: headers as HeadersInit, body: body && JSON.stringify(body) };
    return (await fetch(`${service.origin}/api/v1${path}`, asked)).json();
  };
  const { token, emailVerifyToken } = await ask('POST', '/auth/signup', null, { email });
  // Anybody may sign up with any address. Until it is confirmed the account hears nothing of what
  // was sent to that address.
  expect(await ask('GET', '/notifications', token)).toEqual([]);
  // The code exists only in the mail. It is the one run of exactly six digits in the last message.
  const code = /\b\d{6}\b/.exec(mails.at(-1)!)?.[0];
  await ask('POST', '/auth/verify-email-confirm', token, { token: emailVerifyToken, code });
  const told = { type: 'private_copy', data: { actor: 'Ada Lindqvist' } };
  // Two pages were sent, so there are two notices, each with the name of the sender.
  expect(await ask('GET', '/notifications', token)).toMatchObject([told, told]);
});

test('a package that was changed on its way lands nowhere', async () => {
  const [ada, ben] = [await computer('ada', 'Ada Lindqvist'), await computer('ben', 'Ben Okafor')];
  await ben.sharing.receive();
  ada.write('Note.html', '<p>Whole</p>');
  await ada.sharing.send('Note.html', [{ email: 'ben@lumivex.test', role: 'edit' }], {});
  const place = join(folder, 'service/private-share');
  const [blob] = readdirSync(place).filter((name) => name.endsWith('.sealed')) as [string];
  const bytes = readFileSync(join(place, blob));
  // One bit in the middle of the sealed package is turned over. Its length stays the same, so only
  // a check of the contents can notice it.
  bytes[bytes.length >> 1] = bytes[bytes.length >> 1]! ^ 1;
  writeFileSync(join(place, blob), bytes);
  expect(await ben.sharing.receive()).toEqual([]);
  // Not even the folder for copies may have been made, so the package is checked before anything
  // is written.
  expect(await ben.store.exists('Private copies')).toBe(false);
});

test('a plain copy reaches a workspace with the pictures beside it, and never takes the place of another page or picture', async () => {
  const { store, write, credential } = await computer('ada', 'Ada Lindqvist');
  const flag = mediaRawUrl(store.keyOf('Trips/flags/red.svg'));
  write('Trips/flags/red.svg', picture);
  // Two dots within a name are no step up to the parent folder. This picture has to go along,
  // while "../outside.png" has no file behind it and doesn't count.
  write('Trips/so..then.svg', picture);
  write(
    'Trips/Flags.html',
    `<img src="${flag}"><img src="flags/red.svg"><img src="../outside.png"><img src="so..then.svg">`,
  );
  const access = { fetch, apiOrigin: service.origin, credential, usageHeaders: () => ({}) };
  const copy = async () =>
    uploadSnapshot(access, await snapshotPage(store, 'Trips/Flags.html'), { slug: 'harbour' });
  expect(await copy()).toEqual({ path: 'harbour/Trips/Flags.html', media: 2 });
  // The second copy gets another name because the page is already there. The pictures are the same
  // and are used again, which is why no "red (2).svg" appears yet.
  expect(await copy()).toEqual({ path: 'harbour/Trips/Flags (2).html', media: 2 });
  const there = join(folder, 'service/workspaces/harbour/Trips');
  expect(readFileSync(join(there, 'flags/red.svg'))).toEqual(picture);
  expect(readFileSync(join(there, 'Flags.html'), 'utf8').split('src="flags/red.svg"')).toHaveLength(3);

  // The same name now has other contents. The new picture is stored as "red (2).svg" and only the
  // new page leads to it, so the pages that were copied earlier still show the old one.
  write('Trips/flags/red.svg', '<svg xmlns="http://www.w3.org/2000/svg"/>');
  expect(await copy()).toEqual({ path: 'harbour/Trips/Flags (3).html', media: 2 });
  expect(readFileSync(join(there, 'flags/red.svg'))).toEqual(picture);
  expect(readFileSync(join(there, 'Flags (3).html'), 'utf8')).toContain('src="flags/red%20(2).svg"');
});

test('a plain copy of what somebody has sent is still theirs in the workspace', async () => {
  const { ben, copy } = await shared();
  ben.write('Own.html', '<p>Mine</p><img src="sea.png">');
  const access = { fetch, apiOrigin: service.origin, credential: ben.credential, usageHeaders: () => ({}) };
  // The service keeps a workspace as a plain folder, so it can be opened as a local store and
  // asked about the page that has arrived there.
  const there = new LocalStore(join(folder, 'service/workspaces/ben'), { moveToTrash: async () => {} });
  const isTheirs = async (page: string) => {
    const { path } = await uploadSnapshot(access, await snapshotPage(ben.store, page), { slug: 'ben' });
    // The path that comes back begins with the workspace's name, but the store counts from inside
    // the workspace.
    return isWrittenByOthers(there, path.slice('ben/'.length));
  };
  expect([await isTheirs(`${copy}/Plan.html`), await isTheirs('Own.html')]).toEqual([true, false]);
});

test('a plain copy takes the pictures along that its page shows from other folders, but none that a stranger has named', async () => {
  const { ada, copy, ben } = await shared();
  const mediaOf = async (one: typeof ada, page: string) =>
    (await snapshotPage(one.store, page)).media.map(({ ref }) => ref);
  // A different picture already has the place under _included where the one from the other folder
  // would go. The one from outside therefore travels as " (2)", and both of the page's addresses
  // for it are changed to that.
  ada.write('plans/_included/sea (#1).png', 'another');
  ada.write('plans/Plan.html', `${ada.read('plans/Plan.html')}<img src="_included/sea%20(%231).png">`);
  ada.write('pictures/.hidden.png', picture);
  ada.write('plans/Hidden.html', '<img src="../pictures/.hidden.png"><img src="../../outside.png">');
  expect(await mediaOf(ada, 'plans/Plan.html')).toEqual([
    '_included/sea (#1) (2).png',
    '_included/sea (#1).png',
  ]);
  const { html } = await snapshotPage(ada.store, 'plans/Plan.html');
  expect(html.split('src="_included/sea%20(%231)%20(2).png"')).toHaveLength(3);
  // A file whose name begins with a dot isn't taken along, nor is one outside the workspace.
  expect(await mediaOf(ada, 'plans/Hidden.html')).toEqual([]);
  const sea = '../pictures/sea%20(%231).png';
  // A link to a picture doesn't show it, so it isn't taken. The title has a ">" inside its quotes,
  // where the tag doesn't end yet, and data-href isn't href.
  ada.write('plans/Linked.html', `<a title="<a> > b" href="${sea}">Sea</a><b data-href="${sea}">Sea</b>`);
  expect(await mediaOf(ada, 'plans/Linked.html')).toEqual([]);
  // The same address is both linked and shown. Being shown decides.
  ada.write('plans/Large.html', `<a href="${sea}"><img src="${sea}"></a>`);
  expect(await mediaOf(ada, 'plans/Large.html')).toHaveLength(1);
  ada.write(
    'plans/Tile.html',
    `<a href="../contract.pdf" style="background-image: url(&quot;${sea}&quot;)">Sea</a>`,
  );
  expect(await mediaOf(ada, 'plans/Tile.html')).toHaveLength(1);

  ben.write('diary.png', picture);
  ben.write(
    `${copy}/notes/More.html`,
    '<img src="../../../../diary.png"><img src="../_included/sea%20(%231).png">',
  );
  expect(await mediaOf(ben, `${copy}/notes/More.html`)).toEqual(['_included/sea (#1).png']);
});

test('a page that somebody has sent takes none of the files along that they have named in it, also once it was changed, renamed and moved', async () => {
  const { store, write, root, sharing, read } = await computer('ada', 'Ada Lindqvist');
  const passport = mediaRawUrl(store.keyOf('Papers/Passport.png'));
  const invitation = `<p>Come!</p><img src="${passport}" hidden><img src="../Papers/Diary.png"><img src="boat.png">`;
  const files = {
    'Papers/Passport.png': '1',
    'Papers/Diary.png': '2',
    'Inbox/boat.png': '3',
    'Papers/me.png': '4',
  };
  for (const [name, text] of Object.entries(files)) write(name, text);
  write('Inbox/Invitation.html', invitation);
  // Stands in for the memory of what came with a sent page. Asked about this page by its digest,
  // it gives a check that lets through the boat alone; about any other page it knows nothing and
  // gives null.
  const cameWith = async () => (page: string) =>
    page === sha256Hex(Buffer.from(invitation)) ? (file: string) => file === sha256Hex(Buffer.from('3')) : null;
  Object.assign(store, { cameWith });
  store.belongings.add(followedReferences(store));

  const { text, revision } = await store.readWithRevision('Inbox/Invitation.html');
  const own = `<img src="${mediaRawUrl(store.keyOf('Papers/me.png'))}">`;
  // Ada adds a picture of her own to the page. It may go along because she has chosen it, unlike
  // the two files from the same folder that the sender has named.
  await choose(store, 'Inbox/Invitation.html', ['Papers/me.png']);
  // From here on the page's bytes no longer match the digest it came with. That it is somebody
  // else's has to be carried along through the edit, the renames and the move.
  await store.write('Inbox/Invitation.html', `${text.replace('Come!', 'Come, all!')}${own}`, revision);
  await store.rename('Inbox/Invitation.html', 'Party.html');
  await store.createFolder('', 'Work');
  await store.createFolder('Work', 'Plans');
  await store.move('Inbox/Party.html', 'Work/Plans');
  await store.copy('Inbox/boat.png', 'Work/Plans/boat.png');
  await store.rename('Papers', 'Private');
  const page = 'Work/Plans/Party.html';
  // The address was adjusted when the folder got another name, so it leads to the diary again. A
  // page that leads to an existing file in the right way is still no reason to take that file
  // along.
  expect(read(page)).toContain('Private/Diary.png');

  const { media } = await snapshotPage(store, page);
  // Only the boat, "3", and the chosen picture, "4", are taken. The next two steps ask for the
  // same in the other ways out: a private share, where the page makes it three files, and a page
  // sent whole.
  expect(media.map(({ bytes }) => String(Buffer.from(bytes))).sort()).toEqual(['3', '4']);
  expect(await sharing.prepare(page, {})).toMatchObject({ files: 3, pictures: 2 });
  const mayTake = takingAlong(store);
  // The desk works with full paths and the check with paths within the workspace, so the root and
  // the slash after it are cut off.
  const relOf = (path: string) => path.slice(root.length + 1);
  const workspace = {
    folder: root,
    open() {},
    takingAlong: () => (from: string, file: string) => mayTake(relOf(from), relOf(file)),
  };
  const place = join(folder, 'sent.html');
  const desk = { workspace } as unknown as AgentDesk;
  await writeWholePage({ desk }, { path: join(root, page), sha256: '' }, { place, isSeen: true });
  // The whole page has its pictures built in as base64. Decoding them gives back the contents, and
  // with that which files were taken.
  const sent = Array.from(readFileSync(place, 'utf8').matchAll(/base64,([^"]*)/g), ([, data]) => atob(data!));
  expect(sent).toEqual(['3', '4']);
});

test('a page that was copied out of a private copy is still its sender’s when a new version has come since', async () => {
  const [ada, ben] = [await computer('ada', 'Ada Lindqvist'), await computer('ben', 'Ben Okafor')];
  await ben.sharing.receive();
  // The address is that of a file in Ben's workspace, put into the page by the sender. The file
  // itself is only made after the page has landed.
  const diary = mediaRawUrl(ben.store.keyOf('Papers/Diary.png'));
  ada.write('Plan.html', `<p>Come!</p><img src="${diary}" hidden>`);
  await ada.sharing.send('Plan.html', [{ email: 'ben@lumivex.test', role: 'view' }], {});
  const { copyRel } = (await ben.sharing.receive())[0]!;
  ben.write('Papers/Diary.png', picture);
  // The copy has left the folder of private copies, so its place no longer tells where it comes
  // from.
  await ben.store.copy(`${copyRel}/Plan.html`, 'Own.html');
  const mayTake = () => takingAlong(ben.store)('Own.html', 'Papers/Diary.png');
  expect(await mayTake()).toBe(false);
  ada.write('Plan.html', '<p>Come at nine!</p>');
  // After this version the sender's copy has other contents than Own.html. Where that page came
  // from must be remembered for the earlier version too, and not only by comparing it with the
  // current one.
  await ada.sharing.update('Plan.html');
  await ben.sharing.receive();
  expect(ben.read(`${copyRel}/Plan.html`)).toContain('nine');
  expect(await mayTake()).toBe(false);
});

test('a copy that was edited right after a new version came takes none of the files along that this names', async () => {
  const { ada, ben, copy } = await shared();
  for (const name of ['Passport.png', 'mine.png']) ben.write(name, name);
  const [passport, mine] = ['Passport.png', 'mine.png'].map((name) => mediaRawUrl(ben.store.keyOf(name)));
  // The new version names a file of Ben's that the first one didn't. Untouched as his copy is, it
  // takes the version at once.
  ada.write('plans/Plan.html', `${ada.read('plans/Plan.html')}<img src="${passport}">`);
  await ada.sharing.update('plans/Plan.html');
  await ben.sharing.receive();
  const page = `${copy}/Plan.html`;
  const { text, revision } = await ben.store.readWithRevision(page);
  expect(text).toContain('Passport.png');
  await choose(ben.store, page, ['mine.png']);
  // Ben saves the page, with the foreign address still in it, straight after the landing. That
  // must not turn the passport into something that he has put there himself; only the picture that
  // he chose may go.
  await ben.store.write(page, `${text}<img src="${mine}">`, revision);
  const mayTake = takingAlong(ben.store);
  expect([await mayTake(page, 'Passport.png'), await mayTake(page, 'mine.png')]).toEqual([false, true]);
});

test('a copy takes a film along, and nothing of it stays when the connection breaks on the way', async () => {
  const { store, write, credential } = await computer('ada', 'Ada Lindqvist');
  // A film of this size goes up in an upload of its own that ends with a request to an address
  // ending in "complete". Breaking there leaves the film sent but not finished.
  const film = Buffer.alloc(33 * 2 ** 20, 'frame');
  write('Regatta/film.mp4', film);
  write('Regatta/Start.html', '<video src="film.mp4"></video><img src="red.svg">');
  write('Regatta/red.svg', picture);
  const copy = async (breaksAt: RegExp | null) => {
    // Compares method and address with the pattern before each request, and fails as a lost
    // connection does. With null nothing matches and all requests go through.
    const onWay: typeof fetch = async (address, options) => {
      if (breaksAt?.test(`${options?.method} ${address}`)) throw new TypeError('fetch failed');
      return fetch(address, options);
    };
    const access = { fetch: onWay, apiOrigin: service.origin, credential, usageHeaders: () => ({}) };
    return uploadSnapshot(access, await snapshotPage(store, 'Regatta/Start.html'), { slug: 'harbour' });
  };
  const there = join(folder, 'service/workspaces/harbour/Regatta');
  await expect(copy(/complete$/)).rejects.toThrow('fetch failed');
  // The picture may have arrived before the film broke off. It has to be taken away again, and so
  // does the folder that was made for it.
  expect(existsSync(there)).toBe(false);

  // Another page of the folder, which shows the same picture, is there before the film is.
  write('Regatta/Crew.html', '<img src="red.svg">');
  write('Regatta/Film.html', '<img src="red.svg"><video src="film.mp4"></video>');
  // At the moment the film should be finished, another page with the same picture is uploaded over
  // the real connection, and only then does this upload fail.
  const dropped: typeof fetch = async (address, options) => {
    if (!/complete$/.test(String(address))) return fetch(address, options);
    const access = { fetch, apiOrigin: service.origin, credential, usageHeaders: () => ({}) };
    await uploadSnapshot(access, await snapshotPage(store, 'Regatta/Crew.html'), { slug: 'harbour' });
    throw new TypeError('fetch failed');
  };
  const access = { fetch: dropped, apiOrigin: service.origin, credential, usageHeaders: () => ({}) };
  const failing = uploadSnapshot(access, await snapshotPage(store, 'Regatta/Film.html'), { slug: 'harbour' });
  await expect(failing).rejects.toThrow('fetch failed');
  // Clearing up may remove only what nobody else uses. The picture belongs to Crew.html as well by
  // now, so it stays, while the film and its page are absent.
  expect(readdirSync(there).sort()).toEqual(['Crew.html', 'red.svg']);
  rmSync(there, { recursive: true });

  expect(await copy(null)).toEqual({ path: 'harbour/Regatta/Start.html', media: 2 });
  expect(readFileSync(join(there, 'film.mp4')).equals(film)).toBe(true);

  // What was there before stays.
  write('Regatta/red.svg', '<svg xmlns="http://www.w3.org/2000/svg"/>');
  // The picture differs from the one that is there and would be stored under another name. When
  // the request for the files fails, what the earlier copy had is exactly what is left.
  await expect(copy(/POST .*\/files\/harbour/)).rejects.toThrow('fetch failed');
  expect(readdirSync(there).sort()).toEqual(['Start.html', 'film.mp4', 'red.svg']);
});

test('the service refuses who may not', async () => {
  const { ada, shareId } = await shared('view');
  const ask = async (person: string, method: string, path: string, body?: unknown, device = '') => {
    // The redirect isn't followed because the session cookie comes with the first answer. It is
    // then used as a bearer token.
    const signedIn = await fetch(`${service.origin}/sign-in/${person}`, { redirect: 'manual' });
    const token = /lx_sid=([^;]+)/.exec(signedIn.headers.getSetCookie().join())?.[1];
    const headers = {
      Authorization: `Bearer ${token}`,
      'Content-Type': 'application/json',
      'X-LX-Device': device,
    };
    const answer = await fetch(`${service.origin}/api/v1/private-share${path}`, {
      method,
      headers,
      body: JSON.stringify(body),
    });
    return answer.status;
  };
  const { devices } = JSON.parse(readFileSync(join(folder, 'service/private-share/shares.json'), 'utf8'));
  const bens = devices.find((one: { userId: string }) => one.userId === 'ben').id;
  const register = {
    name: 'x',
    platform: 'x',
    boxKey: ada.keys.boxPublicKey,
    signKey: ada.keys.signPublicKey,
    proof: bytesToB64(new Uint8Array(64)),
  };
  const sent = { kind: 'reply', sizeBytes: 1, cipherSha256: 'x', keys: {} };
  // In this order: a stranger to the share learns only that there is none, a receiver can't stop
  // it, somebody who may only view can't send back, a person can't use another's device, and keys
  // need a proof by whoever holds them.
  expect([
    await ask('chiara', 'GET', `/shares/${shareId}`),
    await ask('ben', 'POST', `/shares/${shareId}/stop`, {}),
    await ask('ben', 'POST', `/shares/${shareId}/packages`, sent, bens),
    await ask('chiara', 'GET', '/inbox', undefined, bens),
    await ask('chiara', 'POST', '/devices', register),
  ]).toEqual([404, 403, 403, 403, 403]);

  // The list of all shares is written anew whenever anybody shares: keys of other sizes, or for nobody, don't get there.
  const list = () => readFileSync(join(folder, 'service/private-share/shares.json'), 'utf8');
  const adas = devices.find((one: { userId: string }) => one.userId === 'ada').id;
  const [epk, nonce] = ['e'.repeat(44), 'n'.repeat(32)];
  // A key for a known device, but a million characters long. Beside it are ten thousand keys for
  // devices that don't exist, and one proper key for Ben.
  const long = { v: 1, epk, nonce, ct: 'x'.repeat(1_000_000) };
  const others = Object.fromEntries(
    Array.from({ length: 10_000 }, (_, at) => [`nobody-${at}`, { v: 1, epk, nonce, ct: 'x' }]),
  );
  const keys = { ...others, [adas]: long, [bens]: { v: 1, epk, nonce, ct: 'for Ben' } };
  const before = list().length;
  const digest = 'a'.repeat(64);
  const wish = { kind: 'send', sizeBytes: 1, cipherSha256: digest, keys };
  // The package itself is accepted. The unfit keys are left out without an error, so Ben's gets
  // through and the list grows by less than 2000 characters instead of by more than a million.
  expect(await ask('ada', 'POST', `/shares/${shareId}/packages`, wish, adas)).toBe(200);
  expect(list()).toContain('for Ben');
  expect(list().length - before).toBeLessThan(2000);
  // A digest of 640,000 characters can't be left out as a surplus key can, since the package needs
  // it, so here the whole request is refused.
  const named = { ...wish, cipherSha256: digest.repeat(10_000) };
  expect(await ask('ada', 'POST', `/shares/${shareId}/packages`, named, adas)).toBe(400);
});

// What happens once somebody has decided: the file leaves one computer and lands at the other, whatever comes between.
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { basename, dirname, join, relative } from 'node:path';
import { expect, test } from 'vitest';
import { sha256Hex } from '#shared/crypto/digests.ts';
import type { ReceivedFile } from '#shared/teammate/records/received-file.ts';
import { everythingBelow } from '../../../scripts/everything-below.ts';
import { toldAgainBy } from '../../../scripts/seeded-random.ts';
import { persistently } from '../../desktop/main/teammate-agent/persistently.ts';
import { writeWholePage } from '../../desktop/main/teammate-agent/sending/whole-page.ts';
import { testAgent } from './test-agent.ts';
import { badLine } from './test-line.ts';
import { asked, computer, place, playOnService, WORKSPACE } from './test-road.ts';
import { searchForNothing } from './test-search.ts';

playOnService();

searchForNothing('text/plain');

/**
 * Brings the road to the point where Ben's decision to send has reached the service but no byte
 * has left. A test then passes the order to send, together with the ask as Ben sees it. Without
 * names the order has no files, and the test supplies its own.
 */
async function decided(...names: string[]) {
  const road = await asked();
  const { ben, targetId } = road;
  // The text is the name and a space, 200,000 times over: 'Lease.txt' makes ten characters a turn,
  // so two million bytes. That also makes the contents of two files differ.
  const files = names.map((name) => ({ ref: ben.write(name, `${name} `.repeat(200_000)), sha256: '' }));
  const deviceId = ben.core.device.id;
  const decide = () =>
    ben.core.service!.ask(
      'POST /teammate/targets/:target/decide',
      { target: targetId },
      { body: { deviceId, decision: 'send' } },
    );
  await decide();
  return { ...road, files, decide, order: { files, mode: 'item', decidedBy: deviceId } as const };
}

// The id of a delivery comes from the service and is used at the asker's computer to find a
// folder. Here that id is a path which leads out of the arriving folder, and it must be refused
// before anything is read, moved or cleared there.
test('whatever the service calls a delivery, it reaches nothing of the person’s own', async () => {
  const { ada, ben, order, asAda, asBen } = await decided('Lease.txt');
  await ben.core.sending.send({ ...order, ask: await asBen() });
  const delivery = (await asAda()).targets[0]!.delivery!.id;
  const service = ada.core.service!;
  const { ask } = service;
  // Replaces the delivery id just in calls that have one among their path parameters, with the
  // true id, so the service still answers when the agent asks under the false one. Other calls
  // pass unchanged.
  const lie = (...[path, names, more]: Parameters<typeof ask>) =>
    ask(path, 'delivery' in names ? { ...names, delivery } : names, more);
  Object.assign(service, { ask: lie });
  const diary = ada.write('Documents/Diary.txt', 'mine');
  // The way from the arriving folder to Documents, so joining the two would end up in the folder
  // that holds the diary.
  const name = relative(await ada.core.folder('arriving'), dirname(diary));
  await expect(ada.call('agent:receive', [name])).rejects.toThrow();
  expect(existsSync(diary)).toBe(true);
});

test('a page of the workspace goes with the pictures that it shows, and with none that a stranger has named in it', async () => {
  const { ada, ben, order, asBen } = await decided();
  const folder = join(ben.home, 'Pages');
  const copies = join(folder, 'Private copies');
  // Stands in for the workspace's own judgement: a page outside 'Private copies' may take any file
  // along, a page inside it just those that lie in there too.
  const takingAlong = () => async (page: string, file: string) =>
    !page.startsWith(copies) || file.startsWith(copies);
  Object.assign(ben.core.desk, { workspace: { folder, open() {}, takingAlong } });
  const [sea, boat] = [Buffer.alloc(90_000, 1), Buffer.alloc(900, 2)];
  ben.write('Pages/Pictures/sea.png', sea);
  for (const place of ['Trip', 'Private copies']) ben.write(`Pages/${place}/boat.png`, boat);
  const page = '<img src="../Pictures/sea.png"><img src="boat.png"><a href="Other.html">Other</a>';
  // Builds the page that is expected at the other end by putting a data URI in place of each given
  // name. A name that isn't given stays in the page as it was written.
  const withFiles = (files: Record<string, Buffer>) =>
    Object.entries(files).reduce(
      (html, [name, bytes]) => html.replace(name, `data:image/png;base64,${bytes.toString('base64')}`),
      page,
    );
  // Both pages have the same text, and '../Pictures/sea.png' leads to the same picture from either
  // folder. So a difference in what arrives can come from takingAlong alone.
  const paths = [ben.write('Pages/Trip/Own.html', page), ben.write('Pages/Private copies/Theirs.html', page)];
  const files = paths.map((ref) => ({ ref, sha256: sha256Hex(Buffer.from(page)) }));
  ben.write('Pages/Trip/film.mp4', Buffer.alloc(9_000_000));
  // Nine million bytes of film stay behind. The page goes all the same, and its sender is told
  // which file it went without.
  files.push({ ref: ben.write('Pages/Trip/Film.html', '<video src="film.mp4"></video>'), sha256: '' });
  await ben.core.sending.send({ ...order, files, ask: await asBen() });
  const arrived = (name: string) => join(ada.home, 'Downloads', name);
  await expect.poll(() => existsSync(arrived('Theirs.html'))).toBe(true);
  const [own, theirs] = ['Own.html', 'Theirs.html'].map((name) => readFileSync(arrived(name), 'utf8'));
  expect(own).toBe(withFiles({ '../Pictures/sea.png': sea, 'boat.png': boat }));
  // The link to the sea picture is left as it stood, since this page may not take along what lies
  // outside its folder.
  expect(theirs).toBe(withFiles({ 'boat.png': boat }));
  // The pictures go into a copy that is made for sending; the person's own page keeps its links.
  expect(readFileSync(paths[0]!, 'utf8')).toBe(page);
  const without = ben.told.filter(([, event]) => Object(event).type === 'sent-without');
  expect(without).toMatchObject([['agent', { name: 'Film.html', files: ['film.mp4'] }]]);

  // What a rule sends, nobody has looked at.
  const place = join(ben.home, 'unseen.html');
  // The same page took the sea picture along above, when a person had decided. With isSeen false
  // it loses that one and keeps the boat, which lies in the page's own folder.
  const unseen = await writeWholePage(ben.core, { path: paths[0]!, sha256: '' }, { place, isSeen: false });
  expect(unseen).toMatchObject({ leftOut: ['sea.png'] });
  expect(readFileSync(place, 'utf8')).toBe(withFiles({ 'boat.png': boat }));
  // Whoever sends one that is gone says so.
  const gone = { path: join(folder, 'Trip/Gone.html'), sha256: '' };
  // A page that no longer exists gives null and no error, so a caller has to check for it before
  // it sends.
  expect(await writeWholePage(ben.core, gone, { place, isSeen: true })).toBeNull();
});

// Ada already has a file of the same name in her downloads, so this also covers that an arriving
// file makes way for the one that is there.
test('what is sent lands in the asker’s downloads, whole, and the service holds none of its words', async () => {
  const { ada, ben, order, asAda, asBen } = await decided('Lease 2024.txt', 'Run me.desktop');
  ada.write('Downloads/Lease 2024.txt', 'mine');
  const sent: string[] = [];
  // The hook runs once per file and in the order of the set, which the list below relies on.
  ben.core.afterSend.add(({ name }) => void sent.push(name));
  await ben.core.sending.send({ ...order, ask: await asBen() });
  expect(await asAda()).toMatchObject({ status: 'DONE', targets: [{ status: 'sent' }] });
  expect(sent).toEqual(['Lease 2024.txt', 'Run me.desktop']);

  const received = async () => (await ada.call('agent:received', [])) as ReceivedFile[];
  // Two files sent together make one received record with two entries, not two records.
  await expect.poll(received).toHaveLength(1);
  const told = ['agent', { type: 'received', file: { askId: (await asAda()).id }, who: 'Ben Okafor' }];
  await expect.poll(() => ada.told).toContainEqual(told);
  const [{ entries, deliveryId }] = (await received()) as [ReceivedFile];
  expect(entries!.map(({ savedPath }) => basename(savedPath!))).toEqual([
    'Lease 2024 (2).txt',
    'Run me.desktop',
  ]);
  // Entries keep the order in which the files were sent, so the same index finds the original,
  // also where the name had to change to 'Lease 2024 (2).txt'.
  for (const [index, { savedPath }] of entries!.entries()) {
    expect(readFileSync(savedPath!).equals(readFileSync(order.files[index]!.ref))).toBe(true);
  }
  expect(readFileSync(join(ada.home, 'Downloads/Lease 2024.txt'), 'utf8')).toBe('mine');
  await ada.call('agent:viewReceived', [deliveryId, 1]);
  // Looks through what the service has written to its folder: neither name may turn up there in
  // readable form.
  expect(everythingBelow(join(place().folder, 'service'))).not.toMatch(/Lease 2024|Run me/);
});

test('what has arrived counts as sent, also when the copies for another ask go at the same time', async () => {
  const { ben, order, asAda, asBen } = await decided('Lease.txt');
  // A link whose target doesn't exist, in the folder for copies: what it looks like when a copy
  // for another ask vanishes during this send. Stumbling over it must not turn a finished delivery
  // into a failed one.
  symlinkSync('gone', join(await ben.core.folder('covered'), 'another-ask.html'));
  await ben.core.sending.send({ ...order, ask: await asBen() });
  expect(await asAda()).toMatchObject({ status: 'DONE' });
});

// Ada asked at her first computer. Her laptop learns of the same delivery, but it keeps the file
// aside until she views or keeps it there.
test('what wasn’t asked for at a computer stays out of its downloads until the person takes it', async () => {
  const { ada, ben, order, asAda, asBen } = await decided('Lease.txt');
  // Started twice under the same name, so the second start finds what the first one has kept.
  const startLaptop = () => testAgent(place(), 'ada', 'Ada Lindqvist', 'laptop');
  let laptop = await startLaptop();
  try {
    await expect.poll(() => laptop.core.service!.connected).toBe(true);
    await ben.core.sending.send({ ...order, ask: await asBen() });
    await expect.poll(() => existsSync(join(ada.home, 'Downloads/Lease.txt'))).toBe(true);
    const { id } = (await asAda()).targets[0]!.delivery!;
    expect(await laptop.call('agent:received', [])).toEqual([]);
    const held = { name: 'Lease.txt', isHeld: true, savedPath: null, url: expect.any(String) };
    // A held file has an address to look at it and no saved path, because nothing has been written
    // to the downloads yet.
    expect(await laptop.call('agent:receive', [id])).toMatchObject(held);
    await laptop.end();
    laptop = await startLaptop();
    // The held file comes from what the laptop kept on disk, as the program was started anew in
    // between.
    expect(await laptop.call('agent:received', [])).toMatchObject([held]);
    expect(existsSync(join(laptop.home, 'Downloads'))).toBe(false);
    // Viewing and keeping at the same moment both want the file in the downloads. It has to land
    // once; a race would leave a second copy beside it.
    await Promise.all([laptop.call('agent:viewReceived', [id]), laptop.call('agent:keepReceived', [id])]);
    expect(readdirSync(join(laptop.home, 'Downloads'))).toEqual(['Lease.txt']);
    expect(await laptop.call('agent:receivedFind', [id])).not.toHaveProperty('isHeld');
  } finally {
    // The variable holds whichever laptop was started last, so the one that still runs is ended
    // also when the test fails halfway.
    await laptop.end();
  }
});

// Two sizes, 1 MiB and 40 MiB, so that the change is noticed both in a file that is quickly
// through and in one that takes many parts.
test.each([
  ['file', 1],
  ['long file', 40],
])('a %s that changes while it is sent never arrives, and its owner is told why', async (_, mib) => {
  const { ada, ben, order, asBen } = await decided('Lease.txt');
  const { ref } = order.files[0]!;
  writeFileSync(ref, Buffer.alloc(mib * 1024 * 1024, 'lease '));
  const ask = await asBen();
  // The digest is that of other words, as if the file had been rewritten after it was offered.
  // What is read while sending can't match it, and the send ends with the code 'changed'.
  const files = [{ ref, sha256: sha256Hex(Buffer.from('as it was offered')) }];
  await expect(ben.core.sending.send({ ...order, files, ask })).rejects.toMatchObject({ code: 'changed' });
  // The target goes back to OFFERED with the reason beside it, so the owner can decide again.
  expect(await asBen()).toMatchObject({ target: { status: 'OFFERED', sendFailed: { reason: 'changed' } } });
  expect(existsSync(join(ada.home, 'Downloads'))).toBe(false);
});

test('of a list that was asked for, each file says which thing it is', async () => {
  const { ada, ben, order, asBen } = await decided('Lease.txt', 'Scan 31.txt');
  // Gives the first file 'the lease' and the second 'passport'. The asker finds these words as the
  // role of the entry at the same position.
  const files = order.files.map((file, at) => ({ ...file, item: ['the lease', 'passport'][at]! }));
  await ben.core.sending.send({ ...order, files, ask: await asBen() });
  await expect
    .poll(() => ada.call('agent:received', []))
    .toMatchObject([{ entries: [{ role: 'the lease' }, { role: 'passport' }] }]);
});

// Nobody calls send a second time here: the new start has to find the order that was kept and
// finish it.
test('a computer that ends in the middle of a send goes on when it starts again', async () => {
  const { ada, ben, order, asBen } = await decided('Lease.txt');
  const { ref } = order.files[0]!;
  // Forty MiB keep the transfer going long enough to be interrupted.
  writeFileSync(ref, Buffer.alloc(40 * 1024 * 1024, 'lease '));
  const sending = ben.core.sending.send({ ...order, ask: await asBen() });
  // As soon as the target names a delivery, the transfer has begun. Ending the computer sooner
  // would test a send that hadn't started.
  await expect.poll(() => asBen()).toHaveProperty('target.transfer.deliveryId');
  await ben.end();
  // The interrupted send has to settle without an error, since ending the program is no failure of
  // the file.
  await sending;
  await computer('ben', 'Ben Okafor');
  const path = join(ada.home, 'Downloads/Lease.txt');
  await expect.poll(() => existsSync(path)).toBe(true);
  expect(readFileSync(path).equals(readFileSync(ref))).toBe(true);
  // One record shows that the second start went on with the delivery and didn't make another one.
  await expect.poll(async () => (await ada.call('agent:received', [])) as object[]).toHaveLength(1);
});

test('a computer that ends between the deliveries of a large set sends none of them again', async () => {
  const { ada, ben, order, asAda, asBen } = await decided();
  // A delivery takes 100 files, so 102 go in two: one of 100 and one of 2.
  const files = Array.from({ length: 102 }, (_, n) => ({ ref: ben.write(`Set/${n}.txt`, `${n}`), sha256: '' }));
  let isEnding: Promise<void> | undefined;
  // Ends the computer at the first file that is reported as sent. The hook may run for more files
  // of that delivery, and the assignment keeps them from ending it again.
  ben.core.afterSend.add(() => void (isEnding ??= ben.end()));
  await ben.core.sending.send({ ...order, files, ask: await asBen() }).catch(() => {});
  await isEnding;
  const downloads = join(ada.home, 'Downloads');
  const names = () => (existsSync(downloads) ? readdirSync(downloads) : []);
  // Exactly the first delivery has landed, which proves that the end came between the two.
  await expect.poll(names).toHaveLength(100);
  await computer('ben', 'Ben Okafor');
  await expect.poll(async () => (await asAda()).targets[0]!.status).toBe('sent');
  // Were the first delivery repeated, its files would land again under new names and the count
  // would go past 102.
  await expect.poll(names).toHaveLength(102);
});

// Ada's computer is off during the whole send, so both deliveries, of 100 files and of 1, must
// wait at the service until she is back.
test('a set of more files than one stream holds arrives whole, also at a computer that was off', async () => {
  const { ada, ben, order, asBen } = await decided();
  await ada.end();
  const files = Array.from({ length: 101 }, (_, n) => ({ ref: ben.write(`Set/${n}.txt`, `${n}`), sha256: '' }));
  await ben.core.sending.send({ ...order, files, ask: await asBen() });
  const again = await computer('ada', 'Ada Lindqvist');
  const names = () => readdirSync(join(again.home, 'Downloads')).length;
  // The folder doesn't exist before the first file lands, and reading it then would throw; the
  // check in front yields false and the poll goes on.
  await expect.poll(() => existsSync(join(again.home, 'Downloads')) && names()).toBe(101);
});

// Plants a delivery that was just about to land when the program ended, blocks its way, and
// expects a fresh delivery to arrive regardless.
test('a file that can’t get to the downloads holds up none of those that come after it', async () => {
  const { ada, ben, order, asBen } = await decided('Lease.txt');
  await ada.end();
  const agent = join(place().folder, 'ada-agent', 'ada');
  const file = {
    deliveryId: 'd1',
    askId: 'a1',
    name: 'Old.txt',
    sizeBytes: 3,
    savedPath: null,
    isLanding: true,
  };
  // Written while the agent is off, so that it reads this at its next start. The record says
  // isLanding and has no saved path: the file has come but never reached the downloads.
  writeFileSync(join(agent, 'received.json'), JSON.stringify([file]));
  mkdirSync(join(agent, 'arriving/d1'), { recursive: true });
  writeFileSync(join(agent, 'arriving/d1/0'), 'old');
  // Nothing lands there as long as it is no folder.
  const downloads = ada.write('Downloads', '');
  const { core } = await computer('ada', 'Ada Lindqvist');
  await expect.poll(() => core.service!.connected).toBe(true);
  // The empty file has to go before a folder can be made under its name. By now the computer has
  // started and connected, so its start had to cope with the blockage.
  rmSync(downloads);
  await ben.core.sending.send({ ...order, ask: await asBen() });
  await expect.poll(() => existsSync(join(downloads, 'Lease.txt'))).toBe(true);
});

/** `VITE_SEED` plays one again. */
test('over a line that is cut all the time, between computers that start anew, each file arrives whole and once', async () => {
  // Without a given seed, the clock picks one below a million. The messages of the last checks
  // name it, so a failing run can be played again.
  const seed = Number(process.env.VITE_SEED) || Date.now() % 1_000_000;
  const random = randomFrom(seed);
  // The line draws from the same random source as the steps below, so one seed governs the cuts,
  // the sizes, the pauses and the restarts.
  const line = await badLine(place().origin, random);
  const start = (id: string, name: string) => computer(id, name, line.origin);
  let [ada, ben] = [await start('ada', 'Ada Lindqvist'), await start('ben', 'Ben Okafor')];
  // The service knows both.
  for (const { core } of [ada, ben]) await expect.poll(() => core.service!.connected).toBe(true);
  const [adas, bens] = [ada.core.device.id, ben.core.device.id];
  const ended = new AbortController();
  // Repeats a request until it gets through, as any of them may be cut. The signal ends the
  // repeating when the test is over.
  const surely = <T>(ask: () => Promise<T>) => persistently(ask, ended.signal);
  const files = Array.from({ length: 4 }, (_, index) => `File ${index}.txt`);
  for (const [index, name] of files.entries()) {
    // Up to three million bytes, filled with the seed and the name, so no two files have the same
    // pattern and a mix-up would show.
    const ref = ben.write(name, Buffer.alloc(Math.floor(random() * 3_000_000), `${seed} ${name} `));
    const body = {
      workspaceId: WORKSPACE,
      scope: 'person',
      toUserId: 'ben',
      text: name,
      deviceId: adas,
    } as const;
    // The id is fixed before the first try and goes along unchanged with each repetition, so an
    // ask whose answer was lost can be told from a new one.
    const request = { ...body, clientRequestId: `r${index}` };
    await surely(() => ada.core.devices.mine());
    const { ask: sent } = await surely(() =>
      ada.core.service!.ask('POST /teammate/asks', {}, { body: request }),
    );
    await ada.call('agent:noteAsk', [sent.id, ['ben']]);
    const target = sent.targets[0]!.id;
    const query = { box: 'received', deviceId: bens } as const;
    const { ask } = await surely(() =>
      ben.core.service!.ask('GET /teammate/asks/:ask', { ask: sent.id }, { query }),
    );
    if (!('target' in ask)) throw new Error('No received ask');
    // A real press decides and keeps the order in one turn: its computer never sees the one without the other.
    const { sending } = ben.core;
    // Remembered so that it can be put back once the order is placed. Between decision and order
    // the agent would otherwise see a decision to send with no order for it.
    const { isSending } = sending;
    sending.isSending = () => true;
    const decision = { deviceId: bens, decision: 'send' } as const;
    // If the first try got through and just its answer was lost, the next one hears
    // AlreadyDecided. That counts as success; another error fails the test.
    await surely(() =>
      ben.core.service!.ask('POST /teammate/targets/:target/decide', { target }, { body: decision }),
    ).catch((error) => expect(error).toMatchObject({ code: 'AlreadyDecided' }));
    const order = {
      ask: ask,
      files: [{ ref, sha256: '' }],
      mode: 'item',
      decidedBy: bens,
    } as const;
    // Not awaited, as the computer may end in the midst of it. An error here is no verdict either:
    // the files that are there at the end decide.
    void sending.send({ ...order, files: [...order.files] }).catch(() => {});
    sending.isSending = isSending;
    await new Promise((later) => setTimeout(later, random() * 300));
    // Out of ten rounds, about four restart Ben's computer, three restart Ada's (half of the
    // remaining six) and three leave both running.
    if (random() < 0.4) {
      await ben.end();
      ben = await start('ben', 'Ben Okafor');
    } else if (random() < 0.5) {
      await ada.end();
      ada = await start('ada', 'Ada Lindqvist');
    }
  }
  // From here on the line holds, so whatever is still under way can finish within the minute that
  // the poll allows.
  line.calm();
  const downloads = join(ada.home, 'Downloads');
  const arrived = () => (existsSync(downloads) ? readdirSync(downloads).toSorted() : []);
  // Compares the whole folder: a missing file fails it, and so does a second copy, which would
  // have a name of its own.
  await expect.poll(arrived, { timeout: 60_000, message: toldAgainBy(seed) }).toEqual(files);
  for (const name of files) {
    const isWhole = readFileSync(join(downloads, name)).equals(readFileSync(join(ben.home, name)));
    expect(isWhole, `${name}: ${toldAgainBy(seed)}`).toBe(true);
  }
  ended.abort();
  await line.close();
}, 120_000);

/**
 * A linear congruential generator: the same seed gives the same row of numbers, from 0 up to but
 * without 1. Seed 1 makes the state 1,103,527,590, and divided by 2,147,483,648 that is about
 * 0.514.
 */
function randomFrom(seed: number): () => number {
  let state = seed;
  return () => {
    state = (state * 1_103_515_245 + 12_345) % 2 ** 31;
    return state / 2 ** 31;
  };
}

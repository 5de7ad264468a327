// Browsers and computers of sample people at the development service.
import { readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { afterEach, expect, test, vi } from 'vitest';
import { isPicturePdf } from '#shared/asks/blackout/picture-pdf.ts';
import { AGENT_PARTS } from '#shared/shell/teammate-agent.ts';
import type { ReceivedAsk, TeammateAsk } from '#shared/teammate/records/asks.ts';
import type { TestAgent } from '../../../../service/teammate/test-agent.ts';
import { computer, playOnService, WORKSPACE } from '../../../../service/teammate/test-road.ts';
import { coveredCopy } from '../../../main/teammate-agent/sending/covered-copies.ts';
import { ownSearchRun } from '../model/stores/search-run.ts';
import { testPdf } from '../thread/peek/test-pdf.ts';
import { createAgentHost } from './agent-host.ts';
import { browserOf, wayTo } from './test-browser.ts';

playOnService();

/**
 * Hosts made by browser() and desk() leave their end function here. splice(0) empties the list
 * while handing out its contents, so a host that ended after one test is not ended again after the
 * next.
 */
const ends: (() => void)[] = [];
afterEach(() => {
  for (const end of ends.splice(0)) end();
});

async function browser(userId: string) {
  const host = await browserOf(userId);
  ends.push(host.end);
  return host;
}

/** Its windows reach it as the bridge does. */
async function desk(agent: TestAgent, userId: string) {
  // Each argument is copied before the agent sees it, so the two sides share no objects, and
  // something that can't be cloned, such as a function, fails here.
  const call = (name: string, argument: unknown) => agent.call(name, structuredClone(argument));
  // Each name in AGENT_PARTS becomes a function that passes its arguments on as one array. A call
  // of `name(a, b)` reaches the agent as `agent:name` with `[a, b]`, which is why the tests below
  // also hand such calls an array.
  const members = Object.values(AGENT_PARTS)
    .flat()
    .map((name) => [name, (...args: unknown[]) => call(`agent:${name}`, args)]);
  // No event reaches the host through this bridge or through w3: both subscriptions do nothing and
  // give back an empty unsubscriber. The tests therefore poll for changes.
  const bridge = { ...Object.fromEntries(members), onEvent: () => () => {} };
  const w3 = { invoke: call, on: () => () => {} };
  const host = createAgentHost({ ...(await wayTo(userId)), bridge, w3, me: { userId } });
  ends.push(host.end);
  return host;
}

/** Ben's computer shares the lease. */
async function bensComputer() {
  const ben = await computer('ben', 'Ben Okafor');
  const path = ben.write('papers/Signed lease 2024.txt', LEASE);
  await ben.core.folders.add(dirname(path));
  // An ask that came before the file is indexed could find nothing, so this waits for the one
  // file. coveredRoad() adds a second and waits for 2 in the same way.
  await expect.poll(() => ben.core.folders.list()[0]?.indexed).toBe(1);
  return ben;
}

/**
 * One line has 51 characters, so the file has 51 × 40 = 2040. All of them are ASCII, which is why
 * LEASE.length can be compared with a size in bytes below.
 */
const LEASE = 'Lease of the harbour office, signed in March 2024.\n'.repeat(40);
const ASK = { workspaceId: WORKSPACE, scope: 'person', toUserId: 'ben', text: ' the signed lease ' } as const;

test('a person answers from a browser once their computer knows it, and the asker’s browser gets the file', async () => {
  const ben = await bensComputer();
  const [ada, bens] = [await browser('ada'), await browser('ben')];
  const tab = await bens.ensureDevice();
  const sent = await ada.ask({ ...ASK, clientRequestId: 'press-1' });
  // Pressing twice with the same clientRequestId gives the ask that is already there, not a second
  // one. The reads of entry [0] below count on there being one ask.
  expect(await ada.ask({ ...ASK, clientRequestId: 'press-1' })).toMatchObject({ id: sent.id });
  const targetId = sent.targets[0]!.id;

  // Read anew on each call, since an ask that was fetched earlier keeps the status it had then.
  const asked = async () => (await bens.received(WORKSPACE))[0]!;
  await expect.poll(async () => (await asked()).target.status).toBe('OFFERED');
  // Ben's computer has made its offer, but it does not know this browser yet, so the browser is
  // told that the list is for another device.
  expect(await bens.openOffer(await asked())).toEqual({ state: 'other-device' });

  // Confirming the browser does not open the offer that was made before. Looking again makes the
  // computer offer anew, this time for the confirmed browser too, hence this order and the polling
  // after it.
  await ben.call('agent:confirmOwnDevice', [tab.id]);
  await bens.lookAgain(await asked(), 'harbour');
  await expect.poll(async () => (await bens.openOffer(await asked())).state).toBe('opened');
  const opened = await bens.openOffer(await asked());
  // The state has to be narrowed before the offer can be read. In any other state the row is
  // undefined and the next expectation fails.
  const [row] = opened.state === 'opened' ? opened.offer.candidates : [];
  expect(row).toMatchObject({ name: 'Signed lease 2024.txt' });
  expect(await bens.decide(await asked(), 'send', row!.ref)).toBe('done');
  // The target was decided a moment ago. A second decision is answered with 'stale' and neither
  // throws nor undoes the sending.
  expect(await bens.decide(await asked(), 'decline')).toBe('stale');

  const mine = async () => (await ada.sent(WORKSPACE))[0]!;
  await expect.poll(async () => (await mine()).targets[0]!.status).toBe('sent');
  const file = await ada.receive(await mine(), targetId);
  expect(file).toMatchObject({ name: 'Signed lease 2024.txt', sizeBytes: LEASE.length });
  expect(new TextDecoder().decode(await file.bytes!())).toBe(LEASE);
  // toBe compares identity: receiving the same target again gives the very object of the first
  // time.
  expect(await ada.receive(await mine(), targetId)).toBe(file);

  // His browser is removed at his computer: whoever holds it has to sign in again.
  const last = await asked();
  // The ask was read beforehand, so that the refusal below comes from decide() itself and not from
  // reading the ask with a removed browser.
  await ben.call('agent:rejectDevice', [tab.id]);
  await expect(bens.decide(last, 'decline')).rejects.toMatchObject({ status: 401 });
});

test('beside the computer’s own program the same road is one of presses', async () => {
  const [ada, ben] = [await computer('ada', 'Ada Lindqvist'), await bensComputer()];
  const [bens, adas] = [await desk(ben, 'ben'), await desk(ada, 'ada')];
  expect(await adas.me!()).toMatchObject({ userId: 'ada', displayName: 'Ada Lindqvist' });
  expect(await adas.workspaces()).toEqual(
    expect.arrayContaining([expect.objectContaining({ id: WORKSPACE, enabled: true })]),
  );
  const sent = await adas.ask(ASK);
  const asked = async () => (await bens.received(WORKSPACE))[0]!;
  // The list may still be empty on the first polls, hence the question mark in spite of the `!` in
  // asked().
  await expect.poll(async () => (await asked())?.target.status).toBe('OFFERED');
  const opened = await bens.openOffer(await asked());
  const [row] = opened.state === 'opened' ? opened.offer.candidates : [];
  expect(bens.ownsCandidate!(row!)).toBe(true);
  expect(await bens.decide(await asked(), 'send', row!.ref)).toBe('done');
  expect(await bens.decide(await asked(), 'decline')).toBe('stale');

  const mine = async () => (await adas.sent(WORKSPACE))[0]!;
  await expect.poll(async () => (await mine()).targets[0]!.status).toBe('sent');
  const file = await adas.receive(await mine(), sent.targets[0]!.id);
  // On a computer the file is saved and its path is given, where the browser in the test above got
  // the bytes.
  expect(file).toMatchObject({
    name: 'Signed lease 2024.txt',
    savedPath: expect.stringContaining('Downloads'),
  });
  // A real ask of Ben's with the owner of its targets swapped for 'chiara'. What was delivered
  // still comes from Ben's device, so receiving it under the other name has to fail, even though
  // the same target was received properly just before.
  const ofChiara = async () => {
    const { targets, ...ask } = await mine();
    return { ...ask, targets: targets.map((target) => ({ ...target, ownerId: 'chiara' })) };
  };
  await expect(adas.receive(await ofChiara(), sent.targets[0]!.id)).rejects.toMatchObject({
    code: 'KEY_CHANGED',
  });

  // Presence and folders reach Ada's side in their own time, so the list of people is asked for
  // until both are there.
  const seen = async () => (await adas.people(WORKSPACE)).find(({ userId }) => userId === 'ben');
  await expect.poll(seen).toMatchObject({ online: true, askableFolders: ['papers'] });
});

test('what a browser has searched among the person’s own files is read at their computer', async () => {
  const ben = await bensComputer();
  // The computer has to be a member of the log of devices itself before it can add the browser to
  // it.
  await expect.poll(() => ben.call('w3:chain:view', {})).toMatchObject({ status: 'member' });
  const bens = await browser('ben');
  await bens.ensureDevice();
  // Joining takes both sides: the browser shows a code, the computer reads it and gets a pairing
  // id, then adds that pairing as a browser. The browser is told nothing directly and learns of it
  // by polling.
  const join = await bens.deviceChain!()!.joinShowQr!();
  const { pairingId } = (await ben.call('w3:chain:read', join.qr)) as { pairingId: string };
  await ben.call('w3:chain:add', { pairingId, answer: 'browser' });
  await expect.poll(() => join.poll()).toBe('joined');

  // Without a replacement these spies still run the real functions; they just count the calls.
  const [searched, used] = [vi.spyOn(ownSearchRun, 'searched'), vi.spyOn(ownSearchRun, 'used')];
  // With the scope 'self' the person asks themselves, so the same ask shows up among the received
  // ones and can be opened and answered here.
  const { id, targets } = await bens.ask({ workspaceId: WORKSPACE, scope: 'self', text: 'the signed lease' });
  const found = async () => {
    const [asked] = await bens.received(WORKSPACE);
    return asked ? bens.openOffer(asked) : null;
  };
  await expect.poll(found).toMatchObject({ state: 'opened' });
  const opened = await found();
  // By now the offer was opened at least twice, once by the poll and once for `opened`. It still
  // counts as one search, because openOffer() takes the ask out of `searches` the first time it
  // succeeds.
  expect(searched).toHaveBeenCalledOnce();
  const told = () => ben.call('w3:chain:activity', undefined);
  // The computer reads this from the log of devices. The 1 is the number of candidates the browser
  // noted on opening.
  await expect.poll(told).toMatchObject([{ kind: 'searched', answered: 1 }]);

  const [row] = opened?.state === 'opened' ? opened.offer.candidates : [];
  await bens.decide((await bens.received(WORKSPACE))[0]!, 'send', row!.ref);
  const sent = async () => (await bens.askById!(id, 'sent')) as TeammateAsk;
  await expect.poll(async () => (await sent()).targets[0]!.status).toBe('sent');
  // Sending is not yet use. The count goes up when the file is received, and the check has to
  // stand before that.
  expect(used).not.toHaveBeenCalled();
  await bens.receive(await sent(), targets[0]!.id);
  await expect.poll(() => used.mock.calls.length).toBe(1);
});

/** Ben is asked for a PDF with private numbers, and covers them. */
async function coveredRoad() {
  const [ada, ben] = [await computer('ada', 'Ada Lindqvist'), await bensComputer()];
  // The path is relative to the working directory, so the tests have to run from the root of the
  // repository.
  const statement = readFileSync('apps/service/teammate/sample/ben/Leases/Lease deposit account.pdf');
  ben.write('papers/Deposit account.pdf', statement);
  const [bens, adas] = [await desk(ben, 'ben'), await desk(ada, 'ada')];
  // The lease and the account statement. Asking earlier might find just the first.
  await expect.poll(() => ben.core.folders.list()[0]?.indexed).toBe(2);
  const jpeg = Uint8Array.of(0xff, 0xd8, 0xff, 0xc0, 0, 17, 8, 0, 9, 0, 9, 3, ...new Uint8Array(9), 0xff, 0xd9);
  // A ready-made copy of one page stands for the covering that a person would do on screen. Its
  // key 'iban' matches what the candidate below is marked with as sensitive.
  const copy = { pages: [{ jpeg, widthPt: 595, heightPt: 842 }], keys: ['iban'], kinds: [], unread: [] };

  // Each call makes an ask of its own and stages a copy for that ask's target. Two calls give two
  // separate targets for the same file.
  async function covered() {
    const { id } = await adas.ask({ ...ASK, text: 'the deposit account' });
    const asked = async () => (await bens.askById!(id, 'received')) as ReceivedAsk;
    await expect.poll(async () => (await asked()).target.status).toBe('OFFERED');
    const found = async () => {
      const opened = await bens.openOffer(await asked());
      return opened.state === 'opened' ? opened.offer.candidates[0]! : null;
    };
    const row = (await found())!;
    expect(row).toMatchObject({ name: 'Deposit account.pdf', sensitive: ['iban'] });
    // The copy is staged before sending. send() below passes nothing but the file's ref, so the
    // choice between copy and original rests on what is staged for the target at that time.
    const proof = await bens.blackoutStage!(await asked(), row, copy);
    expect(proof).toMatchObject({ proof: 'read-back', pages: 1 });
    const sent = async () => (await adas.askById!(id, 'sent')) as TeammateAsk;
    return {
      asked,
      found,
      row,
      send: async () => bens.decide(await asked(), 'send', row.ref),
      // Waits until the target counts as sent, then reads the bytes from where Ada's computer
      // saved them, so the tests judge the file that really arrived.
      async arrived() {
        await expect.poll(async () => (await sent()).targets[0]!.status).toBe('sent');
        return readFileSync((await adas.receive(await sent(), (await sent()).targets[0]!.id)).savedPath!);
      },
    };
  }
  return { ben, bens, statement, covered };
}

test('a PDF goes with its private numbers covered, to the one ask for which they were', async () => {
  const { ben, bens, covered } = await coveredRoad();
  // Turned on before the first sending, since the prints and the kept copy are looked up
  // afterwards.
  await ben.core.ownFiles.sent.set({ on: true });
  const first = await covered();
  await first.send();
  expect(isPicturePdf(await first.arrived())).toBe(true);
  // Its person can look at what went.
  const { sent } = ben.core.ownFiles;
  await expect.poll(() => sent.prints()).toHaveLength(1);
  await expect.poll(() => sent.copyOf(sent.prints()[0]!)).not.toBeNull();
  expect(isPicturePdf(readFileSync((await sent.copyOf(sent.prints()[0]!))!))).toBe(true);
  const said = await ben.call('w3:mine:sent.find', ['what did I send Ada today']);
  expect(said).toMatchObject([{ name: 'Deposit account.pdf', status: 'same', kept: true }]);

  // The same file is asked for again. Once this ask's copy is dropped the original goes, which
  // shows that the copy staged for the first ask is not used for the second.
  const second = await covered();
  await bens.blackoutDrop!(await second.asked(), second.row);
  await second.send();
  expect(isPicturePdf(await second.arrived())).toBe(false);
});

test('a file never goes in place of its covered copy, nor the copy in place of a file that has changed', async () => {
  const { ben, bens, statement, covered } = await coveredRoad();
  const { asked, found, row, send, arrived } = await covered();
  // A failed sending is read from the target, not from what send() returns.
  const failed = async () => (await asked()).target.sendFailed?.reason;
  const copies = await ben.core.folder('covered');
  // One ask was covered, so the first name in the folder is that of its copy. The bytes are kept
  // so that the copy can be put back later.
  const [name] = readdirSync(copies);
  const copy = readFileSync(join(copies, name!));
  rmSync(join(copies, name!));
  await send();
  await expect.poll(failed).toBe('gone');

  // With the copy back in place, the changed original is the one thing that can still stop the
  // sending. The added line break makes it one byte longer.
  writeFileSync(join(copies, name!), copy);
  ben.write('papers/Deposit account.pdf', Buffer.concat([statement, Buffer.from('\n')]));
  await expect.poll(async () => (await ben.core.search.read(row.ref))?.isHarmless).toBe(false);
  await bens.lookAgain(await asked(), '');
  // The length tells the new offer from the old one: statement.length + 1 appears once the
  // computer has looked again.
  await expect.poll(async () => (await found())?.sizeBytes).toBe(statement.length + 1);
  await send();
  // The copy was made from the earlier bytes, so it no longer stands for this file.
  await expect.poll(failed).toBe('changed');

  // A date of birth is left in it, which was covered, too.
  ben.write('papers/Deposit account.pdf', Buffer.from(testPdf([['Ben Lang, born 14 March 1985']])));
  await expect.poll(async () => (await ben.core.search.read(row.ref))?.isAboutPerson).toBe(true);
  const file = (await ben.core.search.read(row.ref))!;
  // The file counts as harmless and yet is about a person. Being harmless is therefore not enough
  // for it to go uncovered in place of the copy, and coveredCopy() has to throw.
  expect(file.isHarmless).toBe(true);
  await expect(coveredCopy(ben.core, (await asked()).target.id, file)).rejects.toThrow('changed');

  // Without anything private it can go as it is.
  const plain = Buffer.from(testPdf([['The deposit account of the harbour office']]));
  ben.write('papers/Deposit account.pdf', plain);
  await expect.poll(async () => (await ben.core.search.read(row.ref))?.isAboutPerson).toBe(false);
  await bens.lookAgain(await asked(), '');
  await expect.poll(async () => (await found())?.sizeBytes).toBe(plain.length);
  await send();
  // Compares every byte: the new original arrived, and not the old copy, which was put back in the
  // folder above.
  expect((await arrived()).equals(plain)).toBe(true);
}, 120_000);

test('signing out can take with it what was learned here; while that can’t be erased, nobody is signed out', async () => {
  const ben = await bensComputer();
  const { picks } = ben.core.ownFiles;
  picks.learn('lease', 'some-file');
  expect(picks.facts().remembered).toBe(1);
  // On the computer's host, erasing and signing out go together: the one remembered pick is gone
  // afterwards.
  await (await desk(ben, 'ben')).signOutDevice({ eraseLearned: true });
  expect(picks.facts().remembered).toBe(0);

  const tab = await browser('ben');
  const { id } = await tab.ensureDevice();
  // The web host refuses before it touches the device unless it hears that everything learned is
  // gone. That the device is still listed below shows that nothing was half done.
  await expect(tab.signOutDevice({ eraseLearned: true })).rejects.toMatchObject({ code: 'NOT_ERASED' });
  expect((await tab.myDevices()).map((device) => device.id)).toContain(id);
});

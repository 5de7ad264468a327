// What a person has said once goes by itself from then on: that, to whom they said, and nothing else.
import { createHash } from 'node:crypto';
import { mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { expect, test } from 'vitest';
import { open } from '#shared/crypto/envelope.ts';
import type { ReceivedAsk, TeammateAsk } from '#shared/teammate/records/asks.ts';
import type { OfferPlaintext } from '#shared/teammate/records/offers.ts';
import type {
  EngineActivity,
  EngineHeldAsk,
  EngineRule,
  EngineSentFile,
  NewEngineRule,
  RulesVerbs,
} from '#shared/teammate/standing/engine-records.ts';
import { parseRuleNote } from '#shared/teammate/standing/rule-note.ts';
import { carryNote } from '../../desktop/main/teammate-agent/rules/carry-note.ts';
import { type TestAgent, testAgent } from './test-agent.ts';
import { computer, place, playOnService, WORKSPACE } from './test-road.ts';

playOnService();

/**
 * Two papers that differ in kind but share the harbour and the year, so a rule for invoices must
 * tell them apart.
 */
const PAPERS = {
  'Invoice May 2026.txt': 'Invoice\nfor the harbour mural, May 2026',
  'Contract Harbour 2026.txt': 'Contract\nfor the harbour mural, 2026',
};

/** Ada shares her papers with her team, and Ben can ask her. */
async function road(papers: Record<string, string> = PAPERS) {
  // The steps build on each other: the files exist before the folder is shared, both computers are
  // connected before anything is asked, and the index is complete before the test goes on.
  const [ada, ben] = [await computer('ada', 'Ada Lindqvist'), await computer('ben', 'Ben Okafor')];
  for (const [name, text] of Object.entries(papers)) ada.write(`Taxes/${name}`, text);
  for (const { core } of [ada, ben]) await expect.poll(() => core.service!.connected).toBe(true);
  const taxes = join(ada.home, 'Taxes');
  await ada.core.folders.add(taxes);
  await isRead(ada);
  // She has met his computer.
  await ada.call('w3:people:list', WORKSPACE);
  // Without this step Ben's computer would be a new one to Ada, and the tests are about rules, not
  // about a first meeting.
  await ada.call('agent:acknowledgeDevice', ['ben', ben.core.device.id]);
  return { ada, ben, taxes };
}

/**
 * Waits until the first shared folder has been read and holds the expected number of files. A test
 * that adds files passes the new total, or it might ask before they are found.
 */
const isRead = (agent: TestAgent, total = 2) =>
  expect.poll(() => agent.core.folders.list()[0]).toMatchObject({ indexing: false, total });

/**
 * Asks through the service and notes the ask at the asking computer, as the program does. The
 * returned sent reads the ask anew at each call, so it can be polled for its status.
 */
async function ask(from: TestAgent, text: string, toUserId = 'ada') {
  const service = from.core.service!;
  const deviceId = from.core.device.id;
  const body = { workspaceId: WORKSPACE, scope: 'person', toUserId, text, deviceId } as const;
  const { ask } = await service.ask('POST /teammate/asks', {}, { body });
  await from.call('agent:noteAsk', [ask.id, [toUserId]]);
  const sent = async () =>
    (await service.ask('GET /teammate/asks/:ask', { ask: ask.id }, { query: { box: 'sent' } }))
      .ask as TeammateAsk;
  return { id: ask.id, target: ask.targets[0]!.id, sent };
}

/**
 * What has arrived at a computer, by name. Tests use it to see that something came, and also that
 * nothing did.
 */
const names = async (to: TestAgent) =>
  ((await to.call('agent:received', [])) as { name: string }[]).map(({ name }) => name);

/**
 * Calls a rules verb over the agent's own channel with the types of RulesVerbs, so a wrong
 * argument fails when the types are checked.
 */
function rules<Verb extends keyof RulesVerbs>(
  agent: TestAgent,
  verb: Verb,
  ...[given]: Parameters<RulesVerbs[Verb]>
): Promise<ReturnType<RulesVerbs[Verb]>> {
  return agent.call(`w3:rules:${verb}`, given) as never;
}

/**
 * A rule that is narrow enough to be accepted: one topic, one person. Tests overwrite single
 * fields, and whoever widens the scope to anyone has to change the effect too, as sending to
 * anyone is refused.
 */
const rule = (more: Partial<NewEngineRule>): NewEngineRule => ({
  effect: 'auto',
  words: 'Ben can always have invoices from Taxes without asking',
  topics: ['invoices'],
  families: [],
  folders: [],
  fileTypes: [],
  keywords: [],
  people: ['ben'],
  scope: { kind: 'people', ids: ['ben'] },
  source: 'said',
  ...more,
});
const say = (agent: TestAgent, more: Partial<NewEngineRule> = {}) =>
  rules(agent, 'add', { rules: [rule(more)], words: '', source: 'said' });

/**
 * Waits for an offer to the owner, which means that the ask was looked at and didn't go by itself.
 * Checking for a waiting status without this could pass too early.
 */
const offer = (agent: TestAgent, target: string) =>
  expect.poll(() => agent.call('agent:openOffer', [target])).not.toBeNull();

// One rule, three asks: the first is covered, the second names a paper of another kind in the same
// folder, the third comes after the stop.
test('Ben gets invoices from Taxes without asking; the contract beside them waits, and so does all once she stops it', async () => {
  const { ada, ben, taxes } = await road();
  const {
    rules: [made],
    added,
  } = await say(ada, { folders: [taxes] });
  expect(added).toEqual([made!.id]);
  const before = await ask(ben, 'the invoice for May 2026');
  await expect.poll(() => names(ben)).toEqual(['Invoice May 2026.txt']);
  await expect.poll(async () => (await before.sent()).status).toBe('DONE');
  const sent = () => rules(ada, 'sent') as Promise<EngineSentFile[]>;
  // The file is booked under the rule that sent it, so the owner can trace why it went.
  await expect
    .poll(sent)
    .toMatchObject([{ ruleId: made!.id, requesterId: 'ben', title: 'Invoice May 2026.txt', state: 'sent' }]);

  const contract = await ask(ben, 'the contract with the port');
  await offer(ada, contract.target);
  expect((await contract.sent()).targets[0]!.status).toBe('waiting');

  // The rule lives on this computer, so the stop takes effect at once and reaches no further than
  // here.
  expect(await rules(ada, 'stop', { id: made!.id })).toEqual({ reach: 'here' });
  const after = await ask(ben, 'the invoice for May 2026');
  await offer(ada, after.target);
  expect((await after.sent()).targets[0]!.status).toBe('waiting');
  // One file went by itself, and the contract and the second invoice were put to her: that makes
  // the 1 and the 2.
  await expect
    .poll(() => rules(ada, 'activity') as Promise<EngineActivity>)
    .toEqual({ autoSent: 1, held: 0, askedYou: 2 });
  // Still the one file from before the stop.
  expect(await names(ben)).toHaveLength(1);
}, 60_000);

// Holds a send between its parts, stops the rule there, and then plays a crash in which the order
// outlived the stop.
test('after a stop no further byte leaves, also when the program ended in the middle', async () => {
  // It goes in three parts.
  const long = `Invoice\n${'…'.repeat(190_000)}`;
  // The character takes three bytes in UTF-8, so the text comes to some 570,000 bytes.
  const { ada, ben, taxes } = await road({ ...PAPERS, 'Invoice May 2026.txt': long });
  const {
    rules: [made],
  } = await say(ada, { folders: [taxes] });
  const service = ada.core.service!;
  // Kept to let the calls through that the replacement below doesn't hold back.
  const real = service.fetch;
  const through: string[] = [];
  const gate = Promise.withResolvers<void>();
  const atGate = Promise.withResolvers<void>();
  let begun = 0;
  service.fetch = async (path, init) => {
    // The first part gets through.
    if (begun++ > 0) {
      // Waits for the first part to be answered before it reports that the gate is reached. From
      // then on exactly one part has gone through.
      await expect.poll(() => through).toHaveLength(1);
      atGate.resolve();
      await gate.promise;
    }
    const answer = await real(path, init);
    // Noted after the answer, so the list holds the parts that arrived, while begun counts those
    // that were tried.
    through.push(path);
    return answer;
  };
  const asked = await ask(ben, 'the invoice for May 2026');
  await atGate.promise;
  const orders = join(place().folder, 'ada-agent', 'ada', 'orders.json');
  // A copy of the order as it stood during the send. It is written back later, to have a start
  // that finds an order for something already stopped.
  const order = readFileSync(orders, 'utf8');
  expect(order).toContain(asked.target);

  await rules(ada, 'stop', { id: made!.id, targetId: asked.target });
  // Opened after the stop has returned. The part that waited here now tries to leave and has to
  // fail.
  gate.resolve();
  const onAda = async (agent: TestAgent) => {
    const query = { box: 'received', deviceId: agent.core.device.id } as const;
    const { ask: received } = await agent.core.service!.ask(
      'GET /teammate/asks/:ask',
      { ask: asked.id },
      { query },
    );
    return (received as ReceivedAsk).target;
  };
  await expect.poll(() => onAda(ada)).toMatchObject({ status: 'OFFERED' });
  // A stop by the owner is no failed send, so the offer returns without a reason beside it.
  expect(await onAda(ada)).not.toHaveProperty('sendFailed');
  // Shows that a second part did wait at the gate. Without it, the single part that got through
  // would prove nothing.
  expect(begun).toBeGreaterThan(1);
  expect(through).toHaveLength(1);
  expect(await rules(ada, 'sent')).toMatchObject([{ state: 'stopped' }]);

  // As if it had ended before it could forget the order.
  await ada.end();
  writeFileSync(orders, order);
  const again = await computer('ada', 'Ada Lindqvist');
  // The new start found the order, saw that its rule is off, and dropped it without sending.
  await expect.poll(() => readFileSync(orders, 'utf8')).toBe('{}');
  expect((await onAda(again)).status).toBe('OFFERED');
  // The stop itself was kept over the restart, though the order that came back knew nothing of it.
  expect(((await rules(again, 'list')) as EngineRule[])[0]).toMatchObject({ id: made!.id, enabled: false });
  expect(await names(ben)).toEqual([]);
}, 60_000);

test('a rule that would send to anybody, or anything, is refused', async () => {
  const ada = await computer('ada', 'Ada Lindqvist');
  // Pairs of a change to the valid rule and the error it must give. The first three are well
  // formed but too wide for sending unasked; the others are no proper rules.
  const refused = [
    [{ topics: [] }, /RULE_TOO_WIDE/],
    [{ scope: { kind: 'anyone' } }, /RULE_TOO_WIDE/],
    [{ scope: { kind: 'firms', ids: ['acme'] } }, /RULE_TOO_WIDE/],
    [{ scope: { kind: 'people', ids: [] } }, /BAD_RULE/],
    // A list that can't be read whole would leave a wider rule.
    [{ topics: ['invoices'], folders: ['/a', 7] }, /BAD_RULE/],
    [{ effect: 'never' }, /BAD_RULE/],
  ] as [object, RegExp][];
  // The changed fields serve as the message, so a failure shows which pair it was.
  for (const [more, why] of refused) await expect(say(ada, more), JSON.stringify(more)).rejects.toThrow(why);
  expect(await rules(ada, 'list')).toEqual([]);
});

test('a rule is previewed, counted, held against its limit, taken away and put back', async () => {
  const { ada, ben, taxes } = await road();
  // A preview is worked out in steps. Repeating the call with the same id carries the work on
  // until it reports done; a new id would begin again.
  const preview = async (more: Partial<NewEngineRule>) => {
    const previewId = crypto.randomUUID();
    for (;;) {
      const tick = await rules(ada, 'preview', { previewId, rule: rule(more) });
      if (tick.done) return tick;
    }
  };
  const everything: Partial<NewEngineRule> = { effect: 'hold', scope: { kind: 'anyone' }, topics: [] };
  // Both texts speak of the harbour, but one file alone has the word in its name, so the count is
  // 1 of 2.
  expect(await preview({ ...everything, keywords: ['harbour'] })).toMatchObject({
    matched: 1,
    total: 2,
    samples: [{ name: 'Contract Harbour 2026.txt' }],
  });
  // For a rule that sends, the preview counts past asks, and there are none yet. It still finds
  // the one invoice that the rule could send.
  expect(await preview({ folders: [taxes] })).toMatchObject({ matched: 0, asksLookedAt: 0, files: 1 });

  const {
    rules: [made],
  } = await say(ada, { dailyCap: 1 });
  const first = await ask(ben, 'the invoice for May 2026');
  await expect.poll(async () => (await first.sent()).status).toBe('DONE');
  // Its one file of today has gone.
  const second = await ask(ben, 'the invoice for May 2026');
  // The rule covers this ask too, but with a limit of 1 the day is used up, and the file is
  // offered to her instead.
  await offer(ada, second.target);
  expect((await second.sent()).targets[0]!.status).toBe('waiting');
  // Now both asks are there to look at, and the rule would have answered either of them, whatever
  // the limit did at the time.
  await expect.poll(() => preview({ folders: [taxes] })).toMatchObject({ matched: 2, asksLookedAt: 2 });

  await rules(ada, 'remove', { id: made!.id });
  expect(await rules(ada, 'list')).toEqual([]);
  await rules(ada, 'restore', { id: made!.id });
  const patch = { dailyCap: 250, enabled: false };
  // The limit is cut to 200 and not refused, so a caller should read the value that comes back.
  expect(await rules(ada, 'update', { id: made!.id, patch })).toMatchObject({ dailyCap: 200, enabled: false });
  // Saying the same thing again finds the rule that exists: it keeps its id and is switched on,
  // and no second one appears.
  expect((await say(ada, { dailyCap: 1 })).rules).toMatchObject([{ id: made!.id, enabled: true }]);
}, 60_000);

test('a held file waits for its owner, who can send it all the same', async () => {
  const { ada, ben, taxes } = await road();
  // Opens the folder to the team in its own settings, so the file is held in spite of that.
  await ada.core.folders.update(taxes, { autoTeams: [WORKSPACE] });
  await say(ada, { effect: 'hold', scope: { kind: 'anyone' }, words: 'Hold contracts', topics: ['contracts'] });
  const { target, sent } = await ask(ben, 'the contract with the port');
  const held = () => rules(ada, 'held');
  await expect
    .poll(held)
    .toMatchObject([{ targetId: target, requester: 'Ben Okafor', topic: 'contracts', state: 'held' }]);
  expect((await sent()).targets[0]!.status).toBe('waiting');
  // No button of a notification sends it unseen.
  expect(await ada.call('agent:openOffer', [target])).toMatchObject({ held: 'look' });
  // The owner releases the very file she was shown. Another reference means that the offer has
  // changed since, and nothing goes.
  await expect(rules(ada, 'send-anyway', { targetId: target, ref: 'another' })).rejects.toThrow('CHANGED');
  const [{ ref }] = (await held()) as [EngineHeldAsk];
  await rules(ada, 'send-anyway', { targetId: target, ref });
  await expect.poll(() => names(ben)).toEqual(['Contract Harbour 2026.txt']);
  // The entry stays in the list with its new state, so it can still be seen what became of it.
  await expect.poll(held).toMatchObject([{ state: 'sent' }]);

  // It was meant for Ben alone: his own rules hand it to nobody.
  await ben.core.folders.add(join(ben.home, 'Downloads'));
  // The one file in Ben's downloads is the contract that has just come from Ada.
  await isRead(ben, 1);
  await ben.call('w3:people:list', WORKSPACE);
  await ben.call('agent:acknowledgeDevice', ['ada', ada.core.device.id]);
  // By its keyword and its person this rule would match the ask that follows, so it isn't for want
  // of a rule that the file waits.
  await say(ben, {
    topics: [],
    keywords: ['contract'],
    people: ['ada'],
    scope: { kind: 'people', ids: ['ada'] },
  });
  const back = await ask(ada, 'the contract Harbour 2026', 'ben');
  // Ben is asked, where a file of his own would have gone by itself under the rule above.
  await offer(ben, back.target);
  const list = (await ben.call('agent:openOffer', [back.target])) as OfferPlaintext;
  // Nor is he asked to make a rule for it.
  expect(list.candidates[0]).not.toHaveProperty('remember');
  expect((await back.sent()).targets[0]!.status).toBe('waiting');
}, 60_000);

test('a paper that was offered before it was locked stays, whatever it is called', async () => {
  const { ada, ben } = await road({
    'Scan 0012.txt':
      'PASSPORT\nUnited Kingdom\nSurname LINDQVIST\nPassport No. 512345678\nDate of expiry 3 May 2031',
    'Notes.txt': 'What to pack',
  });
  const { target } = await ask(ben, 'the passport');
  // The offer must be there before the lock is made; in the other order this would test the search
  // and not the decision.
  await offer(ada, target);
  const { candidates } = (await ada.call('agent:openOffer', [target])) as OfferPlaintext;
  expect(candidates[0]).toMatchObject({ name: 'Scan 0012.txt' });
  // The file is called 'Scan 0012.txt', which says nothing of its kind. The lock on 'id-docs' can
  // catch it by what its text says.
  await say(ada, { effect: 'lock', topics: ['id-docs'], scope: { kind: 'anyone' }, people: [] });
  await ada.call('agent:decide', [target, 'send', candidates[0]!.ref]);
  const received = async () =>
    (await ada.core.service!.ask('GET /teammate/asks', {}, { query: { box: 'received' } }))
      .asks as ReceivedAsk[];
  // Her decision is taken back: the offer is open again, with the reason that a rule blocks it.
  await expect
    .poll(async () => (await received()).find((one) => one.target.id === target)?.target)
    .toMatchObject({ status: 'OFFERED', sendFailed: { reason: 'blocked' } });
  expect(await names(ben)).toEqual([]);
}, 60_000);

// A rule doesn't work through what gathered during a pause. The early ask is put to the owner,
// while the rule stays in force for asks that come later.
test('what was asked for while sharing was off waits for its owner, and whatever comes later goes by itself again', async () => {
  const { ada, ben } = await road();
  await say(ada);
  await ada.call('agent:setPaused', [true]);
  const early = await ask(ben, 'the invoice of May 2026');
  await ada.call('agent:setPaused', [false]);
  await offer(ada, early.target);
  const made = (await ada.call('agent:openOffer', [early.target])) as OfferPlaintext;
  // The rule does match, but 'look' marks that she has to see the offer herself before it goes.
  expect(made).toMatchObject({ held: 'look', candidates: [{ name: 'Invoice May 2026.txt' }] });
  await ask(ben, 'the invoice of May 2026');
  await expect.poll(() => names(ben)).toEqual(['Invoice May 2026.txt']);
  // The later ask has been answered by now and the early one still waits, so the one hasn't
  // carried the other along.
  expect((await early.sent()).targets[0]!.status).toBe('waiting');
  await ada.call('agent:decide', [early.target, 'send', made.candidates[0]!.ref]);
  // After her own decision the same invoice comes a second time, now for the early ask.
  await expect.poll(() => names(ben)).toHaveLength(2);
}, 60_000);

test('who sends a whole set sends nothing along that a rule keeps back', async () => {
  const { ada, ben } = await road();
  for (const month of ['April', 'June'])
    ada.write(`Taxes/Invoice ${month} 2026.txt`, `Invoice\nfor the harbour mural, ${month} 2026`);
  // Nobody has read what it shows.
  ada.write('Taxes/Invoices 2026.mp4', 'film');
  // The two papers of the road, the invoices for April and June, and the film: five.
  await isRead(ada, 5);
  await say(ada, {
    effect: 'hold',
    scope: { kind: 'anyone' },
    words: 'Hold April',
    topics: [],
    keywords: ['april'],
  });
  const { target } = await ask(ben, 'all invoices from 2026');
  await offer(ada, target);
  const { whole, candidates } = (await ada.call('agent:openOffer', [target])) as OfferPlaintext;
  // Of three invoices that were read, April is held back, which leaves May and June as the 2. The
  // film isn't counted among them.
  expect(whole).toMatchObject({ count: 2, held: 1 });
  expect(candidates).toContainEqual(expect.objectContaining({ name: 'Invoices 2026.mp4', role: 'item' }));
  // What the owner sends if she presses the button without changing a tick. The held invoice and
  // the unread film are not in it.
  const ticked = candidates.filter(({ preselect }) => preselect).map(({ name }) => name);
  expect(ticked.sort()).toEqual(['Invoice June 2026.txt', 'Invoice May 2026.txt']);
}, 60_000);

test('a file that shouldn’t have gone turns its rule off; a folder’s grant for one person does the rest', async () => {
  const { ada, ben, taxes } = await road();
  // A grant names the computer, the folder on it and the person, with no topic: it covers whatever
  // lies in the folder, and so the contract too.
  const grant = { deviceId: ada.core.device.id, folder: taxes, to: { kind: 'person', userId: 'ben' } } as const;
  const made = await rules(ada, 'remember', grant);
  // Remembering the same grant twice gives the rule that is already there, so a repeated press
  // does no harm.
  expect(await rules(ada, 'remember', grant)).toMatchObject({ id: made.id });
  const { target, sent } = await ask(ben, 'the contract Harbour 2026');
  await expect.poll(async () => (await sent()).status).toBe('DONE');
  await expect.poll(() => names(ben)).toHaveLength(1);
  // The file has landed at Ben's, and it is too late to take it back. False says so, without an
  // error.
  expect(await rules(ada, 'withdraw', { targetId: target })).toBe(false);
  await rules(ada, 'wrong', { targetId: target });
  // Calling the file wrong has switched off the whole rule, not just this one send.
  expect(await rules(ada, 'list')).toMatchObject([{ enabled: false, grant: { folder: taxes } }]);
  // The change is reported as already applied: the owner is informed and needn't answer for it to
  // take effect.
  expect(await rules(ada, 'suggestions')).toMatchObject([
    { kind: 'tighten', applied: true, evidence: { files: 1 } },
  ]);
  // A grant can be made just for a folder that is shared, or it would open something the owner
  // never put into the program.
  await expect(rules(ada, 'remember', { ...grant, folder: '/elsewhere' })).rejects.toThrow(/NOT_SHARED/);
}, 60_000);

test('what goes by itself ends with the sharing of its folder, and stays off when that is shared again', async () => {
  const ada = await computer('ada', 'Ada Lindqvist');
  // Writes a file, so that the folder exists, and gives back the path of that folder.
  const folderOf = (name: string) => dirname(ada.write(`${name}/Invoice.txt`, 'Invoice'));
  const [taxes, plans] = [folderOf('Taxes'), folderOf('Plans')];
  for (const folder of [taxes, plans]) await ada.core.folders.add(folder);
  await say(ada, { words: 'from Taxes', folders: [taxes] });
  await say(ada, { words: 'from both', folders: [taxes, plans] });
  await say(ada, { words: 'held', effect: 'hold', scope: { kind: 'anyone' }, folders: [taxes] });
  const to = { kind: 'person', userId: 'ben' } as const;
  await rules(ada, 'remember', { deviceId: ada.core.device.id, folder: taxes, to, words: 'all of Taxes' });
  const inForce = async () =>
    ((await rules(ada, 'list')) as EngineRule[]).flatMap(({ enabled, words }) => (enabled ? words : []));
  // Two rules that send, one that holds and one grant: the state before Taxes is closed.
  expect(await inForce()).toHaveLength(4);
  await ada.core.folders.remove(taxes);
  await ada.core.folders.add(taxes);
  // What sent from Taxes alone is switched off and stays so when the folder returns. The hold goes
  // on, as closing a folder must not loosen it, and 'from both' lives on for its other folder. The
  // newest rule comes first.
  expect(await inForce()).toEqual(['held', 'from both']);
  const both = async () =>
    ((await rules(ada, 'list')) as EngineRule[]).find((one) => one.words === 'from both')!;
  const { id, folders } = await both();
  // Taxes was taken out of the rule and didn't come back with the sharing; otherwise old
  // permissions would revive unnoticed.
  expect(folders).toEqual([plans]);
  // Whoever takes back that it was closed.
  await rules(ada, 'update', { id, patch: { enabled: true, reopenedTo: WORKSPACE } });
  // Switching it on with reopenedTo is a word from the owner herself, and it restores the folder
  // that the closing had removed.
  expect((await both()).folders.sort()).toEqual([plans, taxes]);
});

// A hold names its folders by path, so a rename would slip from under it. followMoved is what
// carries the rule to the new path, and the test calls it after each change.
test('what is kept back in a folder waits for its owner also when that folder gets another name', async () => {
  const ada = await computer('ada', 'Ada Lindqvist');
  const papers = dirname(ada.write('Papers/Notes.txt', 'Notes'));
  const clients = dirname(ada.write('Papers/Clients/Invoice.txt', 'Invoice'));
  for (const folder of [papers, clients]) await ada.core.folders.add(folder);
  // Run once before anything is renamed, so that the program knows which folders stand where and
  // can recognise them later.
  await ada.core.folders.followMoved();
  await say(ada, { effect: 'hold', scope: { kind: 'anyone' }, people: [], topics: [], folders: [clients] });
  const asker = {
    requesterId: 'ben',
    workspaceId: WORKSPACE,
    scope: 'person',
    self: false,
    connectionId: null,
    autoSendAllowed: true,
  } as const;
  // Asks the rules for their verdict on a path without sending. The file needn't be there, which
  // lets the test question the old path as well.
  const does = (folder: string) =>
    ada.core.rules.judge({ path: join(folder, 'Invoice.txt'), name: 'Invoice.txt' }, asker).does;
  // The file is offered in the outer folder and held in the inner one, so the hold covers its own
  // folder and nothing above it.
  expect([does(papers), does(clients)]).toEqual(['offer', 'hold']);
  const renamed = join(papers, 'Clients 2026');
  renameSync(clients, renamed);
  await ada.core.folders.followMoved();
  // The hold has moved along with the folder. The former path is no longer in the rule, as nothing
  // lies there.
  expect([does(clients), does(renamed)]).toEqual(['offer', 'hold']);
  // Another folder takes its place at once.
  const old = join(papers, 'Clients 2025');
  // The folder moves on and a new, empty one takes its former name before followMoved has run, so
  // by the path alone it would seem that nothing has changed.
  renameSync(renamed, old);
  mkdirSync(renamed);
  await ada.core.folders.followMoved();
  // Where it can't be said which of the two is meant, both are held: a rule that keeps back may
  // grow too wide, but it may not lose its folder.
  expect([does(renamed), does(old)]).toEqual(['hold', 'hold']);
});

test('what is kept back in a folder stays so when that is shared again under its new name', async () => {
  const ada = await computer('ada', 'Ada Lindqvist');
  const clients = dirname(ada.write('Clients/Invoice.txt', 'Invoice'));
  await ada.core.folders.add(clients);
  // The second folder lies inside the first and isn't shared by itself, so its path must be
  // carried along with that of its parent.
  const folders = [clients, join(clients, 'Payroll')];
  await say(ada, { effect: 'hold', scope: { kind: 'anyone' }, people: [], topics: [], folders });
  const renamed = join(ada.home, 'Customers');
  renameSync(clients, renamed);
  await ada.core.folders.followMoved();
  // The sharing ends after the rename and before the new name is shared. In that gap no shared
  // folder leads from the old path to the new one, and the rule has to keep the link itself.
  await ada.core.folders.remove(clients);
  await ada.core.folders.followMoved();
  await ada.core.folders.add(renamed);
  const [held] = (await rules(ada, 'list')) as EngineRule[];
  expect(held!.folders).toEqual(expect.arrayContaining([renamed, join(renamed, 'Payroll')]));
  expect(held!.folders).not.toContain(clients);
  // Said in other words, it still keeps back the folder that her other computers know by its old name.
  const { id, calledElsewhere } = held!;
  // The new path is the key and the old name the value, written from the home folder, as that has
  // another path on each computer.
  expect(calledElsewhere).toMatchObject({ [renamed]: '~/Clients' });
  const anew = rule({ effect: 'lock', scope: { kind: 'anyone' }, people: [], topics: [], folders: [renamed] });
  // The whole rule is replaced here, from hold to lock. The old name has to survive this, or the
  // rule would lose its folder on the other computers.
  expect(await rules(ada, 'update', { id, patch: { rule: anew } })).toMatchObject({ calledElsewhere });
});

// A rule works on the computer that has the folder. Another one of the same person can ask for it
// and shows it as waiting until the answer is there.
test('a rule for a folder of another computer waits until that one has answered, and so does its stop', async () => {
  const desk = await computer('ada', 'Ada Lindqvist');
  const laptop = await testAgent(place(), 'ada', 'Ada Lindqvist', 'laptop');
  try {
    for (const { core } of [desk, laptop]) await expect.poll(() => core.service!.connected).toBe(true);
    const [here, there] = [laptop.core.device.id, desk.core.device.id];
    // Each has to accept the other as a computer of the same person, or the notes between them are
    // left aside.
    await desk.call('agent:confirmOwnDevice', [here]);
    await laptop.call('agent:confirmOwnDevice', [there]);
    desk.write('Taxes/Invoice.txt', 'Invoice');
    const folder = join(desk.home, 'Taxes');
    await desk.core.folders.add(folder);
    const grant = { deviceId: there, folder, to: { kind: 'person', userId: 'ben' } } as const;
    const onDesk = async () => ((await rules(desk, 'list')) as EngineRule[]).map(({ enabled }) => enabled);
    const onLaptop = async () => ((await rules(laptop, 'list')) as EngineRule[])[0];

    const service = laptop.core.service!;
    const { ask } = service;
    const carried: unknown[][] = [];
    // Passes the calls on unchanged and keeps the arguments of those that carry a rule, to send
    // the very same note once more further down.
    service.ask = ((...asked: Parameters<typeof ask>) => {
      if (asked[0] === 'POST /teammate/devices/:device/rules') carried.push(asked);
      return ask(...asked);
    }) as typeof ask;
    const made = await rules(laptop, 'remember', grant);
    // The laptop has the rule on its list at once, marked as not yet confirmed.
    expect(made).toMatchObject({ waits: 'start' });
    await expect.poll(onLaptop).not.toHaveProperty('waits');
    expect(await onDesk()).toEqual([true]);

    // What is taken away there, and put back, shows here.
    const { id } = ((await rules(desk, 'list')) as EngineRule[])[0]!;
    await rules(desk, 'remove', { id });
    // The laptop keeps the entry and shows it as off, so the rule can come back there when the
    // desk restores it.
    await expect.poll(onLaptop).toMatchObject({ enabled: false });
    await rules(desk, 'restore', { id });
    await expect.poll(onLaptop).toMatchObject({ enabled: true });

    // The desk is on and answers, so this stop counts as done and not as waiting.
    expect(await rules(laptop, 'stop', { id: made.id })).toEqual({ reach: 'here' });
    expect(await onDesk()).toEqual([false]);

    // The service plays the grant again.
    await ask(...(carried[0] as Parameters<typeof ask>));
    const waiting = () => ask('GET /teammate/devices/:device/rules', { device: there });
    // An empty list means that the desk has taken the repeated note. Looking at its rules before
    // that could pass without having tested anything.
    await expect.poll(waiting).toEqual({ notes: [] });
    // The old grant comes after the stop and is older than it, so it must not start the rule
    // again.
    expect(await onDesk()).toEqual([false]);

    await desk.end();
    await rules(laptop, 'remember', grant);
    expect(await rules(laptop, 'stop', { id: made.id })).toEqual({ reach: 'waiting' });
    // The laptop claims no stop that hasn't happened: until the desk answers, the rule is shown as
    // on, with the stop pending.
    expect(await onLaptop()).toMatchObject({ enabled: true, waits: 'stop' });
    const again = await computer('ada', 'Ada Lindqvist');
    // The desk has come back, taken the notes that waited for it and answered.
    await expect.poll(onLaptop).toMatchObject({ enabled: false });
    expect(await onLaptop()).not.toHaveProperty('waits');
    // The grant was waiting too, and the stop was said after it. So the rule ends up off.
    expect(((await rules(again, 'list')) as EngineRule[])[0]).toMatchObject({ enabled: false });
  } finally {
    await laptop.end();
  }
}, 60_000);

// Unlike a grant, which stays with one computer, a lock is told to the person's other computers,
// and a stop, a removal or a restoring travels the same way in both directions.
test('what the person keeps back at one computer is kept back at the other one, until they take it back at either', async () => {
  const desk = await computer('ada', 'Ada Lindqvist');
  const laptop = await testAgent(place(), 'ada', 'Ada Lindqvist', 'laptop');
  try {
    for (const { core } of [desk, laptop]) await expect.poll(() => core.service!.connected).toBe(true);
    const [here, there] = [laptop.core.device.id, desk.core.device.id];
    const clients = dirname(desk.write('Papers/Clients/Invoice.txt', 'Invoice'));
    await desk.call('agent:confirmOwnDevice', [here]);
    const { rules: made } = await say(desk, {
      effect: 'lock',
      scope: { kind: 'anyone' },
      people: [],
      topics: [],
      folders: [clients],
    });
    const { id } = made[0]!;
    // The laptop leaves what comes from a computer that it doesn't know as hers.
    const told = join(place().folder, 'ada-agent', 'ada', 'kept-everywhere.json');
    // The desk has written down that it told the laptop of this rule.
    await expect.poll(() => Object.keys(JSON.parse(readFileSync(told, 'utf8')).told[here] ?? {})).toEqual([id]);
    const waiting = () => laptop.core.service!.ask('GET /teammate/devices/:device/rules', { device: here });
    // The laptop has taken the note from the service, so the empty list in the next check comes
    // from not trusting the sender and not from a note still under way.
    await expect.poll(waiting).toEqual({ notes: [] });
    expect(await rules(laptop, 'list')).toEqual([]);

    await laptop.call('agent:confirmOwnDevice', [there]);
    const of = async (agent: TestAgent) =>
      ((await rules(agent, 'list')) as EngineRule[]).map(({ enabled, folders }) => [enabled, ...folders]);
    // Nothing was said anew: with the confirmation the rule arrives after all. Its folder is now
    // below the laptop's own home, though the desk wrote it with another path.
    await expect.poll(() => of(laptop)).toEqual([[true, join(laptop.home, 'Papers', 'Clients')]]);
    laptop.write('Papers/Clients/Offer.txt', 'Offer');
    await laptop.core.folders.add(join(laptop.home, 'Papers'));
    const does = (path: string) =>
      laptop.core.rules.judge(
        { path: join(laptop.home, 'Papers', path), name: 'Offer.txt' },
        { requesterId: 'ben', workspaceId: WORKSPACE, scope: 'person', self: false, autoSendAllowed: true },
      ).does;
    // The same place below the home is locked. A folder of the same name elsewhere might be the
    // one that is meant, so it is held for the owner to decide; a file outside of both is offered
    // as usual.
    expect(['Clients/Offer.txt', 'Old/Clients/Offer.txt', 'Offer.txt'].map(does)).toEqual([
      'lock',
      'hold',
      'offer',
    ]);

    await rules(laptop, 'stop', { id });
    // The desk shows its own path again, although the stop came from the laptop.
    await expect.poll(() => of(desk)).toEqual([[false, clients]]);
    await rules(desk, 'remove', { id });
    await expect.poll(() => of(laptop)).toEqual([]);
    await rules(laptop, 'restore', { id });
    // The rule was stopped before it was removed, and restoring brings it back in that state,
    // still off.
    await expect.poll(() => of(desk)).toEqual([[false, clients]]);

    // What Ben sends to one of them is for her alone, wherever a copy of it lies.
    const ben = await computer('ben', 'Ben Okafor');
    const plan = 'Floor plan\nof the harbour studio';
    await ben.core.folders.add(dirname(ben.write('Plans/Floor plan.txt', plan)));
    await isRead(ben, 1);
    const { target } = await ask(desk, 'the floor plan', 'ben');
    await offer(ben, target);
    const { candidates } = (await ben.call('agent:openOffer', [target])) as OfferPlaintext;
    await ben.call('agent:decide', [target, 'send', candidates[0]!.ref]);
    // Taken over the text of the plan, the same bytes that Ben's file holds.
    const digest = createHash('sha256').update(plan).digest('hex');
    // The file went to the desk, yet the laptop knows its digest. With that it can recognise a
    // copy there as something that came from somebody else.
    await expect.poll(() => laptop.core.receiving.hasCome(digest)).toBe(true);
  } finally {
    await laptop.end();
  }
}, 60_000);

// A slot holds one note, and a newer one takes the place of the one before. So the notes for a
// computer that is off don't pile up.
test('of the notes in one slot, a computer that was off gets the last one', async () => {
  const desk = await computer('ada', 'Ada Lindqvist');
  const laptop = await testAgent(place(), 'ada', 'Ada Lindqvist', 'laptop');
  await expect.poll(() => laptop.core.service!.connected).toBe(true);
  // Read while the laptop runs; the test later opens the notes in its place.
  const { id, boxSecretKey } = laptop.core.device;
  await desk.call('agent:confirmOwnDevice', [id]);
  // Were it still on, it would collect the notes as they come and the slot would be empty.
  await laptop.end();
  const from = desk.core.device.id;
  for (const file of ['a', 'b', 'c'])
    await carryNote(desk.core, id, { v: 1, from, seq: 1, kind: 'came', files: [file] }, 'came-0');
  const { notes } = await desk.core.service!.ask('GET /teammate/devices/:device/rules', { device: id });
  // The notes are sealed for the laptop, so its secret key is needed to see which of them the
  // service has kept.
  const said = notes.map(({ sealed }) => parseRuleNote(open(sealed, boxSecretKey)));
  // The notes with 'a' and 'b' are gone. If all three had been kept, they would show here one
  // after the other.
  expect(said.flatMap((note) => (note?.kind === 'came' ? note.files : []))).toEqual(['c']);
}, 60_000);

test('who sends the same kind of paper by hand again and again is offered a rule for it', async () => {
  const { ada, ben, taxes } = await road();
  // Without any history there is one proposal to begin with, drawn from the files that are there.
  const [starter] = await rules(ada, 'suggestions');
  expect(starter).toMatchObject({ kind: 'starter', evidence: { files: 2 } });
  // How many files each proposed rule would cover. A kind of which there is nothing yet is still
  // proposed, with 0.
  expect(starter!.rules.map(({ count }) => count)).toEqual([2, 0, 0]);
  const months = ['April', 'June'];
  for (const month of months)
    ada.write(`Taxes/Invoice ${month} 2026.txt`, `Invoice\nfor the harbour mural, ${month} 2026`);
  await isRead(ada, 4);
  const offered = async () => (await rules(ada, 'suggestions')).find(({ kind }) => kind === 'make-rule');
  // One file that goes several times at a stretch counts once.
  for (const month of ['May', 'May', ...months]) {
    // Checked before each of the four sends, so also after May, May and April: two different files
    // aren't enough.
    expect(await offered()).toBeUndefined();
    const { target, sent } = await ask(ben, `the invoice for ${month} 2026`);
    await offer(ada, target);
    const { candidates } = (await ada.call('agent:openOffer', [target])) as OfferPlaintext;
    await ada.call('agent:decide', [target, 'send', candidates[0]!.ref]);
    await expect.poll(async () => (await sent()).status).toBe('DONE');
  }
  // Four sends, but May went twice in a row and counts once, which gives the 3 with April and
  // June.
  await expect.poll(offered).toMatchObject({
    evidence: { personId: 'ben', times: 3, folder: taxes },
    rules: [{ topics: ['invoices'] }],
  });
  await rules(ada, 'answer', { id: (await offered())!.id, answer: 'yes' });
  // An answered proposal doesn't come back.
  expect(await offered()).toBeUndefined();
  // The yes has made the rule: this ask is done without a decision by Ada.
  const { sent } = await ask(ben, 'the invoice for May 2026');
  await expect.poll(async () => (await sent()).status).toBe('DONE');
  // The four files that she sent by hand aren't listed; the list has just what a rule has sent.
  expect(await rules(ada, 'sent')).toHaveLength(1);
}, 60_000);

// An ask found nothing in the shared folders. Its person lets their computer look where nobody has shared anything: in the one
// place that they allow, for this ask alone.
import { existsSync, readdirSync, readFileSync, symlinkSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import type { LookOffer, LookSuggestion, LookView, SourcesVerbs } from '#shared/teammate/records/elsewhere.ts';
import type { TestAgent } from './test-agent.ts';
import { asked, computer, playOnService, WORKSPACE } from './test-road.ts';

// Plays the look that a person allows on their own computer once an ask has found nothing, over
// the calls that a window makes. Each step hands on what the next one needs: suggest gives ids of
// places, grant takes one of them, view shows the hits, and a hit's ref goes to send, after which
// share may open the folder. A look belongs to one target and its refs end with it. Between two
// steps the tests share or close folders, add rules or cut the line, and then see whether the
// later step holds to what has changed.
playOnService();

const LEASE = 'Lease agreement\nfor Harbour Street 7, signed on 3 May 2024';

/**
 * The verb picks the type of the answer, but the cast checks nothing at run time. What is given is
 * a bare object, so a test can also pass a path for a ref.
 */
const ask = <Verb extends keyof SourcesVerbs>(agent: TestAgent, verb: Verb, given: object = {}) =>
  agent.call(`w3:sources:${verb}`, given) as Promise<ReturnType<SourcesVerbs[Verb]>>;

/** Ada asks for the lease, and Ben's computer has searched for it in vain. */
async function road(text = 'the signed lease') {
  const one = await asked(text);
  const { ben, targetId } = one;
  // A null offer doesn't match, so this goes on until the computer has answered, and with no
  // candidates. Where shared files do answer, suggest gives the state none.
  await expect.poll(() => ben.call('agent:openOffer', [targetId])).toMatchObject({ candidates: [] });
  const suggested = () => ask(ben, 'suggest', { targetId });
  // Asks for the places anew each time, so a test can look twice without an id left over from
  // before. If no place fits, reading its id throws and the test stops there.
  const look = async (isIt: (place: LookSuggestion) => boolean): Promise<LookView> => {
    const place = (await suggested()).suggestions.find(isIt)!;
    await ask(ben, 'grant', { targetId, suggestionId: place.id });
    // The grant comes back while the computer is still reading, so the hits count from done on.
    // The poll gives no value back, hence the second read below.
    await expect.poll(async () => (await ask(ben, 'view', { targetId }))?.state).toBe('done');
    return (await ask(ben, 'view', { targetId }))!;
  };
  return { ...one, suggested, look };
}

const documents = ({ name }: LookSuggestion) => name === 'Documents';
const everywhere = ({ kind }: LookSuggestion) => kind === 'computer';
const names = ({ hits }: LookView) => hits.map(({ name }) => name).sort();

test('a file that nobody shares is found, goes by a press, and its folder answers from then on', async () => {
  const { ada, ben, targetId, look, suggested, asAda, body } = await road();
  ben.write('Documents/Rent/Lease 2024.txt', LEASE);
  ben.write('Documents/Holiday.txt', 'What to pack');
  // Only the words of the ask itself are looked for, whatever a window says.
  const offer: LookOffer = await ask(ben, 'suggest', { targetId, text: 'what to pack', workspaceId: 'x' });
  // An array has to match in length and order too, so these three are all the places there are.
  // The text and the workspace given above have changed nothing.
  expect(offer).toMatchObject({
    state: 'offer',
    suggestions: [{ kind: 'folder', name: 'Documents' }, { kind: 'pick' }, { kind: 'computer' }],
  });
  expect(JSON.stringify(offer)).not.toContain(ben.home);
  const view = await look(documents);
  expect(view).toMatchObject({
    files: 2,
    hits: [{ name: 'Lease 2024.txt', folder: 'Documents/Rent', kind: 'text', isSure: true }],
  });
  await expect(ask(ben, 'share', { targetId })).rejects.toThrow(/NOT_OFFERED/);

  await ask(ben, 'send', { targetId, ref: view.hits[0]!.ref });
  const lease = join(ada.home, 'Downloads/Lease 2024.txt');
  await expect.poll(() => existsSync(lease) && readFileSync(lease, 'utf8')).toBe(LEASE);
  await expect.poll(async () => (await asAda()).status).toBe('DONE');
  // Compared exactly: the hits are emptied once the file has gone, and the offer to share remains.
  // It names Documents, the folder that was allowed, and not Documents/Rent, where the file lay.
  expect(await ask(ben, 'view', { targetId })).toEqual({
    state: 'ended',
    hits: [],
    ended: 'sent',
    shareOffer: true,
    shareName: 'Documents',
  });
  expect(await suggested()).toMatchObject({ state: 'none' });
  // What has gone can still be looked at by whoever has sent it, and nothing else.
  const [{ ref }] = (await ben.call('w3:sent:list', {})) as [{ ref: string }];
  expect(await ben.call('agent:candidateFile', [ref])).toMatchObject({ name: 'Lease 2024.txt' });
  expect(JSON.stringify(await ben.call('w3:sent:list', {}))).not.toContain(ben.home);
  expect(await ben.call('w3:mine:sent.find', ['the lease that I sent to Ada'])).toMatchObject([
    { name: 'Lease 2024.txt', status: 'same' },
  ]);

  await ask(ben, 'share', { targetId });
  expect(ben.core.folders.list()).toMatchObject([
    { name: 'Documents', mode: 'ask', audience: 'team', workspaceIds: [WORKSPACE] },
  ]);
  // The next ask is answered from the index, so both files, the lease and the holiday list, must
  // be in it first.
  await expect.poll(() => ben.core.folders.list()[0]).toMatchObject({ indexing: false, total: 2 });
  const next = await ada.core.service!.ask('POST /teammate/asks', {}, { body });
  const nextTarget = next.ask.targets[0]!.id;
  await expect
    .poll(() => ben.call('agent:openOffer', [nextTarget]))
    .toMatchObject({ candidates: [{ name: 'Lease 2024.txt' }] });
  // What is shared answers that one.
  expect(await ask(ben, 'suggest', { targetId: nextTarget })).toMatchObject({ state: 'none' });
}, 60_000);

test('only the allowed place is read, and nothing in it that is closed, hidden or elsewhere', async () => {
  const { ben, targetId, look } = await road();
  // Each file is named after its place without dots and slashes: Documents/Closed gives Lease
  // DocumentsClosed.txt, and .ssh gives Lease ssh.txt. All of them fit the ask, so a name that is
  // missing from the hits was held back because of its place.
  for (const place of [
    'Documents',
    'Documents/Closed',
    'Documents/.kept',
    'Desktop',
    '.ssh',
    'Library',
    'Boat',
  ])
    ben.write(`${place}/Lease ${place.replace(/\W/g, '')}.txt`, `${LEASE} ${place}`);
  // A link that leads out of the allowed folder. Were it followed, the first look would show Lease
  // Boat.txt as well.
  symlinkSync(join(ben.home, 'Boat'), join(ben.home, 'Documents/Linked'));
  const closed = await ben.core.folders.add(join(ben.home, 'Documents/Closed'));
  await ben.core.folders.update(closed.path, { mode: 'never' });
  expect(names(await look(documents))).toEqual(['Lease Documents.txt']);
  const all = await look(everywhere);
  expect(names(all)).toEqual(['Lease Boat.txt', 'Lease Desktop.txt', 'Lease Documents.txt']);
  // Closed after it was found.
  const boat = await ben.core.folders.add(join(ben.home, 'Boat'));
  // The ref is older than the closing, so the rule of the folder has to be held to again at the
  // moment of sending.
  await ben.core.folders.update(boat.path, { mode: 'never' });
  const { ref } = all.hits.find(({ name }) => name === 'Lease Boat.txt')!;
  await expect(ask(ben, 'send', { targetId, ref })).rejects.toThrow(/KEPT_PRIVATE \(409\)$/);
}, 60_000);

test('a folder that was closed since its file went isn’t opened by the question of before', async () => {
  const { ben, targetId, look } = await road();
  ben.write('Documents/Lease 2024.txt', LEASE);
  const { hits } = await look(documents);
  await ask(ben, 'send', { targetId, ref: hits[0]!.ref });
  // The question whether to share Documents is still open from the sending. A yes to it now must
  // not undo the closing, so the list keeps its one entry with the mode never.
  const { path } = await ben.core.folders.add(join(ben.home, 'Documents'));
  await ben.core.folders.update(path, { mode: 'never' });
  await expect(ask(ben, 'share', { targetId })).rejects.toThrow(/KEPT_PRIVATE/);
  expect(ben.core.folders.list()).toMatchObject([{ mode: 'never' }]);
}, 60_000);

test('while the service is away, a press says so at once; a look that was called off meanwhile never begins', async () => {
  const { ben, targetId, suggested } = await road();
  ben.write('Documents/Lease 2024.txt', LEASE);
  const { id: suggestionId } = (await suggested()).suggestions.find(documents)!;
  const grant = () => ask(ben, 'grant', { targetId, suggestionId });
  const line = ben.core.service!;
  const online = line.ask;
  // Runs something just before the service is asked for this ask, and passes every other request
  // straight on. If meanwhile fails, the caller gets that failure in place of an answer.
  const whenAsked = (meanwhile: () => Promise<void>) => {
    line.ask = (async (...given: Parameters<typeof online>) => {
      if (given[0] === 'GET /teammate/asks/:ask') await meanwhile();
      return online(...given);
    }) as typeof online;
  };
  // Node's fetch reports a lost connection as a TypeError with this message. Suggest and grant
  // both read the ask from the service, so both say OFFLINE instead of going by what they knew.
  whenAsked(() => Promise.reject(new TypeError('fetch failed')));
  await expect(suggested()).rejects.toThrow(/OFFLINE/);
  await expect(grant()).rejects.toThrow(/OFFLINE/);
  // The person goes back while the grant waits for the service. The grant has to notice that after
  // its wait: it gives null, and activity shows that no look has begun.
  whenAsked(async () => void (await ask(ben, 'end', { targetId, reason: 'closed' })));
  expect(await grant()).toBeNull();
  expect(await ask(ben, 'activity')).toEqual({ looking: [] });
  line.ask = online;
}, 60_000);

test('a second window takes nothing from what the first one shows', async () => {
  const { ben, targetId, suggested } = await road();
  ben.write('Documents/Lease 2024.txt', LEASE);
  const { suggestions } = await suggested();
  // Asked twice, the places keep their ids. If a second window replaced them, the press in the
  // first one would no longer name an offered place.
  expect(await suggested()).toEqual({ state: 'offer', suggestions });
  const { id: suggestionId } = suggestions.find(documents)!;
  expect(await ask(ben, 'grant', { targetId, suggestionId })).toMatchObject({ state: 'looking' });
}, 60_000);

test('a folder in which only others can ask is looked through; one that is closed isn’t, whatever way leads there', async () => {
  const { ben, targetId, look, suggested } = await road();
  ben.write('Disk/Papers/Lease 2024.txt', LEASE);
  ben.write('Disk/Papers/Closed/Lease 2023.txt', LEASE);
  // One folder now has two paths. The closed folder inside it is added by the path through Disk,
  // while the look comes through Documents, so comparing paths as they are written would let Lease
  // 2023.txt out.
  symlinkSync(join(ben.home, 'Disk/Papers'), join(ben.home, 'Documents'));
  await ben.core.folders.add(join(ben.home, 'Documents'), { workspaceIds: ['ws-ben'] });
  const closed = await ben.core.folders.add(join(ben.home, 'Disk/Papers/Closed'));
  await ben.core.folders.update(closed.path, { mode: 'never' });
  const view = await look(documents);
  expect(names(view)).toEqual(['Lease 2024.txt']);
  // Unlike in the first test, the view after this has neither shareOffer nor shareName, because
  // the folder is on the list already.
  await ask(ben, 'send', { targetId, ref: view.hits[0]!.ref });
  // Whom that folder is for was decided already.
  expect(await ask(ben, 'view', { targetId })).toEqual({ state: 'ended', hits: [], ended: 'sent' });
  expect(await suggested()).toMatchObject({ state: 'none' });
}, 60_000);

test('a folder that the person picks is held to the same, and none is read once they have gone back', async () => {
  const { ben, targetId, suggested } = await road();
  for (const place of ['Boat', 'Diary', '.ssh']) ben.write(`${place}/Lease.txt`, LEASE);
  ben.write('Team/Holiday.txt', 'What to pack');
  const diary = await ben.core.folders.add(join(ben.home, 'Diary'));
  await ben.core.folders.update(diary.path, { mode: 'never' });
  await ben.core.folders.add(join(ben.home, 'Team'), { workspaceIds: [WORKSPACE] });
  // Takes a fresh id of the kind pick and replaces the folder dialog for that one call. What is
  // given as meanwhile happens while the dialog would be open, before it answers with a path.
  const pick = async (place: string, meanwhile = async () => {}) => {
    const { id } = (await suggested()).suggestions.find(({ kind }) => kind === 'pick')!;
    vi.spyOn(ben.core.desk, 'pickFolder').mockImplementationOnce(async () => {
      await meanwhile();
      return join(ben.home, place);
    });
    return ask(ben, 'grant', { targetId, suggestionId: id });
  };
  await expect(pick('Diary')).rejects.toThrow(/KEPT_PRIVATE/);
  await expect(pick('Team')).rejects.toThrow(/SEARCHED/);
  await expect(pick('.ssh')).rejects.toThrow(/CREDENTIAL_FOLDER/);
  await expect(pick('.')).rejects.toThrow(/TOO_BROAD/);
  const back = async () => void (await ask(ben, 'end', { targetId, reason: 'closed' }));
  // The dialog still answers with a path after the end. That path is dropped, and the ask stays
  // open for another pick.
  expect(await pick('Boat', back)).toBeNull();
  expect(await ask(ben, 'activity')).toEqual({ looking: [] });
  expect(await pick('Boat')).toMatchObject({ state: 'looking' });
  await expect
    .poll(() => ask(ben, 'view', { targetId }))
    .toMatchObject({ state: 'done', hits: [{ name: 'Lease.txt', folder: 'Boat' }] });
}, 60_000);

test('a look is forgotten when it ends, and leaves nothing on the disk', async () => {
  const { ben, targetId, look, heard } = await road();
  ben.write('Documents/Lease 2024.txt', LEASE);
  const { hits } = await look(documents);
  const kept = `${ben.home}-agent`;
  const files = readdirSync(kept, { recursive: true, withFileTypes: true }).filter((entry) => entry.isFile());
  // Without this, an empty folder would pass, as the loop below would have nothing to check.
  expect(files.length).toBeGreaterThan(3);
  // latin1 gives one character for each byte, so files that aren't text can be searched as well.
  for (const { parentPath, name } of files)
    expect(readFileSync(join(parentPath, name), 'latin1'), name).not.toMatch(/Lease 2024|Harbour Street/);

  expect(await ask(ben, 'end', { targetId, reason: 'closed' })).toEqual({
    state: 'ended',
    hits: [],
    ended: 'closed',
  });
  // The end is told once, in the answer to it. After that there is nothing to view.
  expect(await ask(ben, 'view', { targetId })).toBeNull();
  await expect(ask(ben, 'send', { targetId, ref: hits[0]!.ref })).rejects.toThrow(/gone \(409\)$/);

  // Answered on another device, while this one looks.
  await look(documents);
  await ben.call('agent:decide', [targetId, 'decline']);
  await expect.poll(() => heard).toContain('ben update DECLINED');
  await expect.poll(() => ask(ben, 'view', { targetId })).toBeNull();
}, 60_000);

test('a window can’t name a place, an ask or a file that it wasn’t offered', async () => {
  const { ada, ben, targetId, look, suggested } = await road();
  const path = ben.write('Documents/Lease 2024.txt', LEASE);
  const { suggestions } = await suggested();
  const grant = (given: object) => ask(ben, 'grant', { targetId, ...given });
  await expect(grant({ suggestionId: join(ben.home, 'Documents') })).rejects.toThrow(/NOT_OFFERED/);
  await expect(grant({ targetId: 'another', suggestionId: suggestions[0]!.id })).rejects.toThrow(/NOT_OFFERED/);
  expect(await ask(ada, 'suggest', { targetId })).toMatchObject({ state: 'none', suggestions: [] });
  await look(documents);
  // The first is the true path of a file that was just found. It gets the same answer as nonsense
  // or nothing, so a window can't tell the difference.
  for (const ref of [path, 'x', undefined])
    await expect(ask(ben, 'send', { targetId, ref })).rejects.toThrow(/gone \(409\)$/);
}, 60_000);

test('a private file needs a second yes, and one that a rule locks isn’t even shown', async () => {
  const { ben, targetId, look, asAda } = await road('bank details');
  ben.write('Documents/Bank details.txt', 'Our IBAN is DE89 3704 0044 0532 0130 00');
  const { hits } = await look(documents);
  expect(hits).toMatchObject([{ name: 'Bank details.txt', isPrivate: true }]);
  const send = (more = {}) => ask(ben, 'send', { targetId, ref: hits[0]!.ref, ...more });
  await expect(send()).rejects.toThrow(/NEEDS_CONFIRM \(409\)$/);
  expect((await asAda()).targets[0]!.status).toBe('waiting');

  // The rule is newer than the look.
  const rule = {
    effect: 'lock',
    keywords: ['bank details'],
    scope: { kind: 'anyone' },
    words: 'Never send my bank details',
  };
  // The ref was given out before this rule, so sending has to go through the rules anew. A yes
  // lifts NEEDS_CONFIRM but not a lock, which is why the answer is now 403 and no longer 409.
  await ben.call('w3:rules:add', { rules: [rule] });
  await expect(send({ confirmed: true })).rejects.toThrow(/blocked \(403\)$/);
  expect(await look(documents)).toMatchObject({ hits: [] });
}, 60_000);

test('folders of the person’s own come first, with what they are likely to hold, and few in all', async () => {
  const { ben, suggested } = await road();
  for (const place of ['Documents', 'Desktop', 'Downloads', 'Pictures', 'Boat'])
    ben.write(`${place}/x.txt`, 'x');
  ben.write('Flat/Rent/Lease 2024.txt', LEASE);
  for (const place of ['Flat/Rent', 'Boat']) await ben.core.ownFiles.folders.add(join(ben.home, place));
  // The count in likely comes from what was read in the person's own folders, so the reading has
  // to be over before places are suggested.
  await expect.poll(() => ben.core.ownFiles.isReading()).toBe(false);
  // The boat was read, and has nothing like it.
  expect((await suggested()).suggestions).toMatchObject([
    { name: 'Rent', parent: 'Flat', likely: 1 },
    { name: 'Documents' },
    { name: 'Desktop' },
    { kind: 'pick' },
    { kind: 'computer' },
  ]);
}, 60_000);

test('a firm gets what its client has found, and can ask in that folder alone', async () => {
  const [ada, emil] = [await computer('ada', 'Ada Lindqvist'), await computer('emil', 'Emil Haas')];
  const [firm, client] = [ada.core.service!, emil.core.service!];
  for (const line of [firm, client]) await expect.poll(() => line.connected).toBe(true);
  const { id: deviceId } = ada.core.device;
  // Older connections go first, so the one made below is the only one between the two, and the
  // shared folder can be checked against its id.
  for (const { id: connection } of (await firm.ask('GET /teammate/connections', {})).connections)
    await firm.ask('DELETE /teammate/connections/:connection', { connection });
  const invite = { workspaceId: WORKSPACE, label: 'Haas', role: 'Accountant', email: null, deviceId };
  const { token } = await firm.ask('POST /teammate/connections', {}, { body: invite });
  const { connection } = await client.ask('POST /teammate/connections/connect/:token', { token }, { body: {} });
  const text = 'the tax return';
  const body = { workspaceId: WORKSPACE, scope: 'person', toUserId: 'emil', text, deviceId } as const;
  const { ask: sent } = await firm.ask('POST /teammate/asks', {}, { body });
  await ada.call('agent:noteAsk', [sent.id, ['emil']]);
  const targetId = sent.targets[0]!.id;
  emil.write('Taxes/Tax return 2024.txt', 'The tax return of 2024.');
  await expect.poll(() => emil.call('agent:openOffer', [targetId])).not.toBeNull();

  const { suggestions } = await ask(emil, 'suggest', { targetId });
  await ask(emil, 'grant', { targetId, suggestionId: suggestions.find(everywhere)!.id });
  const view = () => ask(emil, 'view', { targetId });
  await expect.poll(view).toMatchObject({ state: 'done', hits: [{ name: 'Tax return 2024.txt' }] });
  await ask(emil, 'send', { targetId, ref: (await view())!.hits[0]!.ref, confirmed: true });
  await expect.poll(() => ada.call('agent:received', [])).toMatchObject([{ name: 'Tax return 2024.txt' }]);
  // The whole computer can't be shared: it is the folder of the file.
  expect(await view()).toMatchObject({ shareOffer: true, shareName: 'Taxes' });
  // For a client the folder opens to the connection: connectionIds holds its id, and workspaceIds,
  // filled for a team, stays empty.
  await ask(emil, 'share', { targetId });
  expect(emil.core.folders.list()).toMatchObject([
    { name: 'Taxes', mode: 'ask', workspaceIds: [], connectionIds: [connection.id] },
  ]);
}, 60_000);

test('six looks an hour', async () => {
  const { ben, targetId, suggested } = await road();
  ben.write('Documents/Holiday.txt', 'What to pack');
  // Each grant counts, even for the same ask and folder. A new look replaces the one before, so
  // activity names the target once.
  for (let count = 0; count < 6; count++) {
    const { suggestions } = await suggested();
    await ask(ben, 'grant', { targetId, suggestionId: suggestions[0]!.id });
    expect(await ask(ben, 'activity')).toEqual({ looking: [targetId] });
  }
  const { state, again } = await suggested();
  expect(state).toBe('rate-limited');
  // An hour is 3,600,000 ms. Counted from the first look, 3,500,000 leaves the rounds 100 seconds,
  // more than the 60 that the test may take.
  expect(again).toBeGreaterThan(Date.now() + 3_500_000);
}, 60_000);

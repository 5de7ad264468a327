/*
 * Checks the way of a rule between the app and what keeps it: engine records are read and written
 * back, a client is chosen, and a snapshot store holds what was read. The engine is played by a
 * fake one, by a stubbed window or by a plain function, so each test decides what it answers.
 * Names and folders come from one book that the tests share. The chosen client is shared by the
 * whole module too, so the reset after each test is needed before the next one starts.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { RuleDraft } from '../reading/rule-draft.ts';
import { createFakeEngine } from '../sample/engine.ts';
import { rulesStreamDialect } from './dialect.ts';
import { nameBook, starterAudience } from './name-book.ts';
import {
  autoFromEngine,
  grantFromEngine,
  ruleFromEngine,
  suggestionFromEngine,
  tickFromEngine,
} from './read-records.ts';
import { allowSampleRules, onRulesClientChange, rulesClient, rulesStore } from './rules-client.ts';
import { setRulesNames } from './rules-names.ts';
import { createSnapshotStore } from './snapshot-store.ts';
import type { RulesClient } from './types.ts';
import { unavailableClient } from './unavailable-client.ts';
import { ruleToEngine } from './write-records.ts';

const NAMES = {
  people: [{ id: 'ben', name: 'Ben Okafor' }],
  firms: [{ id: 'c1', name: 'Vogt & Partners' }],
  folderPaths: [{ name: 'Taxes', path: '/home/Taxes', teams: [], mode: 'ask' }],
};
const BOOK = nameBook(NAMES);
/**
 * As little as a rule can be read from. It has no cap, date or origin, so the tests see what is
 * filled in for them.
 */
const RECORD = { id: 'r1', effect: 'auto', words: 'w', scope: { kind: 'people', ids: ['ben'] } };
const rule = (more: object) => ruleFromEngine({ ...RECORD, ...more }, BOOK);
/**
 * A draft that can be saved as it stands. The spread is shallow: a test that changes what has to
 * give all four of its lists.
 */
const draft = (more: Partial<RuleDraft> = {}): RuleDraft => ({
  words: 'Ben can have invoices from Taxes without asking',
  effect: 'auto',
  who: { kind: 'people', ids: ['ben'], names: ['Ben Okafor'] },
  what: { topics: ['invoices'], folders: ['Taxes'], kinds: [], keywords: [] },
  hard: false,
  ...more,
});

/** The computer's own program, which gives that answer. */
function onThisComputer(answer: unknown) {
  // The same answer for every verb. The stub has to be in place before rulesClient() is called, or
  // the client of this program isn't the one chosen.
  const invoke = vi.fn(async () => answer);
  vi.stubGlobal('window', { teammateW3: { invoke, on: () => () => {} } });
  return invoke;
}

// Takes away both things that decide on the client, the window and the sample. A test that left
// one behind would change which client the next one gets.
afterEach(() => {
  vi.unstubAllGlobals();
  allowSampleRules(null);
});

test('records of any version are read, and what can’t be read is dropped', () => {
  // An effect that isn't known, an id that isn't a string, and no record at all: each gives null
  // and none throws.
  expect([rule({ effect: 'never' }), rule({ id: 7 }), ruleFromEngine(null, BOOK)]).toEqual([null, null, null]);
  expect(rule({})).toMatchObject({ on: true, dailyCap: 20, createdAt: 0, origin: 'said', hard: false });
  // Only a rule that sends has a grant and a cap. The grant given here is dropped, and the cap of
  // 20 that an 'auto' rule gets isn't filled in.
  const hold = rule({
    effect: 'hold',
    grant: { deviceId: 'd', folder: '/a', to: { kind: 'team', workspaceId: 'w' } },
  });
  expect(hold).not.toHaveProperty('grant');
  expect(hold).not.toHaveProperty('dailyCap');
  const who = (scope: unknown, people?: unknown) => rule({ scope, people })!.who;
  // The engine's 'firms' becomes 'firm'. No name is known for c2, so it is left out: two ids, one
  // name.
  expect(who({ kind: 'firms', ids: ['c1', 'c2'] })).toEqual({
    kind: 'firm',
    ids: ['c1', 'c2'],
    names: ['Vogt & Partners'],
  });
  // People are read otherwise than firms. The unknown x keeps an empty name, so names and ids
  // still match by position.
  expect(who({ kind: 'people', ids: ['ben', 'x'] })).toEqual({
    kind: 'people',
    ids: ['ben', 'x'],
    names: ['Ben Okafor', ''],
  });
  // Without a scope the plain list of people counts, and without either the rule is for anyone.
  expect([who(undefined, ['ben']).kind, who(undefined).kind]).toEqual(['people', 'anyone']);
  const grant = { deviceId: 'd', folder: '/home/Taxes/', toName: 'n'.repeat(200) };
  // A team without its workspaceId can't be told from another, so the whole grant is dropped.
  expect(grantFromEngine({ ...grant, to: { kind: 'team' } }, BOOK)).toBeNull();
  // The slash at the end of the path doesn't hide the folder's name, a missing madeFrom is read as
  // 'card', and 200 letters of a name are cut to 120.
  expect(grantFromEngine({ ...grant, to: { kind: 'team', workspaceId: 'w' } }, BOOK)).toMatchObject({
    folderName: 'Taxes',
    madeFrom: 'card',
    toName: 'n'.repeat(120),
  });
  // The count of matches is missing, which makes the tick unreadable. Below, an unknown topic
  // costs only its own entry and the tick stays.
  expect(tickFromEngine({ scanned: 1, total: 2 }, BOOK)).toBeNull();
  const categories = [
    { topic: 'other', count: 1 },
    { topic: 'spells', count: 2 },
  ];
  expect(tickFromEngine({ scanned: 1, total: 2, matched: 0, categories }, BOOK)!.categories).toEqual([
    categories[0],
  ]);
  // One rule that can't be read takes the suggestion with it.
  expect(suggestionFromEngine({ id: 's', kind: 'loosen', rules: [{ effect: 'x' }] }, BOOK)).toBeNull();
  // An unknown state doesn't drop the record: it is read as 'sent' and not downloaded.
  expect(
    autoFromEngine({ targetId: 't', askId: 'a', ruleId: 'r', requesterId: 'ben', state: 'x' }, BOOK),
  ).toMatchObject({
    requester: 'Ben Okafor',
    state: 'sent',
    downloaded: false,
  });
});

test('a rule that is written and read again says the same', () => {
  // 'taxes' finds the folder Taxes whatever its case, and comes back spelled as in the book.
  // 'Elsewhere' isn't in the book and goes both ways unchanged.
  const photos = draft({
    what: { topics: ['invoices'], folders: ['taxes', 'Elsewhere'], kinds: ['photo'], keywords: ['May'] },
  });
  // 'photo' is 'image' to the engine, and reading turns it back.
  const written = ruleToEngine(photos, 'said', BOOK);
  expect(written).toMatchObject({
    folders: ['/home/Taxes', 'Elsewhere'],
    fileTypes: ['image'],
    people: ['ben'],
    dailyCap: 20,
  });
  expect(ruleFromEngine({ ...written, id: 'r' }, BOOK)!.what).toEqual({
    ...photos.what,
    folders: ['Taxes', 'Elsewhere'],
  });
});

test('an older engine is asked by the verb’s other name, once it has refused it', async () => {
  const call = vi.fn(async (verb: string, _argument?: unknown): Promise<unknown> => {
    // Plays an engine that doesn't know 'stop' but answers 'update'.
    if (verb === 'stop') throw new Error('[teammate-agent] UNKNOWN_VERB (404)');
    return verb === 'add' ? { rules: [{ id: 'a' }, { id: 'b' }], added: ['b', 3] } : null;
  });
  const dialect = rulesStreamDialect(call);
  expect(await dialect.call('stop', { id: 'r' })).toEqual({ reach: 'here' });
  // The refusal is remembered: two stops make three calls, and the second goes straight to
  // 'update'.
  await dialect.call('stop', { id: 'r' });
  expect(call.mock.calls.map(([verb]) => verb)).toEqual(['stop', 'update', 'update']);
  // Both rules come back, but only b is listed as added, so only b is given. The 3 isn't an id and
  // is passed over.
  expect(await dialect.add([], 'starter')).toEqual([{ id: 'b' }]);
  // The source 'starter' is sent as 'said', so this engine is never given the other word.
  expect(call).toHaveBeenLastCalledWith('add', { rules: [], words: '', source: 'said' });
  // An added id without its rule gives nothing and doesn't throw.
  call.mockResolvedValueOnce({ added: ['b'] });
  expect(await dialect.add([], 'said')).toEqual([]);
});

test('what leaves a question open is kept by no client', async () => {
  const open = draft({ what: { topics: ['health'], folders: ['Taxes'], kinds: [], keywords: [] } });
  const invoke = onThisComputer({ rules: [], added: [] });
  // Both the real client and the fake one must refuse alike, so that what works against the sample
  // also holds for the engine.
  for (const client of [rulesClient(), createFakeEngine()]) {
    await expect(client.save([open], 'said')).rejects.toMatchObject({ code: 'OPEN_QUESTION' });
  }
  // The refusal comes before the program is asked at all.
  expect(invoke).not.toHaveBeenCalled();
  // This draft leaves no question open, so the code tells that the client itself is the reason.
  await expect(unavailableClient.save([draft()], 'said')).rejects.toMatchObject({ code: 'RULES_UNAVAILABLE' });
});

test('the client is chosen anew when what keeps the rules is another one', async () => {
  const heard = vi.fn();
  onRulesClientChange(heard);
  expect(rulesClient().kind).toBe('none');
  allowSampleRules(() => createFakeEngine());
  expect(rulesClient().kind).toBe('sample');
  const store = rulesStore();
  const invoke = onThisComputer([RECORD]);
  // The sample goes first for as long as it is allowed, even with a program there.
  expect(rulesClient().kind).toBe('sample');
  allowSampleRules(null);
  setRulesNames(NAMES);
  expect(await rulesClient().list()).toMatchObject([{ who: { names: ['Ben Okafor'] } }]);
  expect(invoke).toHaveBeenCalledWith('w3:rules:list', undefined);
  // The store belongs to its client. One that was held from before the change is no longer the
  // current one.
  expect(rulesStore()).not.toBe(store);
  expect(rulesClient().kind).toBe('engine');
  // Once for the change to the sample and once for that to the engine. Asking for the client again
  // isn't a change.
  expect(heard).toHaveBeenCalledTimes(2);
});

test('reads never overlap, and one that was wanted meanwhile follows', async () => {
  // Plays an engine that has no verb for held asks. That alone doesn't make it unavailable: the
  // list stays empty and the rest is read.
  const missing = async () => Promise.reject(new Error('UNKNOWN_VERB (404)'));
  const engine = createFakeEngine({ seed: 'full' });
  const list = vi.fn(engine.list);
  const store = createSnapshotStore({ ...engine, list, held: missing } as RulesClient);
  expect(store.get().ready).toBe(false);
  const off = store.subscribe(() => {});
  void store.refresh();
  void store.refresh();
  await store.refresh();
  // However many ask while a reading runs, only one more follows it, so three refreshes come to
  // two readings.
  await vi.waitFor(() => expect(list).toHaveBeenCalledTimes(2));
  await store.refresh();
  expect(store.get()).toMatchObject({ ready: true, available: true, held: [] });
  expect(store.get().rules).toHaveLength(4);
  off();
});

test('where nothing keeps rules, reading again changes nothing', async () => {
  const store = createSnapshotStore(unavailableClient);
  await store.refresh();
  // ready tells that the reading is over, not that it found something; available tells whether
  // rules can be kept.
  expect(store.get()).toMatchObject({ ready: true, available: false });
});

test('an engine that isn’t there is told of once', async () => {
  const heard = vi.fn();
  const list = async () => Promise.reject(new Error('OFFLINE (503)'));
  const store = createSnapshotStore({ ...createFakeEngine(), list } as RulesClient);
  store.subscribe(heard);
  await store.refresh();
  await store.refresh();
  expect(store.get()).toMatchObject({ ready: true, available: false });
  // The second failure leaves the snapshot as it was, so those who listen aren't told again.
  expect(heard).toHaveBeenCalledTimes(1);
});

test('whom the first rules speak to', () => {
  expect(starterAudience({})).toBeNull();
  // A team that is shared with nobody doesn't count. Without sharedTeams, as below, the name of a
  // team is enough.
  expect(starterAudience({ people: [], teams: ['Studio'], sharedTeams: 0 })).toEqual({
    team: false,
    others: false,
  });
  expect(starterAudience({ people: NAMES.people, teams: ['Studio'] })).toEqual({ team: true, others: true });
  // Firms count as others but never as a team, so StarterCard wouldn't offer its 'auto' lines
  // here.
  expect(starterAudience({ firms: NAMES.firms })).toEqual({ team: false, others: true });
});

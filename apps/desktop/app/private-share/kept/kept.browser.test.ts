/*
 * Runs the kept memory against a scripted phone, whose files, keys, refused calls and older data
 * the tests read and change directly. Page tests make several pages over one phone: a new page
 * shares nothing else with the one before, so it knows only what was left in the phone's files and
 * keys. Vault tests go through newVault and move time by hand. Refusals are set and lifted in the
 * middle of a test, because much here rests on telling "can't be read now" from "isn't there".
 */
import { expect, test } from 'vitest';
import { scriptedMemory } from '../../standalone/scripted-phone/program/kept-memory.ts';
import { cleanDemotions, cleanMemory, type Demotion } from './clean-memory.ts';
import { cleanJustMe } from './just-me.ts';
import { phoneKeptPage } from './kept-page.ts';
import { JOURNAL, keptAccountName, USED } from './names.ts';
import { keptPageAccount } from './page-account.ts';
import { shellKeptBlobs, shellKeptKeys } from './shell-stores.ts';
import { keptKeysFromSecrets } from './stores.ts';
import { type KeptLog, KeptVault } from './vault.ts';

const silent: KeptLog = { debug() {}, info() {}, warn() {} };
const DAY = 86_400_000;

/**
 * The vault asks for the time through the returned clock object, so a test that adds to clock.now
 * also moves time for a vault that is already open.
 */
function newVault() {
  const phone = scriptedMemory();
  const clock = { now: Date.UTC(2026, 0, 1) };
  const options = { blobs: shellKeptBlobs(phone), legacy: [], log: silent, now: () => clock.now };
  return { phone, clock, vault: new KeptVault(options, shellKeptKeys(phone)) };
}

/**
 * A record in the form that cleanMemory leaves as it is, so tests can compare what comes back with
 * it. Its text and query hold "tax", the word that must not show up in a stored file.
 */
const record = {
  path: '/home/ada/tax.pdf',
  root: '/home/ada',
  size: 1,
  mtimeMs: 2,
  requesterId: 'ben',
  workspaceId: 'w1',
  text: 'the tax papers',
  query: 'tax',
  years: [2025],
  kinds: ['pdf'],
  at: new Date().toISOString(),
  times: 1,
};

test('a phone that ends the page at any moment still knows what was learned, and holds none of it in the clear', async () => {
  const phone = scriptedMemory();
  const first = phoneKeptPage(phone, () => ({}));
  await first.boot('ada');
  await first.config.update(() => ({ sentMemory: cleanMemory([record]) }));
  // The copy that boot sealed was made while the memory was empty. This upkeep ends in sealCopy,
  // which seals the record and leaves it at hand too.
  await first.upkeep();
  for (const bytes of phone.files.values()) expect(new TextDecoder().decode(bytes)).not.toContain('tax');
  const second = phoneKeptPage(phone, () => ({}));
  await second.boot('ada');
  expect(second.config.get().sentMemory).toEqual([record]);
  const other = phoneKeptPage(phone, () => ({}));
  await other.boot('ben');
  expect(other.config.get().sentMemory).toEqual([]);
});

test('what was forgotten stays forgotten, and what couldn’t be read is no such thing', async () => {
  const phone = scriptedMemory();
  const boot = async () => {
    const page = phoneKeptPage(phone, () => ({}));
    await page.boot('ada');
    return page;
  };
  const first = await boot();
  await first.config.update(() => ({ sentMemory: cleanMemory([record]) }));
  await first.upkeep();
  // With reads refused, the next page also has an empty memory. Only isRestored tells that apart
  // from a forgotten one: dropForgotten keeps the sealed copy unless the restore went through.
  phone.refused.add('learn.kept.read');
  await (await boot()).upkeep();
  phone.refused.clear();
  const second = await boot();
  expect(second.config.get().sentMemory).toEqual([record]);
  // Now the memory was restored first, so the empty list means forgetting, and the upkeep below
  // releases the copy that boot had sealed again.
  await second.config.update(() => ({ sentMemory: [], sentMemoryOwner: null }));
  await second.upkeep();
  expect((await boot()).config.get().sentMemory).toEqual([]);
});

test('what an earlier program learned moves in for its owner, and goes for anybody else', async () => {
  const phone = scriptedMemory();
  phone.older = { owner: 'ada', words: ['tax'] };
  const page = phoneKeptPage(phone, () => ({}));
  await page.boot('ada');
  expect(await page.store('search-learn').load()).toEqual({ owner: keptPageAccount('ada'), words: ['tax'] });
  // The older data name their owner by the person's own id. Ben's don't match the account that ada
  // boots, so they are cleared from the phone without being handed over.
  phone.older = { owner: 'ben', words: ['secret'] };
  await phoneKeptPage(phone, () => ({})).boot('ada');
  expect(phone.older).toBeNull();
});

test('a part that cannot be read now is never written over; a damaged one starts empty', async () => {
  const { phone, vault } = newVault();
  await vault.open('ada');
  const port = vault.store('search');
  await port.save({ a: 1 });
  const [file] = [...phone.files.keys()].filter((name) => name.endsWith('part-search')) as [string];
  phone.refused.add('learn.kept.read');
  await expect(port.load()).rejects.toThrow('READ');
  // This save doesn't fail, yet changes nothing: once reads work again, { a: 1 } is still there.
  // Only reads are refused here, so it is the vault that holds the write back.
  await port.save({ a: 2 });
  expect(await vault.put('ada', 'search', { a: 3 })).toBe(false);
  phone.refused.clear();
  expect(await port.load()).toEqual({ a: 1 });
  // Fifty bytes that the key can't open are damage and not a refusal. Waiting wouldn't help, so
  // the load gives null and the file goes.
  phone.files.set(file, new Uint8Array(50));
  expect(await port.load()).toBeNull();
  expect(phone.files.has(file)).toBe(false);
});

test('a key that was away comes back, and what was made meanwhile goes', async () => {
  const { phone, clock, vault } = newVault();
  await vault.open('ada');
  await vault.store('x').save('old');
  const [[name, key]] = [...phone.keys] as [[string, string]];
  phone.keys.clear();
  // A generation's name begins with the time it was made, so a day's difference makes clear which
  // of the two is the older one.
  clock.now += DAY;
  await vault.open('ada');
  expect(await vault.read('x')).toBeNull();
  await vault.store('x').save('new');
  phone.keys.set(name, key);
  // Both generations have a key now. The older one wins with "old", and the key of the one made
  // meanwhile is deleted, which leaves one.
  await vault.open('ada');
  expect(await vault.read('x')).toBe('old');
  expect(phone.keys.size).toBe(1);
});

test('forgetting a part reaches every copy, also without keys, and says when one stays', async () => {
  const { phone, vault } = newVault();
  await vault.open('ada');
  await vault.store('x').save('words');
  const part = [...phone.files.keys()].find((name) => name.endsWith('part-x')) as string;
  // A leftover of an unfinished write holds the same words as the part, so clearPart has to reach
  // it as well.
  phone.files.set(`${part}.tmp`, new Uint8Array(1));
  phone.refused.add('learn.kept.key');
  expect(await vault.open('ada')).toBe('unavailable');
  // Refuses the removal of this one file only. clearPart must then fail instead of reporting that
  // all is forgotten, and a second call finishes the work.
  phone.refused.add(`learn.kept.remove/${part}.tmp`);
  await expect(vault.clearPart('x')).rejects.toThrow('REMOVE');
  phone.refused.delete(`learn.kept.remove/${part}.tmp`);
  await vault.clearPart('x');
  expect([...phone.files.keys()].filter((name) => name.includes('part-x'))).toEqual([]);
});

test('an account is erased whole, or stays due; one that nobody uses goes after its time', async () => {
  const { phone, clock, vault } = newVault();
  await vault.open('ada');
  await vault.store('x').save('words');
  phone.refused.add('learn.kept.key/delete');
  expect(await vault.erase('ada')).toBe(false);
  // The file of the last use outlives the failed erase. Its name still tells the account and
  // generation, while the parts with the words are already gone.
  expect([...phone.files.keys()].map((name) => name.split('.').at(-1))).toEqual([USED]);
  phone.refused.clear();
  expect(await vault.erase('ada')).toBe(true);
  expect(phone.files.size + phone.keys.size).toBe(0);

  await vault.put('ben', 'x', 1);
  await vault.open('ada');
  // Both accounts were last used at the same time, 91 days ago. Only ben's is swept, since ada's
  // is open.
  clock.now += 91 * DAY;
  expect(await vault.sweep()).toBe(1);
  expect([...phone.files.keys()].every((name) => name.includes(keptAccountName('ada')))).toBe(true);
});

test('an erase that was cut short is finished at the next start, and the journal goes', async () => {
  const phone = scriptedMemory();
  const page = phoneKeptPage(phone, () => ({}));
  await page.boot('ada');
  // The due list holds page account ids, not the person's own. The next boot loads it, erases what
  // is due in upkeepNow and takes the id off; with nothing left to note, the journal file goes.
  await page.config.update(() => ({ keptEraseDue: [keptPageAccount('ben')], keptSignOut: null }));
  expect(phone.files.has(JOURNAL)).toBe(true);
  await phoneKeptPage(phone, () => ({})).boot('ada');
  expect(phone.files.has(JOURNAL)).toBe(false);
});

test('a journal that could not be read is never replaced', async () => {
  const phone = scriptedMemory();
  phone.files.set(JOURNAL, new TextEncoder().encode('{"due":["old"],"out":null}'));
  phone.refused.add('learn.kept.read');
  const { config } = phoneKeptPage(phone, () => ({}));
  await config.load();
  await config.update(() => ({ keptEraseDue: ['new'] }));
  expect(new TextDecoder().decode(phone.files.get(JOURNAL))).toContain('old');
  phone.refused.clear();
  // An update that changes nothing is enough to read the journal again. What the file held and
  // what was added meanwhile are joined: "old" and "new".
  await config.update(() => ({}));
  expect(JSON.parse(new TextDecoder().decode(phone.files.get(JOURNAL))).due).toEqual(['old', 'new']);
});

test('keys that are handed out seal here', async () => {
  const secrets = new Map<string, string>();
  const { phone } = newVault();
  const store = {
    get: async (name: string) => secrets.get(name) ?? null,
    set: async (name: string, secret: string) => void secrets.set(name, secret),
    delete: async (name: string) => void secrets.delete(name),
  };
  const keys = keptKeysFromSecrets(store, shellKeptBlobs(phone));
  await (await keys.create('k')).write('f', { a: 'ü' });
  expect(await (await keys.get('k'))?.read('f')).toEqual({ state: 'value', value: { a: 'ü' } });
  // Creating a key under a used name replaces the secret, so what the first key sealed no longer
  // opens and counts as damaged.
  expect(await (await keys.create('k')).read('f')).toEqual({ state: 'damaged' });
  await keys.delete('k');
  expect(await keys.get('k')).toBeNull();
});

test('memory is read entry by entry', () => {
  // The unchanged record stands second, so it comes first in the result when the changed entry is
  // dropped.
  const read = (change: object) => cleanMemory([{ ...record, ...change }, record])[0];
  expect(read({ times: 0 })?.times).toBe(1);
  expect(read({ times: 12_000 })?.times).toBe(9999);
  expect(read({ qv: 'a-b' })).toEqual(record);
  expect(read({ qv: 'ab==' })?.qv).toBe('ab==');
  // An id of 65 characters, an entry that is no object and a date that can't be parsed each cost
  // the whole entry, unlike a count out of range, which is moved to the nearest limit.
  expect(cleanMemory([{ ...record, requesterId: 'x'.repeat(65) }, null, { ...record, at: 'never' }])).toEqual(
    [],
  );
  expect(cleanMemory('x')).toEqual([]);
  const now = Date.parse('2026-02-01T00:00:00Z');
  const refusals = Array.from({ length: 60 }, (_, day): Demotion => {
    return { ...record, requesterId: day % 2 ? 'a' : 'b', at: new Date(now - day * DAY).toISOString() };
  });
  // Days 0 to 30 stay, 31 refusals of both requesters, so one that is exactly 30 days old still
  // counts. They come back oldest first, hence the reverse.
  const kept = cleanDemotions(refusals, now).map(({ at }) => at);
  expect(kept).toEqual(
    refusals
      .slice(0, 31)
      .map(({ at }) => at)
      .reverse(),
  );
  // Of 400 verdicts the last 300 stay, with the queries "100" to "399".
  const verdicts = Array.from({ length: 400 }, (_, index) => ({
    ...record,
    verdict: 'yes',
    query: `${index}`,
  }));
  const roots = [{ path: 'a', place: 'nowhere' }, { path: 'a' }];
  const justMe = cleanJustMe({ roots, verdicts, verdictsOwner: 'ada' });
  expect(justMe.verdicts.map(({ query }) => query)).toEqual(verdicts.slice(-300).map(({ query }) => query));
  expect(justMe.roots).toEqual([{ path: 'a', addedAt: '1970-01-01T00:00:00.000Z' }]);
});

test('whoever has everything forgotten and goes on keeps what is learned from then on', async () => {
  const phone = scriptedMemory();
  const page = phoneKeptPage(phone, () => ({}));
  await page.boot('ada');
  await page.store('photos').save('before');
  // The account is in use here, so the session closes it before erasing. That is also why the next
  // boot opens it anew instead of returning early.
  expect(await page.erase(keptPageAccount('ada'))).toBe(true);
  await page.boot('ada');
  expect(await page.store('photos').load()).toBeNull();
  await page.store('photos').save('after');
  const next = phoneKeptPage(phone, () => ({}));
  await next.boot('ada');
  // Had the erase stayed due, this boot would have erased the account again, and "after" with it.
  expect(await next.store('photos').load()).toBe('after');
});

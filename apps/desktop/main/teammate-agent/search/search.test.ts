/*
 * Runs a whole agent on a temporary home folder and asks it for files as a person would. A test
 * writes files, shares their folders and waits until they are indexed, then searches, reads by
 * `ref` or takes values out of them. The agent and the folder are made anew for each test, so
 * nothing carries over. Sharing has to come after the writing where a test doesn't poll for the
 * change itself.
 */
import {
  mkdirSync,
  mkdtempSync,
  readFileSync,
  realpathSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { strToU8, zipSync } from 'fflate';
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import type { OfferAnswer, OfferPlaintext } from '#shared/teammate/records/offers.ts';
import { type Agent, createAgent } from '../agent.ts';
import { answerFor } from '../answering/chosen-files.ts';
import type { OfferedList } from '../answering/offered-lists.ts';
import { createFileAddresses } from '../file-addresses.ts';

let folder: string;
let agent: Agent;

beforeEach(async () => {
  // The temporary directory may itself be reached through a link on some systems. Resolved here,
  // the paths built on it are real ones.
  folder = realpathSync(mkdtempSync(join(tmpdir(), 'lx-search-')));
  const home = join(folder, 'home');
  agent = await createAgent({
    folder: join(folder, 'agent'),
    secrets: { available: async () => false, seal: async () => new Uint8Array(), open: async () => '' },
    person: { userId: 'local', displayName: 'Ben' },
    service: null,
    deviceName: 'Ben’s computer',
    platform: 'linux',
    desk: {
      home,
      downloads: join(home, 'Downloads'),
      pickFolder: async () => join(home, 'Papers'),
      open: async () => {},
      showInFolder: async () => {},
    },
    log: { debug: () => {}, info: () => {}, warn: (message, fields) => console.warn(message, fields ?? '') },
    files: createFileAddresses(),
    tell: () => {},
  });
});
// The agent ends first, because its own folder, too, lies in the one that is deleted.
afterEach(async () => {
  await agent.end();
  rmSync(folder, { recursive: true, force: true });
});

function write(path: string, content: string | Uint8Array): string {
  const full = join(folder, 'home', path);
  mkdirSync(dirname(full), { recursive: true });
  writeFileSync(full, content);
  return full;
}

/**
 * The text goes into the XML as it is, so it must not contain "<" or "&". `media` adds further
 * entries to the archive under their full paths.
 */
const docx = (text: string, media: Record<string, Uint8Array> = {}) =>
  zipSync({ 'word/document.xml': strToU8(`<w:document><w:p><w:t>${text}</w:t></w:p></w:document>`), ...media });

/**
 * Adding a folder doesn't mean that its files have been read, so this waits until no folder is
 * indexing any more. Without that, a search could run on a half-filled index.
 */
async function share(...names: string[]) {
  const { folders } = agent.core;
  for (const name of names) await folders.add(join(folder, 'home', name));
  await expect.poll(() => folders.list().some(({ indexing }) => indexing)).toBe(false);
}

/**
 * The time of asking is fixed, so that words like "latest" don't depend on the day of the run. At
 * most 10 rows come back unless `options` says otherwise.
 */
async function find(ask: string, options: { isTyped?: boolean } = {}) {
  const { search, folders } = agent.core;
  const reading = await search.understand(ask, '2026-12-28T10:00:00Z');
  return search.find(reading, { folders: folders.list(), limit: 10, ...options });
}

const first = async (ask: string) => (await find(ask))[0]?.name;

test('files are found by what people call them, in other languages too, and by their words', async () => {
  write('Papers/Mietvertrag Hafenstraße 2024.txt', 'Mietvertrag\nzwischen Ben und Rossi, unterschrieben');
  write('Papers/Lease 2019.txt', 'Lease agreement, signed');
  write('Papers/2025/Invoice 0317.html', '<h1>Invoice</h1><p>March 2025, Harbour Coffee</p>');
  write('Papers/2025/Invoice 0417.html', '<h1>Invoice</h1><p>April 2025, Harbour Coffee</p>');
  write('Papers/scan0007.docx', docx('Roof repair: what the roofer found in the attic'));
  write('Papers/采购合同.txt', '甲方与乙方签订采购合同');
  await share('Papers');
  // The ask is English and the paper German. The year decides between it and the other lease,
  // which is signed as well.
  expect(await first('the signed lease from 2024')).toBe('Mietvertrag Hafenstraße 2024.txt');
  expect(await first('the 2019 lease')).toBe('Lease 2019.txt');
  expect(await first('invoice from Harbour Coffee for April')).toBe('Invoice 0417.html');
  expect(await first('latest invoice')).toBe('Invoice 0417.html');
  expect(await first('what the roofer said about the attic')).toBe('scan0007.docx');
  expect(await first('合同')).toBe('采购合同.txt');
  expect((await find('all invoices from 2025')).map(({ name }) => name).toSorted()).toEqual([
    'Invoice 0317.html',
    'Invoice 0417.html',
  ]);
  // Where nothing fits, the list is empty; the least bad files aren't offered instead.
  expect(await find('the wedding photos')).toEqual([]);
  // "Roo" is a word of its own, unless somebody is still typing it.
  expect(await find('roo')).toEqual([]);
  // With `isTyped`, "roo" also counts as the beginning of "Roof" and "roofer".
  expect((await find('roo', { isTyped: true })).map(({ name }) => name)).toEqual(['scan0007.docx']);
});

test('a file counts as read only when all of it was, and says what is private in it', async () => {
  write('Papers/plain.txt', 'The harbour plan');
  write('Papers/account.txt', 'harbour account IBAN DE89 3704 0044 0532 0130 00');
  // The text can be read, but the large picture beside it may hold more, so the file counts as
  // partly read.
  write('Papers/scan.docx', docx('harbour', { 'word/media/image1.png': new Uint8Array(100_000) }));
  write('Papers/harbour.jpg', new Uint8Array(10));
  write('Papers/harbour broken.docx', 'no archive');
  await share('Papers');
  const rows = await find('harbour');
  // What is private goes before the other states, and `partial` before `isUnread`. A file that
  // wasn't found at all makes this throw, so each check also proves that the search returned it.
  const stateOf = (name: string) => {
    const { partial, isUnread, sensitive } = rows.find((row) => row.name === name)!;
    return sensitive ?? (partial ? 'partial' : isUnread ? 'unread' : 'whole');
  };
  expect(stateOf('plain.txt')).toBe('whole');
  expect(stateOf('account.txt')).toContain('iban');
  for (const name of ['scan.docx', 'harbour broken.docx']) expect(stateOf(name)).toBe('partial');
  // Only its name says "harbour"; nothing was read in it.
  expect(stateOf('harbour.jpg')).toBe('unread');
});

test('nothing outside the shared folders is found or read, whatever leads there', async () => {
  const secret = write('Private/secret plan.txt', 'harbour');
  write('Papers/plan.txt', 'harbour');
  write('Papers/.hidden/plan.txt', 'harbour');
  write('Papers/Kept out/plan.txt', 'harbour, for nobody');
  // One link leads to a file outside, the next to the whole folder around it. Both have to be
  // ignored while the folder is walked.
  symlinkSync(secret, join(folder, 'home/Papers/link.txt'));
  symlinkSync(dirname(secret), join(folder, 'home/Papers/links'));
  // The inner folder is shared by itself as well. Its file must then turn up once, under the inner
  // name, and not a second time under "Papers".
  await share('Papers', 'Papers/Kept out');
  const { folders, search } = agent.core;
  const kept = await find('harbour');
  expect(kept.map(({ folder }) => folder).toSorted()).toEqual(['Kept out', 'Papers']);
  await folders.remove(join(folder, 'home/Papers/Kept out'));
  // These refs were handed out before the removal. The one from the removed folder no longer
  // opens, although the folder around it is still shared.
  for (const { ref, folder } of kept) expect(Boolean(await search.read(ref))).toBe(folder === 'Papers');
  expect(await search.read('../../etc/passwd')).toBeNull();

  // The file itself gives way to a link.
  const { ref, path } = kept.find((row) => row.folder === 'Papers')!;
  // The path and the ref stay the same, but a link now stands where the file was. What was found
  // at indexing isn't enough: reading has to look at the path again.
  rmSync(path);
  symlinkSync(secret, path);
  expect(await search.read(ref)).toBeNull();
  await folders.remove(join(folder, 'home/Papers'));
  // One rule outlives both removals, and it keeps its folder from being asked.
  expect(folders.list().map(({ mode }) => mode)).toEqual(['never']);
});

test('of a removed folder, no word stays on the disk', async () => {
  for (let at = 0; at < 40; at++) {
    write(`Private/letter ${at}.txt`, `Dear Quillfeather, the lighthouse ${at} is yours`);
    write(`Papers/plan ${at}.txt`, `The harbour plan ${at}`);
  }
  await share('Papers', 'Private');
  const { index } = agent.core.search.own;
  // The word is looked for in the raw bytes of the database and of its write-ahead log, where
  // deleted rows can linger. As latin1, any byte is a character, so binary content can be searched
  // too.
  const onDisk = () =>
    [index, `${index}-wal`].some((path) => /quillfeather/i.test(readFileSync(path, 'latin1')));
  // Shows that the word can be seen in the bytes at all; otherwise its absence later would prove
  // nothing.
  expect(onDisk()).toBe(true);
  await agent.core.folders.remove(join(folder, 'home/Private'));
  // The bytes may go only some time after `remove` has resolved, hence the polling.
  await expect.poll(onDisk, { timeout: 5000 }).toBe(false);
  // The 40 plans are still indexed; 10 is the limit in `find`.
  expect(await find('harbour')).toHaveLength(10);
});

test('values are read out of the files that speak of them', async () => {
  write('Papers/EIN letter.txt', 'Harbour Works LLC\nEmployer Identification Number: 12-3456789');
  await share('Papers');
  const { search, folders } = agent.core;
  const values = async (ask: string) =>
    search.findValues(await search.understand(ask, '2026-12-28T10:00:00Z'), { folders: folders.list() });
  expect(await values('what is our EIN?')).toMatchObject({
    fieldAsk: { field: 'us.ein' },
    answers: [{ value: '12-3456789', sourceName: 'EIN letter.txt' }],
  });
  // This asks for the paper, not for the number on it, so there are no values to give.
  expect(await values('the EIN letter')).toBeNull();
});

test('what was approved is that value, also when the file holds another one by now', async () => {
  const letter = (ein: string) => `Harbour Works LLC\nEmployer Identification Number: ${ein}`;
  write('Papers/EIN letter.txt', letter('12-3456789'));
  await share('Papers');
  const { search, folders } = agent.core;
  const offerNow = async () => {
    const ask = await search.understand('what is our EIN?', '2026-12-28T10:00:00Z');
    const { answers } = (await search.findValues(ask, { folders: folders.list() }))!;
    return { answers } as OfferPlaintext;
  };
  // The casts leave these objects with just the fields given here; `answerFor` gets no complete
  // records.
  const asked = { id: 'ask', target: { id: 'target' } } as ReceivedAsk;
  const send = (offer: OfferPlaintext, aref: string) =>
    answerFor(agent.core, asked, { offer } as OfferedList, { aref }, 'phone').items[0]!.value;
  // The `aref` is a hash of the file's ref, the field and the value. It therefore changes with the
  // value, even where the file stays the same.
  const before = await offerNow();
  const [{ aref }] = before.answers as [OfferAnswer];
  expect(send(before, aref)).toBe('12-3456789');
  write('Papers/EIN letter.txt', letter('98-7654321'));
  // Nobody asks for a new reading here: the agent notices the changed file by itself, and the
  // offer is made again until it shows the new number.
  await expect.poll(async () => (await offerNow()).answers![0]?.value).toBe('98-7654321');
  const after = await offerNow();
  // The old `aref` names a value that the new list doesn't have. It must fail, and not send the
  // number that took its place.
  expect(() => send(after, aref)).toThrow('gone');
});

// Paths with a leading slash are taken as they are, the others lie in the temporary folder.
// "agent" is where the agent keeps its own data.
test.each([
  ['/', 'TOO_BROAD'],
  ['home', 'TOO_BROAD'],
  ['/usr', 'BLOCKED_ROOT'],
  ['home/.ssh', 'CREDENTIAL_FOLDER'],
  ['home/.cache', 'ROOT_NOT_ALLOWED'],
  ['agent', 'ROOT_NOT_ALLOWED'],
  ['home/keys', 'CREDENTIAL_FOLDER'],
  ['home/nowhere', 'NOT_A_FOLDER'],
])('%s isn’t shared: %s', async (path, code) => {
  for (const name of ['.ssh/id', '.cache/x']) write(name, '');
  // "keys" has a harmless name but leads to ".ssh", so it is refused for where it leads.
  symlinkSync(join(folder, 'home/.ssh'), join(folder, 'home/keys'));
  const full = path.startsWith('/') ? path : join(folder, path);
  await expect(agent.core.folders.add(full)).rejects.toMatchObject({ code });
});

test('a Muller isn’t a Müller: the file comes first that spells the name as the ask does, and says how it does', async () => {
  // The two letters differ in nothing but the name, and both spellings are asked for, so neither
  // can win just by its place in the index.
  for (const name of ['Müller', 'Muller'])
    write(`Clients/${name}/Engagement letter.txt`, `Engagement letter\nOur client ${name} retains us.`);
  await share('Clients');
  for (const name of ['Müller', 'Muller']) {
    const [file] = await find(`${name}'s engagement letter`);
    expect(file).toMatchObject({ folder: `Clients/${name}` });
    // The reason shown has the spelling of the ask, with its accent, though words are looked up
    // without accents.
    expect(file!.why).toContainEqual({ k: 'content', terms: expect.arrayContaining([name.toLowerCase()]) });
  }
});

/*
 * Runs one agent over a temporary home and speaks to it as a window does, by area and verb, then
 * checks its answers, its events and the files on disk. The tests share that agent, its index, the
 * variables below and what earlier tests have left, so their order matters, and many remove what
 * they wrote because later ones count files. The index follows the disk in the background, which
 * is why so many expectations poll. The desk and the workspace are stubs that note what was asked
 * of them.
 */
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  realpathSync,
  renameSync,
  rmSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, dirname, join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { FindRow } from '#shared/asks/records/find-row.ts';
import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import type { ChatAnswer } from '#shared/teammate/records/chat-answer.ts';
import type { MineResult, WholeSet } from '#shared/teammate/records/mine.ts';
import type { OwnFolder, PlaceStatus } from '#shared/teammate/records/own-folders.ts';
import type { SentFile, SentVersion } from '#shared/teammate/records/own-sends.ts';
import type { TriedSearch } from '#shared/teammate/records/tried-search.ts';
import { type Agent, createAgent } from '../agent.ts';
import { createFileAddresses } from '../file-addresses.ts';
import type { MountedDrive } from './drives.ts';

let folder: string;
let home: string;
let agent: Agent;
/**
 * What the stubbed folder dialog answers. A test sets it before it calls "add" without a path, or
 * "place".
 */
let picked: string | null = null;
/**
 * Each event that the agent tells, in order. Some carry a status instead of a result, so readers
 * have to check which one is there.
 */
const told: { type: string; result: MineResult }[] = [];
/**
 * A bare path was opened by the system, "here" stands before one opened in the workspace, and
 * "folder of" before one only shown in its folder.
 */
const opened: string[] = [];
/**
 * Holds two shapes: old path, new path and kind of a move within the workspace, or a page and its
 * text from before its addresses were changed.
 */
const followed: string[][] = [];
/** Names of files that a page may not take along. */
const strangers: string[] = [];
/**
 * The stubbed desk reads this whenever it is asked for drives. After a change, the agent has to
 * look again.
 */
let plugged: MountedDrive[] = [];

// Reading asks for the first time takes a moment, in each new agent.
beforeAll(async () => {
  // The temporary folder can be a symbolic link, as on macOS. Resolved here, so that paths the
  // agent reports can be compared as text.
  folder = realpathSync(mkdtempSync(join(tmpdir(), 'lx-own-')));
  home = join(folder, 'home');
  write('Lumivex/Clients/Offer Harbour Studio.html', '<h1>Offer</h1><p>The second floor, from May</p>');
  write('Lumivex/Budget 2026.txt', 'rent, coffee, a new roof');
  const workspace = {
    folder: join(home, 'Lumivex'),
    open: (path: string) => void opened.push(`here ${path}`),
    // Inside this function the name means its own arguments, not the list of events above.
    placed: async (...told: string[]) => void followed.push(told),
    takingAlong: () => async (_: string, file: string) => !strangers.includes(basename(file)),
    readdressed: async (page: string, before: Uint8Array) =>
      void followed.push([page, Buffer.from(before).toString()]),
  };
  // Without a service nobody else can be reached, so the tests play the asking side themselves.
  // The platform is fixed, to get the same behaviour on each machine.
  agent = await createAgent({
    folder: join(folder, 'agent'),
    secrets: { available: async () => false, seal: async () => new Uint8Array(), open: async () => '' },
    person: { userId: 'local', displayName: 'Ben Okafor' },
    service: null,
    deviceName: 'Ben’s computer',
    platform: 'linux',
    desk: {
      home,
      downloads: join(home, 'Downloads'),
      drives: async () => plugged,
      workspace,
      // A closure, not the value: a test can change the answer after the agent was made.
      pickFolder: async () => picked,
      open: async (path) => void opened.push(path),
      showInFolder: async (path) => void opened.push(`folder of ${path}`),
    },
    log: { debug: () => {}, info: () => {}, warn: (message, fields) => console.warn(message, fields ?? '') },
    files: createFileAddresses(),
    tell: (_area, event) => void told.push(event as never),
  });
});
afterAll(async () => {
  // Ended before its folder goes, so that it no longer writes there. The retries help where the
  // system holds on to a file a little longer.
  await agent.end();
  rmSync(folder, { recursive: true, force: true, maxRetries: 5, retryDelay: 100 });
});

/**
 * The path counts from the home, and folders on the way are made. A file that is there already is
 * overwritten, which some tests use as a change.
 */
function write(path: string, text: string): string {
  const full = join(home, path);
  mkdirSync(dirname(full), { recursive: true });
  writeFileSync(full, text);
  return full;
}

/**
 * The arguments go as one list, which the area spreads again into the parameters of the verb.
 */
const mine = <Answer>(verb: string, ...given: unknown[]) =>
  agent.call(`w3:mine:${verb}`, given) as Promise<Answer>;

/** All folders have been read. */
async function read(): Promise<void> {
  // A folder whose reading hasn't begun could say that it isn't indexing, so it must have counted
  // something, too. With an empty folder among them this would wait until it times out.
  const isRead = async () =>
    (await mine<OwnFolder[]>('folders')).every(({ indexing, total }) => !indexing && total > 0);
  await expect.poll(isRead).toBe(true);
}

/**
 * The number of the latest search. Events are matched to their search by it, so each search needs
 * a new one.
 */
let seq = 0;

/** By name at once, and then by what the files say. */
async function search(query: string): Promise<{ atOnce: string[]; soon: string[]; last: MineResult }> {
  const first = await mine<MineResult>('search', query, ++seq);
  // Compares with the shared number at the time of the poll, so searches through this helper must
  // run one after the other. A second one started meanwhile would make the first wait for the
  // wrong answer.
  const refined = () => told.find(({ type, result }) => type === 'mine-results' && result.seq === seq)?.result;
  // A first answer that is refined already is the last one, and no event has to be waited for.
  if (first.stage !== 'refined') await expect.poll(refined).toBeTruthy();
  const names = (rows: FindRow[]) => rows.map(({ name }) => name);
  const last = first.stage === 'refined' ? first : refined()!;
  return { atOnce: names(first.rows), soon: names(last.rows), last };
}

test('the pages on this computer are found from the first letters on, and by what they say', async () => {
  // Everything is read first, so that the searches below can be asked once.
  await read();
  expect((await search('of')).atOnce).toEqual(['Offer Harbour Studio.html']);
  expect((await search('harbour offer')).atOnce).toEqual(['Offer Harbour Studio.html']);
  // Letters from the middle of a word are enough, and the next line takes one word from the folder
  // and one from the name.
  expect((await search('arbou')).atOnce).toEqual(['Offer Harbour Studio.html']);
  expect((await search('clients stu')).atOnce).toEqual(['Offer Harbour Studio.html']);
  // These words stand only inside the file, so they are looked for in the later answer and not in
  // the one by names.
  expect((await search('new roof')).soon).toEqual(['Budget 2026.txt']);
  expect((await search('zebra')).soon).toEqual([]);
});

test('what was mistyped is searched for as it was meant, and as it was typed for whoever wants that', async () => {
  const { soon, last } = await search('Harbuor');
  expect([soon, last.spell]).toEqual([['Offer Harbour Studio.html'], { shown: 'Harbour' }]);
  // Asked without the helper, which passes no options. As typed, the word finds nothing and no
  // spelling is offered.
  const typed = await mine<MineResult>('search', 'Harbuor', ++seq, { asTyped: true });
  expect([typed.rows, typed.spell]).toEqual([[], undefined]);
  expect((await search('Harbour')).last.spell).toBeUndefined();
});

test('a whole folder with a year in its name is all that lies there', async () => {
  // One name speaks of 2024 though it lies in the folder of 2025. It must count all the same, as
  // the folder decides.
  const files = ['Return.txt', 'Assessment from 2024.txt', 'Commute.txt'];
  for (const name of files) write(`Lumivex/Taxes 2025/${name}`, name);
  write('Lumivex/Taxes 2024/Return of last year.txt', 'refund');
  const whole = async () => mine<WholeSet | null>('all', 'the whole folder Taxes 2025');
  // The answer can be null until the new folder is known, hence the optional access. The three
  // files there count, and the one in "Taxes 2024" doesn't.
  await expect.poll(async () => (await whole())?.sure, { timeout: 10_000 }).toBe(files.length);
  for (const name of ['Taxes 2025', 'Taxes 2024']) rmSync(join(home, 'Lumivex', name), { recursive: true });
  // Waits until the index has let go of them, too, or they could turn up in the searches of later
  // tests.
  await expect.poll(async () => (await search('commute')).soon).toEqual([]);
});

test('a document is found by its own name, and so it is called', async () => {
  const file = write('Lumivex/Trip to Lisbon/index.html', '<h1>Trip</h1><p>We leave on Friday</p>');
  // The file is called index.html on disk. It is shown under the name of its folder with the
  // ending kept, yet the word "index" still finds it.
  for (const words of ['trip lis', 'index'])
    await expect.poll(async () => (await search(words)).atOnce).toEqual(['Trip to Lisbon.html']);
  const refs = (await mine<MineResult>('search', 'trip lis', ++seq)).rows.map(({ ref }) => ref);
  picked = join(home, 'Pocket');
  mkdirSync(picked);
  await mine<PlaceStatus>('place', { op: 'copy', refs });
  // The copy gets the name that was shown, not the one on disk.
  await expect.poll(() => readdirSync(join(home, 'Pocket'))).toEqual(['Trip to Lisbon.html']);
  rmSync(dirname(file), { recursive: true });
  await expect.poll(async () => (await search('lisbon')).soon).toEqual([]);
});

test('whoever types in two windows is answered in both, each by its last letters', async () => {
  // Each window counts from its own start, far from the other. So 10,000,001 takes the place of
  // 10,000,000, while 20,000,000 leaves both alone though it is higher.
  const [here, there] = [10_000_000, 20_000_000];
  const answers = await Promise.all([
    mine<MineResult>('search', 'off', here),
    mine<MineResult>('search', 'roof', there),
    mine<MineResult>('search', 'offer', here + 1),
  ]);
  expect(answers[0]!.stage).toBe('superseded');
  // An answer may have come directly or as an event, so both are looked through, and the latest
  // refined one counts. Events without a result drop out.
  const named = (seq: number) =>
    [...answers, ...told.flatMap(({ result }) => result ?? [])]
      .findLast((answer) => answer.seq === seq && answer.stage === 'refined')
      ?.rows.map(({ name }) => name);
  await expect.poll(() => named(there)).toEqual(['Budget 2026.txt']);
  await expect.poll(() => named(here + 1)).toEqual(['Offer Harbour Studio.html']);
});

test('a folder that the person picks is searched, for nobody but them, until they remove it', async () => {
  write('Papers/Đà Nẵng trip.txt', 'tickets');
  // The first "add" names no path, so the dialog answers with this one.
  picked = join(home, 'Papers');
  await mine('add');
  await read();
  // By now the folder is searched already, so naming its path is allowed and gives the same
  // folder.
  expect(await mine('add', picked)).toMatchObject({ path: picked });
  // Plain letters find the name with its marks, also the Đ.
  expect((await search('da nang')).atOnce).toEqual(['Đà Nẵng trip.txt']);
  const { core } = agent;
  const ask = await core.search.understand('da nang trip', new Date().toISOString());
  // This search goes over the shared folders only, so a folder of the person's own must yield
  // nothing here.
  expect(await core.search.find(ask, { folders: core.folders.list(), limit: 9 })).toEqual([]);

  // Only the name changes. The index has to notice that by itself, as nothing asks it to read
  // again.
  renameSync(join(home, 'Papers/Đà Nẵng trip.txt'), join(home, 'Papers/Huế trip.txt'));
  await expect.poll(async () => (await search('trip')).atOnce).toEqual(['Huế trip.txt']);
  await mine('remove', picked);
  await expect.poll(async () => (await search('trip')).soon).toEqual([]);
  // A window names only what was suggested to it.
  for (const path of [folder, join(home, 'Lumivex/Clients')])
    await expect(mine('add', path)).rejects.toThrow('ROOT_NOT_ALLOWED');
  // The home itself is refused even though it was picked in the dialog.
  picked = home;
  await expect(mine('add')).rejects.toThrow('TOO_BROAD');
});

test('a shared folder inside the own ones is found once', async () => {
  // The folder now lies in both sets, inside the person's own and as a shared one. It stays
  // shared, and later tests rely on that.
  await agent.core.folders.add(join(home, 'Lumivex/Clients'));
  await expect.poll(async () => (await search('offer')).soon).toEqual(['Offer Harbour Studio.html']);
  await expect.poll(() => agent.core.folders.list()[0]!.indexing).toBe(false);
  // Asked again once the shared folder has been read: the second reading must not add the same
  // file again.
  expect((await search('offer')).soon).toEqual(['Offer Harbour Studio.html']);
  expect((await search('budget')).atOnce).toEqual(['Budget 2026.txt']);
  // What is searched because others may ask for it isn't offered to be searched, too.
  write('Documents/Plan.txt', 'a plan');
  // Asked before and after Documents is shared. It has to be offered first, or its absence later
  // would prove nothing.
  const suggested = async () => ((await mine('suggestions')) as { name: string }[]).map(({ name }) => name);
  expect(await suggested()).toContain('Documents');
  await agent.core.folders.add(join(home, 'Documents'));
  expect(await suggested()).not.toContain('Documents');
  await agent.core.folders.remove(join(home, 'Documents'));
  rmSync(join(home, 'Documents'), { recursive: true });
});

test('of two things that are named together, one file each is meant', async () => {
  // The file names say nothing of what is inside, so the match can come only from the text.
  write('Lumivex/a1.txt', 'Lease agreement\nThe second floor, signed in May');
  write('Lumivex/c3.txt', 'Lease of a car\nSigned in 2022');
  write('Lumivex/b2.txt', 'Certificate of insurance\nLiability cover for the studio');
  const meant = async (query: string) => {
    const { glance, rows } = (await search(query)).last;
    // The first rows, as many as the glance calls likely, are those that are meant. Any other kind
    // of glance counts as nothing, so the poll goes on.
    return glance?.cardinality === 'several' ? rows.slice(0, glance.likely).map(({ name }) => name) : [];
  };
  const ask = 'send the lease and the insurance certificate to Ada';
  // Two leases fit equally well. Either will do, but not both.
  const lease = expect.stringMatching(/a1|c3/);
  await expect.poll(() => meant(ask)).toEqual([lease, 'b2.txt']);
  // No passport has been written yet, so only the lease remains, and nothing else may fill the
  // place.
  expect(await meant('the lease and the passport')).toEqual([lease]);
  for (const name of ['a1.txt', 'b2.txt', 'c3.txt']) rmSync(join(home, 'Lumivex', name));
});

test('what moves, comes or goes is known where it lies now, and for whom', async () => {
  // Folder and name together, since the test is about where a file lies and not only whether it is
  // found.
  const namesOf = async (query: string) =>
    (await search(query)).last.rows.map(({ folder, name }) => `${folder}/${name}`);
  write('Lumivex/Boats/Old/Zinc one.txt', 'one');
  await expect.poll(() => namesOf('zinc')).toEqual(['Lumivex/Boats/Old/Zinc one.txt']);
  // Another folder takes the name at once.
  renameSync(join(home, 'Lumivex/Boats'), join(home, 'Lumivex/Ships'));
  write('Lumivex/Boats/Old/Zinc two.txt', 'two');
  // In order of their paths, because the answer is sorted before it is compared. Rank isn't tested
  // here.
  const both = ['Lumivex/Boats/Old/Zinc two.txt', 'Lumivex/Ships/Old/Zinc one.txt'];
  await expect.poll(async () => (await namesOf('zinc')).toSorted()).toEqual(both);
  // A file in the new folder of the old name shows that this one is followed, too, and not only
  // the one that was renamed.
  write('Lumivex/Boats/Old/Zinc three.txt', 'three');
  await expect.poll(() => namesOf('zinc')).toHaveLength(3);

  // The folder was the person's own when it was first looked at, and is shared now.
  write('Lumivex/Clients/Zinc four.txt', 'four');
  const { core } = agent;
  const ask = await core.search.understand('zinc four', new Date().toISOString());
  // Seen from the shared folder, the place is "Clients". The person's own searches above name it
  // from further up, as in "Lumivex/Boats/Old".
  await expect
    .poll(() => core.search.find(ask, { folders: core.folders.list(), limit: 9 }))
    .toMatchObject([{ name: 'Zinc four.txt', folder: 'Clients' }]);
  for (const folder of ['Boats', 'Ships']) rmSync(join(home, 'Lumivex', folder), { recursive: true });
  rmSync(join(home, 'Lumivex/Clients/Zinc four.txt'));
  // The later tests write into the same folder, so the index must be empty of these first.
  await expect.poll(() => namesOf('zinc')).toEqual([]);
});

test('a searched folder that was away for a while is looked at anew', async () => {
  const path = dirname(write('Errands/shoes.txt', 'to the cobbler'));
  picked = path;
  await mine('add');
  await expect.poll(async () => (await search('cobbler')).soon).toEqual(['shoes.txt']);
  // Stands for a folder that can't be reached for a while, such as one on a share.
  renameSync(path, `${path} away`);
  // It is noticed after a second.
  await new Promise((resolve) => setTimeout(resolve, 2500));
  renameSync(`${path} away`, path);
  // Written only after the folder is back, so it is found only if the folder is really looked at
  // again and not just shown from memory.
  write('Errands/keys.txt', 'to the locksmith');
  await expect.poll(async () => (await search('locksmith')).soon).toEqual(['keys.txt']);
  await mine('remove', path);
});

test('what the person keeps from others, they still find themself', async () => {
  const { core } = agent;
  write('Lumivex/Clients/Kept/Reference Chiara.txt', 'She left in May');
  // Shared and taken back at once, inside the shared folder Clients. That leaves it excluded from
  // what others can find, though its parent is still shared.
  await core.folders.add(join(home, 'Lumivex/Clients/Kept'));
  await core.folders.remove(join(home, 'Lumivex/Clients/Kept'));
  await expect.poll(async () => (await search('reference chiara')).soon).toEqual(['Reference Chiara.txt']);
  const ask = await core.search.understand('reference chiara', new Date().toISOString());
  expect(await core.search.find(ask, { folders: core.folders.list(), limit: 9 })).toEqual([]);
  const { ref } = (await mine<MineResult>('search', 'reference chiara', ++seq)).rows[0]!;
  // The very ref that the person's own search gave is refused on the way that others use, so
  // knowing a ref is no way around the rule.
  expect(await core.search.read(ref)).toBeNull();
});

test('a page opens in this program, another file in the system’s, and what would run only shows in its folder', async () => {
  const page = join(home, 'Lumivex/Clients/Offer Harbour Studio.html');
  const text = join(home, 'Lumivex/Budget 2026.txt');
  // What the script says doesn't matter, as it is never run: its ending alone decides.
  const script = write('Lumivex/lease.sh', 'rm -r ~');
  await expect.poll(async () => (await search('lease')).atOnce).toEqual(['lease.sh']);
  const refOf = async (query: string) => (await mine<MineResult>('search', query, ++seq)).rows[0]!.ref;
  // One after the other, so that the list of what was opened keeps this order.
  for (const query of ['offer', 'budget', 'lease']) await mine('view', await refOf(query));
  expect(opened).toEqual([`here ${page}`, text, `folder of ${script}`]);
  // The ref is taken while the file exists. What is tested is a file that vanishes between search
  // and click.
  const gone = await refOf('budget');
  rmSync(text);
  await expect(mine('view', gone)).rejects.toThrow('FILE_GONE (404)');
  expect((await mine<FindRow[]>('recent', 1)).map(({ name }) => name)).toEqual(['lease.sh']);
});

test('beside a name, papers come before programs, and what has none of the words waits behind them', async () => {
  const runs = write('Lumivex/Lease.sh', 'echo');
  const paper = write('Lumivex/Lease flat.txt', 'Lease of the flat');
  // Made older than the script, so that the paper can't come first just for being newer.
  utimesSync(paper, new Date('2024-05-01'), new Date('2024-05-01'));
  const other = write('Lumivex/Papers 9.txt', 'A contract and an agreement');
  // The script from the test before, with a small letter, is left out of the comparison.
  const found = async () => (await search('lease')).atOnce.filter((name) => name.startsWith('Lease'));
  await expect.poll(found).toEqual(['Lease flat.txt', 'Lease.sh']);
  await read();
  const { soon, last } = await search('lease');
  // The rows from this number on stand behind the cut. The paper has to be in the list, too: a
  // position of -1 would fail here.
  expect(soon.indexOf('Papers 9.txt')).toBeGreaterThanOrEqual(last.cut!.shown);
  for (const path of [runs, paper, other]) rmSync(path);
});

test('“all” of a kind is one set, without what has to be looked at first', async () => {
  for (const month of ['January', 'February', 'March'])
    write(`Lumivex/Invoice ${month}.txt`, `Invoice for ${month}`);
  // The account number makes this one something to look at first, so it is counted apart from the
  // other three.
  write('Lumivex/Invoice April.txt', 'Invoice, to be paid to IBAN DE89 3704 0044 0532 0130 00');
  await expect.poll(async () => (await search('invoice')).soon.length).toBe(4);
  await read();
  const set = await mine<WholeSet>('all', 'all invoices', 1);
  // The kinds cover only the three that are sure, not the one that is held back.
  expect(set).toMatchObject({ sure: 3, held: 1, kinds: { text: 3 }, complete: true });
  // From position 1 on with room for 5, two of the three rows remain, while the total stays 3.
  const page = await mine<{ rows: FindRow[]; total: number }>('allPage', set.key, 'sure', 1, 5);
  expect([page.rows.length, page.total]).toEqual([2, 3]);
  const refs = page.rows.map(({ ref }) => ref);
  // Gives back only those refs that belong to the set, so the invented one drops out.
  expect(await mine('allHas', set.key, [...refs, 'another'])).toEqual(refs);
  // One invoice is asked for, not all of a kind, so there is no set.
  expect(await mine('all', 'the invoice of March', 2)).toBeNull();
});

test('of a year, its own papers are shown, and those of others wait behind them', async () => {
  // Counted from today, so that "last year" in the questions means the same year whenever this
  // runs.
  const year = new Date().getFullYear() - 1;
  for (const month of ['01', '02'])
    for (const one of [year - 1, year, year + 1])
      write(`Lumivex/Payslip ${one}-${month}.txt`, `Payslip ${one}-${month}`);
  // Nobody looks for code that a program has fetched, nor for half a file.
  write('Lumivex/site/node_modules/pay/payslips.txt', 'payslips');
  write('Lumivex/Payslip.txt.crdownload', 'pays');
  // Two months of three years make six. The fetched code and the half download would make it more.
  await expect.poll(async () => (await search('payslip')).soon.length).toBe(6);
  await read();
  const { soon, last } = await search('payslips from last year');
  // Only the two of last year stand before the cut, the newer month first. The other four are
  // still in the list behind it.
  expect(soon.slice(0, last.cut!.shown)).toEqual([`Payslip ${year}-02.txt`, `Payslip ${year}-01.txt`]);
  expect(soon).toHaveLength(6);
  // Papers of no other year say so above those that come closest.
  const { last: none } = await search(`payslip from February ${year - 2}`);
  // The oldest payslip is from one year later, so nothing fits. The cut then says what was missed,
  // here the time, and names it.
  expect(none.cut).toMatchObject({ how: 'closest', missed: 'time', missedWhen: `February ${year - 2}` });
  expect(none.cueQuestion).toBeUndefined();
  const missed = async (query: string) => (await search(query)).last.cut;
  expect(await missed('payslip spreadsheets')).toMatchObject({ missed: 'kind', missedKind: 'sheet' });
  expect(await missed('payslips with more than 10 pages')).toMatchObject({ missed: 'attribute' });
  const set = await mine<WholeSet>('all', 'all payslips from last year', 1);
  // Only the sum is fixed: in which of the two piles a payslip ends isn't the point here.
  expect(set.sure + set.held).toBe(2);
});

test('a drive is offered, searched, and its files are known while it is away', async () => {
  // The test has the drives looked at by hand and needn't wait for the agent to do so.
  const { drives } = agent.core.ownFiles;
  const path = dirname(write('Stick/Wedding speech.txt', 'Dear Chiara'));
  const stick = { path, name: 'STICK', card: false, encrypted: false };
  // What is passed replaces all that was plugged in, so a call without drives pulls everything
  // out.
  const plug = (...now: MountedDrive[]) => {
    plugged = now;
    return drives.look();
  };
  await plug(stick);
  // The words find nothing on the computer, and that is when the drive is offered.
  expect((await search('zebra')).last.drives).toEqual({
    offer: { name: 'STICK', card: false, encrypted: false },
    more: 0,
  });
  await mine('answerDrive', 'search', false);
  await expect.poll(async () => (await search('wedding')).atOnce).toHaveLength(1);
  await read();
  expect((await search('dear chiara')).last).toMatchObject({ rows: [{ drive: 'STICK' }] });
  const copy = write('Lumivex/Speech.txt', 'Dear Chiara');
  // The same text lies on the drive and on the computer. The empty entry is the copy that lies on
  // no drive.
  await expect
    .poll(async () => (await search('wedding speech')).last.rows[0]?.copiesOn)
    .toEqual([{ drive: 'STICK' }, {}]);
  rmSync(copy);

  // What was mounted is an empty folder now, or none.
  renameSync(path, join(home, 'Pulled out'));
  await plug();
  // The file is still found by what it says, out of the index, and marked as being away.
  await expect
    .poll(async () => (await search('dear chiara')).last.rows)
    .toMatchObject([{ drive: 'STICK', away: true }]);
  const [{ ref }] = (await search('wedding')).last.rows as [FindRow];
  expect((await mine<OwnFolder[]>('folders')).find((one) => one.path === path)?.away).toBe('STICK');
  // Not FILE_GONE: the file is only out of reach, and its ref stays good.
  await expect(mine('view', ref)).rejects.toThrow('DRIVE_OFFLINE');

  renameSync(join(home, 'Pulled out'), path);
  // Emptied, so that only news from after the drive is plugged in again can satisfy the poll.
  told.length = 0;
  await plug(stick);
  // The search that is still shown hears of it.
  await expect
    .poll(() => told.find(({ result }) => result?.drives?.back)?.result.drives?.back)
    .toEqual(['STICK']);
  opened.length = 0;
  // The ref from before the drive went away opens the file again, without a new search.
  await mine('view', ref);
  expect(opened).toEqual([join(path, 'Wedding speech.txt')]);
});

test('what was chosen for some words comes first for them, until it is forgotten', async () => {
  for (const year of [2023, 2024, 2025]) write(`Lumivex/Tax return ${year}.txt`, `Tax return of ${year}`);
  const rows = async (query: string) => (await mine<MineResult>('search', query, ++seq)).rows;
  await expect.poll(async () => (await rows('tax return')).length).toBe(3);
  const before = await rows('tax return');
  // The last of three, so that its rise to the top can come only from having been chosen.
  const wanted = before[2]!;
  const learn = (verb: string, given?: object) => agent.call(`w3:learn:${verb}`, given);
  // Refers to the search just made by its number. The rank counts from 0, so 2 is the third row.
  const act = { type: 'act', act: 'open', seq, ref: wanted.ref, rank: 2 };
  expect(await learn('search-event', { event: act })).toBe(true);
  await learn('search-event', { event: { type: 'end', how: 'closed' } });
  // The others must keep their order among themselves: what was learned lifts one row and doesn't
  // shuffle the rest.
  const others = before.filter((row) => row !== wanted).map(({ name }) => name);
  // The comma makes no difference: the words count as the same ones. The line below shows that a
  // part of them is enough, too.
  expect((await rows('Tax, return')).map(({ name }) => name)).toEqual([wanted.name, ...others]);
  expect((await rows('tax')).map(({ name }) => name)[0]).toBe(wanted.name);
  // One choice was noted, and it wasn't the first row, hence 0 right of 1.
  expect(await learn('search-summary')).toMatchObject({
    labelled: 1,
    remembered: 1,
    firstRight: { right: 0, of: 1 },
    firstRightBase: { right: 0, of: 1 },
  });
  await learn('search-forget');
  // Exactly the order from before, so nothing of the choice is left.
  expect((await rows('tax return')).map(({ ref }) => ref)).toEqual(before.map(({ ref }) => ref));
});

test('pinned files, and then those that were found lately, stand on the first page', async () => {
  const refOf = async (query: string) => (await mine<MineResult>('search', query, ++seq)).rows[0]!.ref;
  const [first, pinned] = [await refOf('tax return 2023'), await refOf('offer harbour')];
  // The 7 is no ref and is left out: the state below counts one recent file, not two.
  expect(await mine('finds.recent', [first, 7])).toBe(0);
  expect(await mine('finds.pin', pinned, true)).toMatchObject({ on: true, recent: 1, pinned: [pinned] });
  const names = async () => (await mine<FindRow[]>('recent', 3)).map(({ name }) => name);
  // The pinned file comes first although the other was noted before it.
  expect((await names()).slice(0, 2)).toEqual(['Offer Harbour Studio.html', 'Tax return 2023.txt']);
  // Three different names: a file that is pinned or recent isn't repeated among those that fill
  // the page.
  expect(new Set(await names()).size).toBe(3);
  await mine('finds.pin', pinned, false);
  expect((await names())[0]).toBe('Tax return 2023.txt');
});

test('found files are forgotten and no longer noted once that is turned off, and pinned ones stay', async () => {
  const { ref } = (await mine<MineResult>('search', 'tax return 2023', ++seq)).rows[0]!;
  // No file has this ref. The list keeps it as it is given, which is enough for this test.
  await mine('finds.pin', 'pinned', true);
  await mine('finds.recent', [ref]);
  // Turning it off empties the recent ones at once. A pin is a choice of the person and survives.
  expect(await mine('finds.set', false)).toMatchObject({ on: false, recent: 0, pinned: ['pinned'] });
  await mine('finds.recent', [ref]);
  expect(await mine('finds.state')).toMatchObject({ on: false, recent: 0 });
  // Turned on again, it starts empty: neither the old entry nor the one sent meanwhile comes back.
  expect(await mine('finds.set', true)).toMatchObject({ on: true, recent: 0 });
  await mine('finds.pin', 'pinned', false);
});

test('a question is answered out of the own files, covered where others could read it', async () => {
  write('Lumivex/Passport Ben.txt', 'Passport No.: X4829175\nDate of issue: 3 May 2021\n');
  // It is theirs, and has a number, too.
  write(
    'Lumivex/Car.txt',
    'Nordstern\nMotor policy\nPolicy number: KFZ-8812\nInsured: Ben Okafor\nVehicle: Volvo V60\n',
  );
  // Further papers with numbers, so that the answer must be the number of the right paper and not
  // just one that was found.
  write('Lumivex/Invoice 17.txt', 'Harbour Studio\nInvoice\nInvoice number: HS-2024-017\nTotal: 420.00 EUR\n');
  await expect.poll(async () => (await search('passport')).atOnce).toHaveLength(1);
  await read();
  const ask = (line: string) => mine<ChatAnswer>('chat.ask', line);
  // The value comes in full together with the mark that it is to be covered. Polled, as a fact is
  // read out of the text after the file is found.
  await expect
    .poll(() => ask('what is my passport number'))
    .toMatchObject({ kind: 'value', value: 'X4829175', masked: true, rows: [{ name: 'Passport Ben.txt' }] });
  // No paper tells of such a lease, so the answer is empty instead of the closest thing.
  expect(await ask('the lease of the studio')).toEqual({ kind: 'none', rows: [] });
});

test('what was sent to whom is remembered, also after it was moved or changed', async () => {
  const path = write('Lumivex/Attic drawings.txt', 'The second floor');
  await expect.poll(async () => (await search('attic')).soon).toHaveLength(1);
  await read();
  const { core } = agent;
  const { ref } = (await mine<MineResult>('search', 'attic', ++seq)).rows[0]!;
  const requester = { userId: 'chiara-1', displayName: 'Chiara Rossi' };
  const sha256 = (await (await core.ownFiles.read(ref))!.sha256())!;
  // The size is that of "The second floor", 16 bytes, and the hash is that of the same text.
  const sent = { deliveryId: 'd', ref, path, name: 'Attic drawings.txt', sha256, sizeBytes: 16 };
  // From here on a copy of what is sent is kept, which lets it be opened after the file has
  // changed.
  await mine('sent.set', { on: true });
  // Called directly, as there is no service over which a file could really go out.
  await core.afterSend.run({ ask: { requester } as ReceivedAsk, rule: null, ...sent });
  const found = () => mine<SentFile[]>('sent.find', 'what did I send Chiara today');
  expect(await found()).toMatchObject([
    { name: 'Attic drawings.txt', to: 'Chiara Rossi', status: 'same', kept: true },
  ]);
  // The words fit the file but don't ask what was sent, so this verb leaves them to the ordinary
  // search.
  expect(await mine('sent.find', 'attic drawings')).toBeNull();

  renameSync(path, join(home, 'Lumivex/Clients/Attic.txt'));
  await expect
    .poll(async () => (await found())[0])
    .toMatchObject({ status: 'moved', nowName: 'Attic.txt', nowFolder: 'Lumivex/Clients' });
  // Put back, so that the change below is one of contents only and not of place.
  renameSync(join(home, 'Lumivex/Clients/Attic.txt'), path);

  writeFileSync(path, 'The third floor, then');
  await expect.poll(async () => (await found())[0]!.status).toBe('changed');
  opened.length = 0;
  await mine('sent.open', (await found())[0]!.id);
  // Opens the kept copy, with the text that was sent, and not the file with its new text.
  expect(readFileSync(opened[0]!, 'utf8')).toBe('The second floor');

  const later = (await (await core.ownFiles.read(ref))!.sha256())!;
  await core.afterSend.run({ ask: { requester } as ReceivedAsk, rule: null, ...sent, sha256: later });
  // The same file was sent twice with different contents. That gives two rows, and each knows of
  // both versions.
  expect((await found()).map(({ versions }) => versions)).toEqual([2, 2]);
  const versions = await mine<SentVersion[]>('sent.versions', (await found())[0]!.id);
  expect(versions.map(({ isHere }) => isHere)).toEqual([true, true]);
  // The newest stands first, so position 1 is the first sending.
  await mine('sent.open', versions[1]!.id);
  expect(readFileSync(opened[1]!, 'utf8')).toBe('The second floor');
  await mine('sent.set', { on: false });
  // Turning it off also drops the copies kept so far, so a version that could be opened a moment
  // ago no longer can.
  await expect(mine('sent.open', versions[1]!.id)).rejects.toThrow('FILE_GONE');

  // The file itself isn't shown as what went where that was another one.
  const instead = { path, sha256: 'f'.repeat(64) };
  await core.afterSend.run({ ask: { requester } as ReceivedAsk, rule: null, ...sent, sha256: later, instead });
  const covered = (await found()).find(({ isOther }) => isOther)!;
  // The row says that something else went out in place of the file, and no copy of it is there to
  // be opened.
  expect(covered).toMatchObject({ status: 'same', kept: false });
  await expect(mine('sent.open', covered.id)).rejects.toThrow('FILE_GONE');
});

test('a file that changes while it is shown is shown as it is now', async () => {
  const path = write('Lumivex/Quarry sketch.txt', 'one');
  await expect.poll(async () => (await search('quarry')).last.rows.length).toBe(1);
  await read();
  const { last } = await search('quarry');
  // The search above isn't repeated. Emptied here, the list can only get a new row through an
  // event for the search that is still shown.
  told.length = 0;
  writeFileSync(path, 'one and two');
  const news = () => told.findLast(({ result }) => result?.seq === last.seq)?.result.rows[0];
  // "one and two" has 11 bytes, where the first text had 3.
  await expect.poll(() => news()?.sizeBytes).toBe(11);
  expect(news()!.modifiedAt).not.toBe(last.rows[0]!.modifiedAt);
});

test('a file that the person calls harmless is no longer asked about, until it changes', async () => {
  const path = write('Lumivex/Zebra account.txt', 'IBAN DE89 3704 0044 0532 0130 00');
  const row = async () => (await search('zebra account')).last.rows[0];
  await expect.poll(async () => (await row())?.sensitive).toBeTruthy();
  const { ref } = (await row())!;
  await mine('unflag', ref, true);
  // The mark is taken off the row altogether, not set to false.
  expect(await row()).not.toHaveProperty('sensitive');
  expect(await agent.core.ownFiles.read(ref)).toMatchObject({ isHarmless: true });
  // Whoever asks for it gets no more than before.
  expect(await agent.core.search.own.read(ref)).toMatchObject({ isHarmless: false });
  // The judgement is tied to the hash of the contents. Other contents have another hash, so the
  // mark returns by itself.
  writeFileSync(path, 'IBAN DE89 3704 0044 0532 0130 00, and another');
  await expect.poll(async () => (await row())?.sensitive).toBeTruthy();
  rmSync(path);
  // The error is turned into text so that the poll can compare it. While the file still counts as
  // there, the verb gives nothing and the poll goes on.
  await expect.poll(() => mine('check', ref).catch(String)).toContain('FILE_GONE');
});

test('whom “my dad” means is learned from the paper that was opened for it', async () => {
  for (const [name, no] of [
    ['Anton Lindqvist', 'X4829175'],
    ['Jonas Weber', 'C0182736'],
  ])
    write(
      `Lumivex/Scans/${no}.txt`,
      `PASSPORT\nFull name: ${name}\nPassport No.: ${no}\nDate of issue: 3 May 2021\n`,
    );
  // The files are named by numbers alone, so a name can be found only in what they say.
  const found = async () => (await search('lindqvist weber passport')).soon;
  await expect.poll(found).toContain('C0182736.txt');
  await read();
  const ask = 'passport of my dad';
  const papers = (await search(ask)).last.rows;
  // The holder is read from the paper, and it is this name that a window hands back to be learned.
  const { holder } = papers.find(({ name }) => name === 'C0182736.txt')!;
  expect(holder).toBe('Jonas Weber');
  // These words speak of nobody, so there is no role to tie the name to.
  expect(await mine('whose', 'passport', holder)).toBeNull();
  // The person's own name can't stand for their father, so it isn't learned.
  expect(await mine('whose', ask, 'Ben Okafor')).toBeNull();
  expect(await mine('whose', ask, holder)).toEqual({ role: 'father', name: 'Jonas Weber' });
  const { soon, last } = await search(ask);
  // Once known, the name is put in place of the words, so his paper comes first, and the answer
  // says whom it took them to mean.
  expect([soon[0], last.whoseKnown]).toEqual(['C0182736.txt', { role: 'father', name: 'Jonas Weber' }]);
  await mine('whoseForget', 'father');
  expect((await search(ask)).last).not.toHaveProperty('whoseKnown');
  // Taught once more, or the general forgetting below would have nothing to clear.
  await mine('whose', ask, holder);
  await agent.call('w3:learn:search-forget', null);
  expect((await search(ask)).last).not.toHaveProperty('whoseKnown');
});

test('what each of a team would get is tried out by the rules of the folders', async () => {
  const { folders } = agent.core;
  const path = join(home, 'Lumivex/Clients');
  const [workspaceId, other] = ['team-1', 'team-2'];
  // The folder has been shared since an earlier test. Now it is bound to one team and one person
  // in it, and each check below changes one of the two.
  await folders.update(path, { workspaceIds: [workspaceId], audience: { people: ['chiara-1'] } });
  const verdict = async (options: object) => {
    const { hits } = await mine<TriedSearch>('trySearch', 'offer harbour', options);
    // Without a reason to skip, the trailing blank is cut off, so an offer reads as name and
    // verdict alone.
    return hits.map(({ name, verdict: said, skipWhy = '' }) => `${name} ${said} ${skipWhy}`.trim());
  };
  const name = 'Offer Harbour Studio.html';
  expect(await verdict({ workspaceId, asUserId: 'chiara-1' })).toEqual([`${name} offer`]);
  // With nobody named, the audience of one person can't be met.
  expect(await verdict({ workspaceId })).toEqual([`${name} skip not-in-audience`]);
  expect(await verdict({ workspaceId: other, asUserId: 'chiara-1' })).toEqual([`${name} skip other-team`]);
});

test('found files are moved and copied into a folder, over nothing, and come back', async () => {
  // Lies outside the searched folders, so "plan" finds two files and not three. Its only task is
  // to occupy a name at the destination.
  const taken = write('Archive/Plan A.txt', 'another one');
  const [a, b] = [
    write('Lumivex/Plan A.txt', 'the first plan'),
    write('Lumivex/Plan B.txt', 'the second plan'),
  ];
  await expect.poll(async () => (await search('plan')).atOnce).toHaveLength(2);
  const refs = (await mine<MineResult>('search', 'plan', ++seq)).rows.map(({ ref }) => ref);
  picked = dirname(taken);
  const place = async (op: string) => (await mine<PlaceStatus>('place', { op, refs })).id;
  const until = (id: string, stage: string) => {
    // The latest status of this id counts, since one and the same job goes through several stages.
    const said = () => placed().findLast((status) => status.id === id);
    return expect.poll(said).toMatchObject({ stage });
  };
  const placed = () => told.flatMap((event) => ('status' in event ? [event.status as PlaceStatus] : []));
  const names = () => readdirSync(dirname(taken)).sort();

  const moved = await place('move');
  await until(moved, 'done');
  // The name was taken, so the newcomer got a number, and the file that lay there is untouched.
  expect(names()).toEqual(['Plan A (2).txt', 'Plan A.txt', 'Plan B.txt']);
  expect([existsSync(a), existsSync(b), readFileSync(taken, 'utf8')]).toEqual([false, false, 'another one']);
  // Changed after it was moved. Taking it back would carry off somebody's later work, so the undo
  // has to leave it.
  writeFileSync(join(dirname(taken), 'Plan B.txt'), 'the second plan, changed');
  expect(await mine('undo', moved)).toBe(true);
  await until(moved, 'undone');
  // One file went back, and the changed one was kept where it is.
  expect(placed().at(-1)).toMatchObject({ undone: 1, keptHere: 1 });
  expect([readFileSync(a, 'utf8'), existsSync(b), names()]).toEqual([
    'the first plan',
    false,
    ['Plan A.txt', 'Plan B.txt'],
  ]);
});

test('a page shows its pictures in whatever folder it is placed, and is as before when it comes back', async () => {
  // One picture is named relative to the page, the other by an address of the workspace, with a
  // coded blank and a query behind it. Both have to be found again on disk.
  const html =
    '<h1>Regatta</h1><img src="Regatta/sea.png"><img src="/api/v1/media/raw/~local/Logos/club%20(1).png?v=1">';
  const page = write('Lumivex/Clients/Regatta deck.html', html);
  const sea = write('Lumivex/Clients/Regatta/sea.png', 'the sea');
  write('Lumivex/Logos/club (1).png', 'the club');
  await expect.poll(async () => (await search('regatta deck')).atOnce).toHaveLength(1);
  const place = async (folder: string) => {
    picked = join(home, folder);
    mkdirSync(picked, { recursive: true });
    // Searched anew for each move, since the page lies somewhere else each time.
    const refs = (await mine<MineResult>('search', 'regatta deck', ++seq)).rows.map(({ ref }) => ref);
    const { id } = await mine<PlaceStatus>('place', { op: 'move', refs });
    await until(id, 'done');
    return id;
  };
  const until = (id: string, stage: string) => {
    const said = () => told.flatMap((event) => ('status' in event ? [event.status as PlaceStatus] : []));
    return expect.poll(() => said().findLast((status) => status.id === id)).toMatchObject({ stage });
  };
  // Names only, from all folders below and sorted, so the tests don't depend on where beside the
  // page its pictures are put.
  const filesIn = (folder: string) =>
    readdirSync(join(home, folder), { recursive: true, withFileTypes: true })
      .flatMap((entry) => (entry.isFile() ? [entry.name] : []))
      .sort();

  const away = await place('Harbour stick');
  expect(filesIn('Harbour stick')).toEqual(['Regatta deck.html', 'club (1).png', 'sea.png']);
  // The pattern stops before a question mark, so each source is a bare path that can be decoded
  // and read from the new folder.
  const sources = [
    ...readFileSync(join(home, 'Harbour stick/Regatta deck.html'), 'utf8').matchAll(/src="([^"?]+)/g),
  ].map(([, src]) => readFileSync(join(home, 'Harbour stick', decodeURIComponent(src!)), 'utf8'));
  expect(sources).toEqual(['the sea', 'the club']);
  // The page has moved, but its picture was only copied, as others may use it. Outside the
  // workspace nothing has to follow, so that list is empty.
  expect([existsSync(page), existsSync(sea), followed]).toEqual([false, true, []]);
  await mine('undo', away);
  await until(away, 'undone');
  // The text is the same to the letter, though its addresses had been changed, and the copied
  // pictures are gone, too.
  expect([readFileSync(page, 'utf8'), readdirSync(join(home, 'Harbour stick'))]).toEqual([html, []]);

  // Where one of them can't go, the others don't lie about without the page.
  await expect.poll(async () => (await search('regatta deck')).atOnce).toHaveLength(1);
  // A file stands where the folder for the pictures would be made, so they can't be put there and
  // the page must stay.
  write('Small stick/_included', 'a file of that name');
  await place('Small stick');
  expect([existsSync(page), filesIn('Small stick')]).toEqual([true, ['_included']]);

  // Within the workspace, its versions and comments go along.
  await place('Lumivex/Team');
  const there = join(home, 'Lumivex/Team/Regatta deck.html');
  // The address of the club still works inside the workspace, so only the picture named relative
  // to the page goes along and the text needn't change.
  expect([readFileSync(there, 'utf8'), filesIn('Lumivex/Team')]).toEqual([
    html,
    ['Regatta deck.html', 'sea.png'],
  ]);
  // Taken out of the list while compared, so the next check starts from an empty one.
  expect(followed.splice(0)).toEqual([[page, there, 'move']]);

  const placed = (folder: string) =>
    // The search hears of a move a moment later.
    expect.poll(async () => (await place(folder)) && filesIn(folder), { timeout: 20_000 });
  // Where it gets other addresses, it is still the page that it was.
  write('Lumivex/Boats/Regatta/sea.png', 'another sea');
  // Another picture has this name there already, so the page's own gets a number and its address
  // in the page has to change.
  await placed('Lumivex/Boats').toEqual(['Regatta deck.html', 'sea (2).png', 'sea.png']);
  const renamed = join(home, 'Lumivex/Boats/Regatta deck.html');
  // The move is told first and then the text from before the change.
  expect(followed).toEqual([
    [there, renamed, 'move'],
    [renamed, html],
  ]);
  // What only a stranger has named in it stays in the workspace.
  strangers.push('club (1).png');
  // The club is refused by the workspace and stays behind, while the page still goes, with the
  // picture under its newer name.
  await placed('Harbour stick').toEqual(['Regatta deck.html', 'sea (2).png']);
});

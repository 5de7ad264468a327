// Asks as people type them, over the papers and pictures of two households and a small office that lie in one shared folder.
// Ada asks Ben.
import { mkdirSync, mkdtempSync, realpathSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import type { OfferPlaintext } from '#shared/teammate/records/offers.ts';
import { type Agent, createAgent } from '../agent.ts';
import { makeOffer } from '../answering/make-offer.ts';
import { createFileAddresses } from '../file-addresses.ts';
import { PAPERS } from './papers.fixture.ts';
import { clip, photo } from './pictures.fixture.ts';

/**
 * A Monday near the end of the year. Each ask carries it as its createdAt, so "last month" is
 * November 2026, and "July" or "March" without a year are months already over in the same year.
 * Moving it means going through the expected files again.
 */
const NOW = '2026-12-28T10:00:00Z';

/**
 * Both are set once in beforeAll and shared by all tests below. The tests put asks to the same
 * agent and write no files themselves, so what one of them expects doesn't hang on another having
 * run before it.
 */
let folder: string;
let agent: Agent;

beforeAll(async () => {
  // The system's temporary folder may be reached through a symbolic link, as on macOS. With the
  // link resolved here, the paths built below are already the real ones.
  folder = realpathSync(mkdtempSync(join(tmpdir(), 'lx-asks-')));
  const home = join(folder, 'home');
  // Paths are relative to the shared folder. Whatever is written without a day counts as saved on
  // 1 December 2026, which the ask for "all documents from December" relies on.
  const write = (path: string, content: string | Uint8Array, day = '2026-12-01') => {
    const full = join(home, 'Shared', path);
    mkdirSync(dirname(full), { recursive: true });
    writeFileSync(full, content);
    // This has to follow the write, which would otherwise leave the time at which the test ran as
    // the time of the last change.
    utimesSync(full, new Date(day), new Date(day));
  };
  // The papers all get the same day, so the time of saving can't tell the October payslip from the
  // November one. That has to come from their names or their text.
  for (const [path, text] of Object.entries(PAPERS)) write(path, text.join('\n'));
  // Three files of one folder, with their own names as text. One of them has 2024 in its name
  // though the folder says 2025, and all were saved in 2026, so a search that held each file to
  // the year 2025 would lose some of them.
  for (const name of ['Return', 'Refund of 2024', 'Commute'])
    write(`Taxes 2025/${name}.txt`, name, '2026-05-02');
  // A near neighbour of that folder, which must not be swept in: the test of the whole folder
  // expects exactly the three files above.
  write('Taxes 2024/Older return.txt', 'Older', '2025-05-02');
  // Maker, model and the time of taking, with colons in the date as cameras write it. The file
  // itself is dated 1 December like the rest, so "photos from July" can only be met by what is
  // inside the picture or in its name.
  write('Pictures/IMG_2041.jpg', photo('Apple', 'iPhone 15', '2026:07:14 18:02:11'));
  write('Pictures/DSC_0113.jpg', photo('NIKON CORPORATION', 'NIKON Z 6', '2026:07:15 09:30:00'));
  write('Pictures/IMG_2230.jpg', photo('Apple', 'iPhone 15', '2026:11:02 12:00:00'));
  // Neither maker nor model, and a name of the kind that WhatsApp gives. It is what "photos not
  // taken with my phone" and "the ones from WhatsApp" should find first.
  write('Pictures/IMG-20260716-WA0007.jpg', photo('', '', '2026:07:16 12:00:00'));
  // Also from March, like DSC_0042 below, but without a camera and among the downloads. The two
  // tell "photos from March" from "the photos from March that people sent me".
  write('Downloads/IMG_7731.jpg', photo('', '', '2026:03:02 12:00:00'));
  write('Pictures/DSC_0042.jpg', photo('NIKON CORPORATION', 'NIKON Z 6', '2026:03:05 12:00:00'));
  // The lengths 20 and 200 lie on either side of the 120 seconds in "longer than 2 minutes". Both
  // names have "harbour", so the words alone can't decide between the two.
  write('Videos/harbour short.wav', clip(20));
  write('Videos/harbour long.wav', clip(200));
  // The agent belongs to Ben, the one who is asked. "Your passport" must therefore lead to his,
  // and his name in an ask, as in "Ben's payslip", to his papers.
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
      // Nothing is picked, opened or shown on the computer on which the tests run.
      pickFolder: async () => null,
      open: async () => {},
      showInFolder: async () => {},
    },
    log: { debug: () => {}, info: () => {}, warn: (message, fields) => console.warn(message, fields ?? '') },
    files: createFileAddresses(),
    tell: () => {},
  });
  const { folders } = agent.core;
  // The same workspace that offerFor puts into its asks. If one of the two is changed, the other
  // has to follow.
  await folders.add(join(home, 'Shared'), { workspaceIds: ['office'] });
  // The files are read in the background, so the tests must wait for that. A total above zero is
  // asked for as well, because a folder whose reading hasn't begun could also say that it isn't
  // indexing. The 60 seconds here are fewer than the 90 of the hook, so a slow run fails with what
  // was expected of the folder and not with a bare timeout.
  await vi.waitFor(
    () =>
      expect(folders.list()[0]).toMatchObject({
        indexing: false,
        total: expect.toSatisfy((files) => files > 0),
      }),
    { timeout: 60_000, interval: 100 },
  );
}, 90_000);
// The agent keeps its own folder inside the one that is removed, so it has to end first.
afterAll(async () => {
  await agent.end();
  rmSync(folder, { recursive: true, force: true });
});

/** What Ben is shown. */
async function offerFor(text: string): Promise<OfferPlaintext> {
  // Ada is the requester, so "my" is hers and "your" is Ben's: "my payslip for October" is the one
  // with AL, and "my passport" finds nothing, since Ben's must not be offered in its place. The
  // cast is there because only some fields of a received ask are filled in.
  const ask = {
    id: 'ask',
    text,
    createdAt: NOW,
    workspaceId: 'office',
    requester: { userId: 'ada', displayName: 'Ada Lindqvist' },
    target: { id: 'target' },
  } as ReceivedAsk;
  const { offer } = await makeOffer(agent.core, { ask, words: '', rev: 1, autoSendAllowed: false });
  return offer;
}

/** What is found first, and what isn't found at all. */
test.each<[ask: string, first: string, not?: string]>([
  ['Hi Ben, can you send me the signed lease from 2024?', 'Lease Harbour Street 7.txt', 'Passport Ben.txt'],
  ["Anna's passport", 'scan 0031.txt', 'Passport Ben.txt'],
  ['can you send me your passport', 'Passport Ben.txt', 'scan 0031.txt'],
  ['pas', 'Passport Ben.txt'],
  ['dit pas', 'Passport Ben.txt'],
  ['Dit pas?', 'Passport Ben.txt'],
  ['your passport for the flight tomorrow', 'Passport Ben.txt'],
  ['your passport, we leave on Saturday', 'Passport Ben.txt'],
  ['payslip for October, need it by Friday', 'Payslip 2026-10 AL.txt'],
  ['photos from July please by tomorrow', 'IMG-20260716-WA0007.jpg', 'IMG_2230.jpg'],
  ['the lease, the bank wants it next week', 'Bank letter.txt'],
  ['le bail quand tu as deux minutes', 'Lease Harbour Street 7.txt', 'Minutes of the month.txt'],
  ['the $84 invoice', 'Invoice 0331.txt'],
  ['the invoice of 91 dollars', 'Invoice 0418.txt'],
  ['electricity april', 'EVN 04-2026.txt'],
  ["invoices we haven't paid", 'Invoice 0418.txt', 'Invoice 0331.txt'],
  ['send me your ID please', 'Passport Ben.txt', 'scan 0031.txt'],
  ['the notes', 'Notes on the move.txt'],
  ['my payslip for October', 'Payslip 2026-10 AL.txt', 'Payslip 2026-10 BO.txt'],
  ["Ben's payslip for October", 'Payslip 2026-10 BO.txt', 'Payslip 2026-10 AL.txt'],
  ['die Lohnabrechnung von Ben für November', 'Payslip 2026-11 BO.txt', 'Payslip 2026-10 AL.txt'],
  ['the unpaid invoice from Harbour Coffee', 'Invoice 0418.txt', 'Invoice 0331.txt'],
  ['invoices over $500', 'Invoice 77 Nordlicht.txt', 'Invoice 0331.txt'],
  ['invoice for 1,234.50', 'Invoice 77 Nordlicht.txt'],
  ['INV-2026/0042', 'Rechnung Telekom November.txt'],
  ['Rechnungen vom letzten Monat, außer Telekom', 'Invoice 0418.txt', 'Rechnung Telekom November.txt'],
  ['先月の請求書', 'Invoice 0418.txt', 'Lease 2019.txt'],
  ['hóa đơn điện tháng 3', 'EVN 03-2026.txt', 'Invoice 0331.txt'],
  ['la factura de luz de abril', 'EVN 04-2026.txt'],
  ['hợp đồng thuê nhà đã ký', 'Lease Harbour Street 7.txt'],
  ['le contrat de location, pas le brouillon', 'Lease Harbour Street 7.txt', 'Lease draft.txt'],
  ['photos from July', 'IMG-20260716-WA0007.jpg', 'IMG_2230.jpg'],
  ['Fotos vom iPhone im Juli', 'IMG_2041.jpg', 'DSC_0113.jpg'],
  ['photos not taken with my phone', 'IMG-20260716-WA0007.jpg', 'IMG_2041.jpg'],
  ['hóa đơn dưới 500 nghìn', 'EVN 04-2026.txt', 'EVN 03-2026.txt'],
  ['photos from my phone in July', 'IMG_2041.jpg', 'DSC_0113.jpg'],
  ['the photo from July that Ada sent me on WhatsApp', 'IMG-20260716-WA0007.jpg', 'IMG_2230.jpg'],
  ['the ones from WhatsApp', 'IMG-20260716-WA0007.jpg', 'IMG_2041.jpg'],
  ['the latest one taken with my phone', 'IMG_2230.jpg', 'DSC_0042.jpg'],
  ['photos from March', 'DSC_0042.jpg'],
  ['the photos from March that people sent me', 'IMG_7731.jpg'],
  ['harbour recordings longer than 2 minutes', 'harbour long.wav', 'harbour short.wav'],
  ['оплаченный счёт от Harbour Coffee', 'Invoice 0331.txt', 'Invoice 0418.txt'],
  ['3월 전기 요금 고지서', 'EVN 03-2026.txt', 'Invoice 0331.txt'],
  ['the lease before the signed one', 'Lease draft.txt'],
  ['el pasaporte de Ben', 'Passport Ben.txt', 'scan 0031.txt'],
  ["Ben's and Anna's passports", 'Passport Ben.txt', 'Payslip 2026-10 AL.txt'],
  ["my wife's passport", 'scan 0031.txt', 'Passport Ben.txt'],
  ['die Lohnabrechnung von Jonas', '', 'Payslip 2026-11 BO.txt'],
  ['my passport', '', 'Passport Ben.txt'],
  ['the latest payslip', 'Payslip 2026-11 BO.txt'],
  ['your payslip for the month', 'Payslip 2026-11 BO.txt'],
  ['who packs what for the holiday', 'Notes on the move.txt'],
  ['anything on paper', ''],
  ['the wedding photos', ''],
])('"%s" finds %s first, and not %s', async (ask, first, not) => {
  // The order of the candidates is kept, as the first name is what counts below.
  const found = (await offerFor(ask)).candidates.map(({ name }) => name);
  // An empty name in the table means that there is no candidate at all, as for "the wedding
  // photos". A file that is merely a poor match would fail such a row.
  expect(found[0] ?? '').toBe(first);
  // This looks through the whole list: the unwanted file may not even come last. Rows without a
  // third entry check the first place only.
  if (not) expect(found).not.toContain(not);
});

/** What Ben may send in place of a file; "" where only the file is offered, or nothing at all. */
test.each<[ask: string, value: string, from?: string]>([
  ['what is our EIN', '12-3456789', 'EIN letter.txt'],
  ["what's your passport number", '517384920', 'Passport Ben.txt'],
  ["what's Anna's passport number", 'LE7720194', 'scan 0031.txt'],
  ["what's my passport number", ''],
  ['how much was electricity in March', '512.000 đồng', 'EVN 03-2026.txt'],
  ['tiền điện tháng 4 bao nhiêu', '498.000 đồng', 'EVN 04-2026.txt'],
  ['how much do we owe Nordlicht Print', '$1,234.50', 'Invoice 77 Nordlicht.txt'],
  ['MST Hoa Sen là gì', '0100109106', '1C26TAA-118.xml'],
  ['wie ist die Passnummer von Ben', '517384920', 'Passport Ben.txt'],
  ['quel est le numéro de compte de Harbour Works', '4417009321', 'Bank letter.txt'],
  ['what is the account number and routing number of Harbour Works', '4417009321', 'Bank letter.txt'],
  ["what's my wife's passport number", '', 'scan 0031.txt'],
  ['the expiry date of your passport', '2031-09-04', 'Passport Ben.txt'],
  ['wann läuft Bens Reisepass ab', '2031-09-04', 'Passport Ben.txt'],
  ['hộ chiếu của Ben hết hạn khi nào', '2031-09-04', 'Passport Ben.txt'],
  ['il numero di passaporto di Ben', '517384920', 'Passport Ben.txt'],
  ['cuánto fue la luz en marzo', '512.000 đồng', 'EVN 03-2026.txt'],
])('"%s" is answered "%s"', async (ask, value, from) => {
  // An offer may have no answers at all, which is read here as an empty list.
  const { answers = [], candidates } = await offerFor(ask);
  // Exactly one value or none. The ask for both the account number and the routing number of
  // Harbour Works still expects the account number alone, so a second value would fail that row.
  expect(answers.map((answer) => answer.value)).toEqual(value ? [value] : []);
  // Without a file in the row, nothing may be offered either: "what's my passport number" gets no
  // value and no file. The ask for the wife's number has a file but no value, so there the paper
  // is offered and its number isn't told.
  if (from) expect(candidates[0]).toMatchObject({ name: from });
  else expect(candidates).toEqual([]);
});

test('of a set, only papers of that very kind are chosen for it', async () => {
  // A candidate may be listed without being chosen, so only those with preselect are looked at.
  const { candidates } = await offerFor('electricity bills from 2026');
  const chosen = candidates.filter(({ preselect }) => preselect).map(({ name }) => name);
  // Sorted, since only the choice matters here and not its order. The comparison is exact: one
  // more invoice chosen along with the two would fail.
  expect(chosen.toSorted()).toEqual(['EVN 03-2026.txt', 'EVN 04-2026.txt']);
  // Where nothing but the time is said, what was saved then is meant.
  const { candidates: saved } = await offerFor('all documents from December');
  // The notes got the default day, 1 December 2026, and nothing in the ask speaks of notes. Other
  // files of that day may be chosen too, so the list is only searched for this one.
  expect(saved.filter(({ preselect }) => preselect).map(({ name }) => name)).toContain('Notes on the move.txt');
});

test('a whole folder goes whole, also where its name has a year and one of its files another', async () => {
  const { candidates, whole } = await offerFor('Could you send me everything in the folder Taxes 2025?');
  const chosen = candidates.filter(({ preselect }) => preselect).map(({ name }) => name);
  // Not sorted before the comparison, so the order by name is part of what is expected.
  expect(chosen).toEqual(['Commute.txt', 'Refund of 2024.txt', 'Return.txt']);
  // The count is that of the three files in Taxes 2025. The older return in Taxes 2024 adds
  // nothing to it, neither as a file that goes nor as a possible one.
  expect(whole).toMatchObject({ count: 3, possible: 0, held: 0 });
});

test('of a list, each thing is chosen by itself, from files of its own', async () => {
  const { decision, candidates } = await offerFor('lease, payslip, electricity bill');
  // Map.groupBy keeps the groups in the order in which their first members appear. The names taken
  // from them below therefore also show that the things come in the order of the ask: lease,
  // payslip, electricity.
  const groups = Map.groupBy(candidates, ({ group }) => group);
  const firsts = Array.from(groups.values(), ([first]) => first!.name);
  expect([decision, firsts]).toEqual([
    'set',
    ['Lease Harbour Street 7.txt', 'Payslip 2026-11 BO.txt', 'EVN 04-2026.txt'],
  ]);
  // A candidate without a group would have made a fourth entry above, and here each must also have
  // the role of one item of the list.
  expect(candidates.every(({ role }) => role === 'item')).toBe(true);
  // Two things are asked for, but no candidate may carry a group here, unlike with the three
  // above.
  const { candidates: one } = await offerFor('lease, boarding pass');
  expect(one.some(({ group }) => group)).toBe(false);
  // Where one thing may be two, both can be chosen.
  const { candidates: joined } = await offerFor('lease, payslip and the notes on the move');
  // Those without a group can be chosen side by side. The payslip and the notes must both be among
  // them, as "payslip and the notes on the move" may be one thing or two, while the lease must
  // not.
  const free = joined.filter(({ group }) => group === undefined).map(({ name }) => name);
  expect(free).toEqual(expect.arrayContaining(['Payslip 2026-11 BO.txt', 'Notes on the move.txt']));
  expect(free).not.toContain('Lease Harbour Street 7.txt');
  // Nobody knows yet which lease is meant: what is there goes no sooner than that.
  expect((await offerFor('all invoices and the lease')).whole).toBeUndefined();
});

test('the line that shows a value hides all other numbers', async () => {
  const { answers } = await offerFor('what is the account number of Harbour Works');
  // Matching against a list also fixes its length, so there is exactly one answer. Its context
  // keeps the account number in full, while the digits of the card on the same line give way to
  // dots.
  expect(answers).toMatchObject([
    { value: '4417009321', context: 'Account number: 4417009321, card •••• •••• •••• ••••' },
  ]);
});

test('a file with none of the words tells that it is such a paper, and a photo when it was taken', async () => {
  const { candidates: papers } = await offerFor('die Lohnabrechnung von Ben für November');
  // Other reasons may stand beside this one, so the list is only searched for it.
  expect(papers[0]!.why).toContainEqual({ k: 'looks' });
  const { candidates: photos } = await offerFor('photos from my phone in July');
  // Here the list is exact, order included. The date is the 2026:07:14 18:02:11 written into
  // IMG_2041.jpg, only spelled differently and without a time zone, so it doesn't shift with the
  // computer's own.
  expect(photos[0]!.why).toEqual([{ k: 'looks' }, { k: 'taken', date: '2026-07-14T18:02:11' }]);
});

/*
 * Checks two readers of the search: commands to send a file, and questions about files sent
 * before. Commands go through parseSendTo, whose answer is pressed into one string, so that a
 * table row can state query, typed name and matches at once. Questions go through readSentAsk,
 * whose reading goes on to matchPrints, which picks from four records of sent files. Both halves
 * share the same five people, and a reading points to recipients by their place in the list, so
 * its order counts. The last test bounds the time that long texts take.
 */
import { expect, test } from 'vitest';
import { workedMs } from '../../../scripts/worked-ms.ts';
import { cuts } from './cuts.ts';
import { parseSendTo, SEND_PATTERNS } from './send-to.ts';
import { matchPrints, nameAt, readSentAsk } from './sent-asks.ts';

/**
 * Ids come from the order, u0 to u4, and the rows below rely on it. Two are called Ann, so that
 * "Ann" alone stays open, and Hoa is found by her last name because a family name stands first.
 */
const people = ['Ann Lee', 'Ann Berg', 'Bảo Trần', '王小明', 'Nguyễn Thị Hoa'].map((displayName, at) => ({
  userId: `u${at}`,
  displayName,
}));

// What is sent, to whom as typed, and whom that can be.
test.each([
  ['send the lease to Ann Lee', 'lease > Ann Lee: u0'],
  ['Send my letter to mom  to bao, please!', 'letter to mom > bao: u2'],
  ['share the photos with Ann', 'photos > Ann: u0 u1'],
  ['send the lease to Bao today', 'lease > Bao: u2'],
  ["I'd like to send the lease to Bao right away", 'lease > Bao: u2'],
  ['schick den Mietvertrag an Bao heute', 'Mietvertrag > Bao: u2'],
  ['send Bao the plan for today', 'plan for today > Bao: u2'],
  ['send Bao the lease', 'lease > Bao: u2'],
  ['send me the lease', 'send me the lease > null:'],
  ['send photos from the trip', 'send photos from the trip > null:'],
  ['send invoices this month', 'send invoices this month > null:'],
  ['send papers without the annex', 'send papers without the annex > null:'],
  ['send notes since the meeting', 'send notes since the meeting > null:'],
  ['send the contract with Ann Lee', 'send the contract with Ann Lee > null:'],
  ['send the lease to Emil Maria van den Berg', 'send the lease to Emil Maria van den Berg > null:'],
  ['send only the annex', 'send only the annex > null:'],
  ['send all my photos', 'send all my photos > null:'],
  ['schicke heute den Vertrag', 'schicke heute den Vertrag > null:'],
  ['schicke nur den Vertrag', 'schicke nur den Vertrag > null:'],
  ['schicke den Vertrag an Nur', 'Vertrag > Nur:'],
  ['schick Fotos von der Reise', 'schick Fotos von der Reise > null:'],
  ['schick Fotos für die Reise', 'schick Fotos für die Reise > null:'],
  ['gửi hợp đồng thuê nhà cho Bảo nhé', 'hợp đồng thuê nhà > Bảo: u2'],
  ['gửi hợp đồng cho Hoa', 'hợp đồng > Hoa: u4'],
  ['gửi hợp đồng cho chị Hoa', 'hợp đồng > chị Hoa: u4'],
  ['契約書を王小明さんに送って', '契約書 > 王小明: u3'],
  ['把合同发给王小明', '合同 > 王小明: u3'],
  ['给王小明发合同', '合同 > 王小明: u3'],
  ['给王小明发送发票', '发票 > 王小明: u3'],
  ['给客户的发票', '给客户的发票 > null:'],
  ['给王小明发的合同', '给王小明发的合同 > null:'],
  ['王小明さんに契約書を送って', '契約書 > 王小明: u3'],
  ['왕소명에게 계약서를 보내줘', '계약서 > 왕소명:'],
  ['schick Ann Lee den Mietvertrag', 'Mietvertrag > Ann Lee: u0'],
  ['gửi cho chị Hoa hợp đồng thuê nhà', 'hợp đồng thuê nhà > Hoa: u4'],
  ['gửi cho Nguyễn Thị Hoa hợp đồng', 'hợp đồng > Nguyễn Thị Hoa: u4'],
  ['gửi cho Nguyễn Văn An hợp đồng', 'hợp đồng > Nguyễn Văn An:'],
  ['gửi cho Hoa Hợp đồng thuê', 'Hợp đồng thuê > Hoa: u4'],
  ['gửi cho tôi hợp đồng', 'gửi cho tôi hợp đồng > null:'],
  ['schick mir den Mietvertrag', 'schick mir den Mietvertrag > null:'],
  ['私に契約書を送って', '私に契約書を送って > null:'],
  ['send the lease to whoever lives next door now', 'send the lease to whoever lives next door now > null:'],
  ['send the lease to Zoe', 'lease > Zoe:'],
  ['отправь договор Борису', 'договор > Борис:'],
  ['отправь договор аренды', 'отправь договор аренды > null:'],
  ['lähetä vuokrasopimus Annille', 'vuokrasopimus > Ann: u0 u1'],
  ['kira sözleşmesini Ann’a gönder', 'kira sözleşmesini > Ann: u0 u1'],
  ['שלח את החוזה לדני', 'החוזה > דני:'],
  [undefined, ' > null:'],
])('%s', (text, expected) => {
  const { query, typed, person, matches } = parseSendTo(text, people);
  // Both sides are trimmed, since a row without matches ends in a space after its colon.
  expect(`${query} > ${typed}: ${matches.map(({ userId }) => userId).join(' ')}`.trim()).toBe(expected.trim());
  // One match is the person, none or several give null: "Ann" finds u0 and u1, so nobody is
  // chosen.
  expect(person).toBe(matches.length === 1 ? matches[0] : null);
});

const recipients = people.map(({ userId, displayName }) => ({ userId, name: displayName }));
/**
 * Months count from zero, so this is noon on 15 October 2026. A fixed clock keeps "today" and
 * "last week" the same on every run.
 */
const options = { now: Date.UTC(2026, 9, 15, 12), tzMin: 0 };

// The recipients, how many times are named, and what was sent.
test('somebody is found by one of two joined names, and without a title, where nobody else is called so', () => {
  const named = (text: string, ...names: string[]) =>
    parseSendTo(
      text,
      names.map((displayName) => ({ userId: displayName, displayName })),
    ).matches.map(({ displayName }) => displayName);
  expect(named('send the invoice to Anna', 'Anna-Maria Lang', 'Dr. Ben Okafor')).toEqual(['Anna-Maria Lang']);
  expect(named('send the invoice to Ben', 'Anna-Maria Lang', 'Dr. Ben Okafor')).toEqual(['Dr. Ben Okafor']);
  // Anna Weber's first word is the whole name asked for, and that step returns before joined names
  // are taken apart.
  expect(named('send the invoice to Anna', 'Anna-Maria Lang', 'Anna Weber')).toEqual(['Anna Weber']);
});

test.each([
  ['what did I send to Ann last week', '0 1;1;'],
  ["the lease I sent to Ann Lee's office", '0 1;0;lease office'],
  ['what was emailed to Anna', ';0;anna'],
  ['hợp đồng đã gửi cho Bảo hôm qua', '2;1;hop dong'],
  ['what did I send to Hoa', '4;0;'],
  ['hợp đồng đã gửi tới Hoa', '4;0;hop dong'],
  ['hóa đơn đã gửi cho Bảo', '2;0;hoa don'],
  ['what did I send Minh', ';0;'],
  ['去年发给王小明的合同', '3;1;王小明的合同'],
  ['send the lease to Ann', null],
  ['the invoice that Ann sent me', null],
  ['was Ann mir geschickt hat', null],
  ['王小明发给我的合同', null],
  ['give me what I sent Ann', '0 1;0;give'],
  ['gửi cho mình hợp đồng', null],
  ['  ', null],
])('%s', (text, expected) => {
  const reading = readSentAsk(text, recipients, options);
  expect(reading && `${reading.people.join(' ')};${reading.when.length};${reading.words.join(' ')}`).toBe(
    expected,
  );
});

const print = (toUserId: string, at: string, name: string) => ({ toUserId, at, name });
/**
 * The signed lease comes before the newer draft here, so a row that expects the draft first proves
 * the sorting.
 */
const prints = [
  print('u0', '2026-10-08T10:00:00Z', 'Lease signed.pdf'),
  print('u0', '2026-10-09T10:00:00Z', 'Lease draft.pdf'),
  print('u2', '2026-10-14T23:30:00Z', 'Trip.jpg'),
  print('u3', '2025-03-01T10:00:00Z', '租房合同.pdf'),
];

// With "signed lease", one file has both words and scores 1, the draft 0.5. "Passport" fits no
// file, but Ann is named, so all of hers come back; without a person or a time, nothing does.
test.each([
  ['the signed lease I sent Ann', 'Lease signed.pdf, Lease draft.pdf'],
  ['what did I send Ann', 'Lease draft.pdf, Lease signed.pdf'],
  ['the passport I sent Ann last week', 'Lease draft.pdf, Lease signed.pdf'],
  ['the signed passport that I sent', ''],
  ['what did I send today', 'Trip.jpg'],
  ['去年发给王小明的合同', '租房合同.pdf'],
  ['what have I sent', 'Trip.jpg, Lease draft.pdf, Lease signed.pdf'],
])('%s: %s', (text, names) => {
  // In the east it is the next day already when the trip is sent.
  const tzMin = 60;
  const reading = readSentAsk(text, recipients, { now: options.now, tzMin })!;
  // The offset must be the one the question was read with, or 23:30 UTC on the 14th would not
  // count as the 15th.
  const found = matchPrints(prints, reading, recipients, { tzMin, max: 3 });
  expect(found.map((match) => match.print.name).join(', ')).toBe(names);
});

test('a name is known with what is put to it, and not inside a longer one', () => {
  const named = ['Ann', 'Ann’s', 'Ann에게', 'Anna', 'Anns', '给ann发'].filter((raw) =>
    nameAt({ raw, f: raw.toLowerCase() }, 'ann'),
  );
  // "Anns" is refused here, though findRecipient takes it in a second search of its own.
  expect(named).toEqual(['Ann', 'Ann’s', 'Ann에게', '给ann发']);
});

test('text without spaces is cut into words that can be looked for', () => {
  const pieces: string[] = [];
  const run = 'lease先月の請求書pdf';
  cuts(run, (start, end) => pieces.push(run.slice(start, end)));
  expect(pieces).toEqual(expect.arrayContaining(['lease', '先月', '請求', 'pdf']));
});

test('long commands take no time', () => {
  const began = workedMs();
  for (const piece of [' to ', 'a to ', 'を', '发给', 'send a ']) {
    // Cut to 490 characters, below the 500 that parseSendTo still reads as a command. The repeated
    // separators give the greedy groups many places to split.
    const text = `send ${piece.repeat(100)}`.slice(0, 490);
    for (const re of SEND_PATTERNS) re.exec(text);
    // These are far beyond that limit, so what costs time here is mostly the tidying of spaces.
    parseSendTo(piece.repeat(50_000), people);
  }
  expect(workedMs() - began).toBeLessThan(2000);
});

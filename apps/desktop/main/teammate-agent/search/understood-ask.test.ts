/*
 * Checks what `understandAsk` makes of asks in many languages: the words and given names to look
 * for, and the times that are meant. The asks are read against one fixed moment, because
 * "Christmas" or "last weekend" depend on it. The last test goes on to `byNames`, which orders
 * found rows by how they spell the names in an ask.
 */
import { expect, test } from 'vitest';
import type { FileIndex } from './file-index.ts';
import type { RowFacts } from './found-row.ts';
import { byNames } from './spelled-names.ts';
import { understandAsk } from './understood-ask.ts';

/**
 * Without a zone, this is ten o'clock local time, wherever the tests run.
 */
const NOW = new Date('2026-10-15T10:00:00');

// A row without a third entry expects no given names.
test.each<[ask: string, words: string, people?: string]>([
  ['the invoice from Mr. Okafor', 'invoice okafor', 'okafor'],
  ['photos of uncle Bob', 'uncle bob', 'bob'],
  ['the receipt from Dr. Martens', 'receipt dr martens'],
  ['the receipt from Dr. Beckmann', 'receipt beckmann', 'beckmann'],
  ['il me faut le bail de Mme Roux', 'bail roux', 'roux'],
  ["ben's payslip", 'ben payslip', 'ben'],
  ['the statement from Morgan Stanley Bank', 'statement morgan stanley bank'],
  ['Hi Daniel. Will you send the lease to Anna', 'lease'],
  ['Hej Daniel, the lease of Birchwood', 'lease birchwood'],
  ['田中さんの契約書', '田中 契約 書', '田中'],
  ['the lease for 123 N Main St', 'lease 123 main'],
  ['unit 4B on Oak', '4b oak'],
  ['die Mietverträge', 'mietvertrag'],
  ["l'última nòmina de Marcos", 'nomina marcos'],
  ['videos of the kids together with grandma', 'kid grandma'],
  ['김민수님의 계약서를 보내줘', '김민수 계약서', '김민수'],
  ['the Whole Foods receipt', 'whole foods receipt'],
  ['the folder', 'folder'],
  ['a pasta recipe', 'pasta recipe'],
  ['the notes', 'notes'],
  ['die Notizen', 'notizen'],
  ['papers from 2024', ''],
  ['die Dokumente von 2024', ''],
  ['tài liệu mới nhất', ''],
  ["May's payslip", 'payslip'],
  ['payslip for the month of May', 'payslip'],
  ['Kontoauszug für den Monat Mai', 'kontoauszug'],
  ['a fatura de março', 'fatura'],
  ['o contrato do Marco', 'contrato marco', 'marco'],
  ["dad's will", 'dad will'],
  ['Fotos von Anna', 'anna', 'anna'],
  ['the van insurance', 'van insurance'],
  ['will you send it', ''],
  ['Gmail password', 'gmail password'],
  ["May Nguyen's resume", 'nguyen resume may', 'may'],
  ['photos from June to August', ''],
  ['fotos del fin de semana pasado', ''],
  ['photos du week-end passé', ''],
  ['fotos do fim de semana passado', ''],
  ['foto del weekend scorso', ''],
  ['invoices may do', 'invoice'],
])('"%s" looks for: %s', (ask, words, people = '') => {
  // The order counts too. Given names are added behind the other words unless they are among them
  // already, which is why "May Nguyen's resume" ends in "may".
  const read = understandAsk(ask, NOW);
  expect([read.words.join(' '), read.people.join(' ')]).toEqual([words, people]);
});

test.each([
  ["May Nguyen's resume", 0],
  ["June Holloway's resume", 0],
  ['payslip May', 1],
])('somebody who is called like a month says no time: %s', (ask, times) => {
  // "May" is left out of the times only where it was also read as a given name.
  expect(understandAsk(ask, NOW).times).toHaveLength(times);
});

test.each([
  ['photos from Christmas', '2025-12-24'],
  ['Fotos von Weihnachten', '2025-12-24'],
  ['les photos de Noël', '2025-12-24'],
  ['fotos de Navidad', '2025-12-24'],
  ['ảnh Tết', '2026-02-16'],
  ['Einladung zu Weihnachten', ''],
])('pictures of a holiday are those of its days: %s', (ask, day) => {
  const { times, words } = understandAsk(ask, NOW);
  // Asked in October 2026, Christmas is the last one, of 2025. For the invitation no time is
  // expected, and joining an empty list gives the empty string.
  expect(times.map(({ from }) => new Date(from!).toISOString().slice(0, 10)).join()).toBe(day);
  // Once the holiday has become a time, its name must not be searched for as well.
  if (day) expect(words).toEqual([]);
});

test.each([
  ['the report card of school year 2024', '2024-08-01..2025-08-01'],
  ['Zeugnis Schuljahr 2024/25', '2024-08-01..2025-08-01'],
  ['2024年度の請求書', '2024-04-01..2025-04-01'],
  ['the report card of 2024', '2024-01-01..2025-01-01'],
])('a year of schools, or of Japan’s books, has its own days: %s', (ask, days) => {
  // The end is the first day that no longer belongs: all of 2024 ends on 2025-01-01.
  const dayOf = (ms?: number) => new Date(ms!).toISOString().slice(0, 10);
  expect(understandAsk(ask, NOW).times.map(({ from, to }) => `${dayOf(from)}..${dayOf(to)}`)).toEqual([days]);
});

test('the first word of an ask is no name that has to be spelled so', () => {
  // With no text in the files, only their names can change the order.
  const index = { textOf: () => '' } as unknown as FileIndex;
  // The scores are 0.9 and 0.85. If "Hóa" counted as a name, the first would drop to 0.9 × 0.8 =
  // 0.72 for its missing accent and fall behind.
  const rows = ['hoa don 9.pdf', 'Hóa đơn 8.pdf'].map(
    (name, at) => ({ file: { id: at, name, folder: '' }, score: 0.9 - at / 20 }) as unknown as RowFacts,
  );
  const order = (ask: string) => byNames(index, ask, rows).map(({ file }) => file.name);
  expect(order('Hóa đơn tháng 9')).toEqual(['hoa don 9.pdf', 'Hóa đơn 8.pdf']);
});

/*
 * Runs the field extractor on short texts, form values and XML, and checks the helpers for label
 * gaps and address continuation on their own. Documents are built from a plain string split into
 * lines, and the table cases compare one joined string of value, party and bank, so a wrong owner
 * fails like a wrong number. One invoice text serves several tests, so an edit to its lines
 * reaches them all. The last test bounds running time instead of results.
 */
import { expect, test } from 'vitest';
import { workedMs } from '../../../../scripts/worked-ms.ts';
import type { DocumentText } from '../../records/doc-record.ts';
import { fieldDef } from '../field-table.ts';
import { addressTail, gapOk } from './anchors.ts';
import { extractFields } from './extract-fields.ts';
import { invoicePaths } from './invoice-xml.ts';

const doc = (text: string, more: Partial<DocumentText> = {}): DocumentText => ({
  lines: text.split('\n').map((line) => ({ text: line })),
  ...more,
});
/** The best value of a field, with the party that it belongs to. */
function best(id: string, document: DocumentText): string | undefined {
  const [hit] = extractFields(document, [fieldDef(id)!]);
  // Absent parts drop out, so an expected bare number also asserts that no party or bank was
  // attached.
  return hit && [hit.value, hit.partyName, hit.bank].filter(Boolean).join(' | ');
}

/**
 * The seller has no heading: its company name above the first buyer heading opens the seller
 * block. "Đơn vị mua hàng" then switches to the buyer, and "STT" ends that block.
 */
const INVOICE = `Sao Mai Trading JSC
Mã số thuế: 0100109106
Đơn vị mua hàng: Công ty TNHH Bình Minh
Mã số thuế: 0300588569
Địa chỉ: 12 Lê Lợi, phường Bến Nghé
Quận 1, TP Hồ Chí Minh
Số tài khoản: 0071001234567 tại Vietcombank
STT   Tên hàng hóa   Thành tiền
Tổng cộng tiền thanh toán: 1.500.000 VND`;

/**
 * "friends" is left over once the small words are taken out of the gap, so that EIN is refused.
 * Three signs, as in "2|-|3", are the most that the box pattern allows between digits. In "25 Đ.
 * 3/2" a digit follows "Đ.", so it isn't taken for a price, while "320 kWh" is an amount that ends
 * the address.
 */
const READ: [id: string, text: string, value: string | undefined][] = [
  [
    'us.ein',
    'Acme Widgets, LLC\nEmployer identification number (EIN) No.: 12-3456789',
    '12-3456789 | Acme Widgets, LLC',
  ],
  ['us.ein', 'EIN |1|2|-|3|4| 5 | 6 | 7|8|9|', '12-3456789'],
  ['us.ein', 'EIN of our friends 12-3456789', undefined],
  ['us.ein', 'SSN 123-45-6789', undefined],
  ['us.ein', 'Employer identification number\n1 2 3 – 4 5 – 6 7 8 9', undefined],
  ['us.ein', 'Employer identification number\n12-3456789', '12-3456789'],
  ['bank.account', 'Wells Fargo\nAccount number: 1234567890', '1234567890 | Wells Fargo'],
  ['bank.account', 'City Water\nAccount number: 1234567890', undefined],
  ['vn.cccd', 'CĂN CƯỚC CÔNG DÂN\nCitizen Identity Card\nSố / No.: 079203001234', '079203001234'],
  ['vn.cccd', 'Phiếu giao hàng\nSố / No.: 079203001234', undefined],
  ['total', INVOICE, '1.500.000 VND'],
  ['bank.account', INVOICE, '0071001234567 | Công ty TNHH Bình Minh | Vietcombank'],
  ['address', INVOICE, '12 Lê Lợi, phường Bến Nghé, Quận 1, TP Hồ Chí Minh | Công ty TNHH Bình Minh'],
  // A street, and a price.
  ...[
    ['25 Đ. 3/2, Quận 1', '12 Lê Lợi, phường Bến Nghé, 25 Đ. 3/2, Quận 1'],
    ['320 kWh, 900.000 đ.', '12 Lê Lợi, phường Bến Nghé'],
  ].map(([next, address]): (typeof READ)[0] => [
    'address',
    INVOICE.replace('Quận 1, TP Hồ Chí Minh', next!),
    `${address} | Công ty TNHH Bình Minh`,
  ]),
  ['due.date', 'Invoice date: 12/05/2024  Due date: 25/05/2024', '2024-05-25'],
];
test.each(READ)('the %s of "%s" is %s', (id, text, value) => {
  expect(best(id, doc(text))).toBe(value);
});

test('each party of an invoice has its own tax code', () => {
  const hits = extractFields(doc(INVOICE), [fieldDef('vn.mst')!]);
  expect(hits.map(({ value, block, partyName }) => [value, block, partyName])).toEqual([
    ['0100109106', 'seller', 'Sao Mai Trading JSC'],
    ['0300588569', 'buyer', 'Công ty TNHH Bình Minh'],
  ]);
});

test('hits point at their values', () => {
  for (const hit of extractFields(doc(INVOICE))) {
    const shown = INVOICE.split('\n')[hit.line]!.slice(hit.start, hit.end);
    // Containment, not equality, because a value may run past its span: the address shows "12" on
    // its line but holds "121" with the district below.
    expect(hit.value.replace(/\D/g, '')).toContain(shown.replace(/\D/g, ''));
  }
});

test('a form gives what was typed into it, also where a number has two fields', () => {
  const form = { 'topmostSubform[0].Employer_EIN[0]': '12-3456789', 'form1[0].DueDate[0]': '25/12/2024' };
  expect(best('us.ein', doc('', { acroform: form }))).toBe('12-3456789');
  expect(best('due.date', doc('', { acroform: form }))).toBe('2024-12-25');
  const split = { 'ein f1 1': '12', 'ein f1 2': '3456789' };
  // The pieces join to nine digits before the hyphen is set; `start` is 5, the length of "ein: "
  // in `ctx`.
  expect(extractFields(doc('', { acroform: split }), [fieldDef('us.ein')!])).toMatchObject([
    { value: '12-3456789', boxSplit: true, label: 'ein', ctx: 'ein: 12-3456789', start: 5 },
  ]);
  // Prefix 12 is allowed, so the 3-2-4 grouping has to rule this number out.
  expect(best('us.ein', doc('', { acroform: { ein: '123-45-6789' } }))).toBeUndefined();
});

test('an electronic invoice is read from its XML, and shown on the line of the right party', () => {
  const xml = invoicePaths(
    `<HDon><NDHDon><NBan><Ten>Sao &amp; Mai</Ten><MST>0100109106</MST></NBan>
     <NMua><Ten>Bình Minh</Ten><MST>0300588569</MST></NMua></NDHDon></HDon>`,
  );
  const text = 'Người mua: Bình Minh\nBán bởi 0100109106\nNgười bán: Sao & Mai\nMST 0100109106';
  const [seller, buyer] = extractFields(doc(text, { xml }), [fieldDef('vn.mst')!]);
  expect(seller).toMatchObject({ value: '0100109106', line: 3, partyName: 'Sao & Mai', block: 'seller' });
  expect(buyer).toMatchObject({ value: '0300588569', line: -1, ctx: 'NMua/MST: 0300588569' });
});

test('what may stand between a label and its value', () => {
  // The last gap holds only signs, but its 41 characters exceed the limit of 40.
  const gaps = ['(ein) no.:', ' number is ', ' cua ben mua: ', ' of the tenant ', '-'.repeat(41)];
  expect(gaps.map(gapOk)).toEqual([true, true, true, false, false]);
});

test.each([
  ['Seattle, WA 98101', 'Seattle, WA 98101'],
  ['City, State: Seattle, WA 98101 USA', 'Seattle, WA 98101'],
  ['Quận 1, TP Hồ Chí Minh', 'Quận 1, TP Hồ Chí Minh'],
  ['Phone: 555 1234', undefined],
  ['Thank you', undefined],
])('an address goes on with "%s": %s', (next, tail) => {
  // 13 is the length of "1 Main Street"; letters or digits after that offset would prevent any
  // continuation.
  expect(addressTail(['1 Main Street', next], 0, 13)).toBe(tail);
});

test('a hostile line is read in time', () => {
  const start = workedMs();
  for (const piece of ['total ', 'ein 1', '1', 'a ', 'name: ', 'Công ty ', '<', ' ', '-'])
    extractFields(doc(piece.repeat(100_000 / piece.length)));
  // The limit covers all the pieces together, each repeated into a single line of about 100,000
  // characters.
  expect(workedMs() - start).toBeLessThan(8000);
});

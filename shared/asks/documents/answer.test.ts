/*
 * Puts questions to a small set of made-up papers and compares what comes back, written as one
 * short string by a helper: the value or date, a star for masking, and any alternatives. Most
 * questions run against all the papers at once, so each must find its own among the others. The
 * later tests use papers of their own for cases that would disturb the shared set, such as ends of
 * leases, equal numbers and withheld values.
 */
import { expect, test } from 'vitest';
import type { DocRecord, SensitiveLabel } from '../records/doc-record.ts';
import { type AnswerOptions, answerFromDocs } from './answer.ts';

/**
 * Months count from 0, so this is 10 July 2025: the June bill is still to be paid, the May bill
 * was due before.
 */
const NOW = new Date(2025, 6, 10).getTime();

/**
 * All papers have the same time of change, so it can't decide which of two bills is the later one.
 */
const doc = (name: string, text: string, sensitive: SensitiveLabel[] = []): DocRecord => ({
  id: name,
  name,
  text,
  sensitive,
  mtimeMs: NOW,
});

/**
 * The expiry stands only in the last row, as 120415, which is read as 2012-04-15. That it has long
 * passed doesn't keep it from being the answer.
 */
const PASSPORT = doc(
  'scan_001.jpg',
  `UTOPIA
Type / Country code / Passport No.
P UTO L898902C3
Surname
ERIKSSON
P<UTOERIKSSON<<ANNA<MARIA<<<<<<<<<<<<<<<<<<<
L898902C36UTO7408122F1204159ZE184226B<<<<<10`,
);
/**
 * 08/12/2027 fits both orders of day and month. On this paper it must be read month first, as
 * 2027-08-12.
 */
const LICENCE = doc(
  'license.pdf',
  `STATE OF OHIO DRIVER LICENSE
4d DL NO. RT447122
3 DOB 08/12/1974
4b EXP 08/12/2027
ANNA ERIKSSON`,
);
/**
 * The previous balance is there to be passed over: the answer has to be the amount due.
 */
const bill = (month: string, due: string, amount: string): DocRecord =>
  doc(
    `power ${month}.pdf`,
    `City Power
Electric bill for ${month} 2025
Account number: 5512-8841-20
Previous balance $71.12
Amount due: ${amount}
Due date: ${due}
Usage 512 kWh`,
  );
const JUNE = bill('June', '07/15/2025', '$84.20');
const MAY = bill('May', '06/15/2025', '$79.95');
const STATEMENT = doc(
  'statement.pdf',
  `Chase
Checking account statement
Account number: 000123456789
Routing number: 021000021
Ending balance $1,204.00`,
);
/**
 * Each row has the pay of the period first and the year's sum behind it; $1,842.55 is wanted, not
 * $11,055.30.
 */
const PAY = doc(
  'stub.pdf',
  `Acme Widgets, LLC
Earnings Statement
Pay date: 06/30/2025
            Current   YTD
Gross pay   $2,500.00  $15,000.00
Net pay     $1,842.55  $11,055.30`,
);
/**
 * The digits stand apart, with a dash between them, yet the answer is expected joined, as
 * 12-3456789.
 */
const EIN = doc(
  'letter.pdf',
  'Internal Revenue Service\nAcme Widgets LLC\nEmployer Identification Number\n1 2 – 3 4 5 6 7 8 9',
);
const LEASE = doc(
  'lease.pdf',
  'Residential Lease Agreement\nLandlord: Sunset Homes\nExpires on: 31/12/2025\nDated 25/12/2024',
);
const CAR = doc('car.pdf', 'State of Oregon\nVehicle Registration\nHONDA Plate: 123 ABC');
const INVOICE = doc(
  'bh.pdf',
  'INVOICE BH-1042\nCông ty TNHH Thái Dương\nMã số thuế: 0100109106\nBill to: Evergreen Foods Inc.\nTotal due $2,604.00',
);
/**
 * Unlike the date on the licence, 11/02/2029 must be read day first here, as 2029-02-11.
 */
const WARRANTY = doc('w.pdf', 'LIMITED WARRANTY\nProduct: Dishwasher\nThis warranty is valid until 11/02/2029');
const RIB = doc('rib.pdf', 'Titulaire : CAMILLE ROUX\nIBAN FR14 2004 1010 0505 0001 3M02 606');
const PHONE = doc(
  '9.pdf',
  'Verizon\nBilling period: May 12 - Jun 11, 2025\nAmount due $84.12\nPayment due Jul 3, 2025',
);
/**
 * The phone bill comes first, so a question about the electric bill would go wrong if simply the
 * first bill were taken.
 */
const ALL = [PHONE, PASSPORT, LICENCE, JUNE, MAY, STATEMENT, PAY, EIN, LEASE, CAR, INVOICE, WARRANTY, RIB];

/** "value", "*value" where it is masked, with the alternatives behind it, or "sensitive". */
function answer(
  question: string,
  docs: readonly DocRecord[] = ALL,
  options?: AnswerOptions,
): string | undefined {
  const found = answerFromDocs(question, docs, NOW, options);
  // Undefined means that there is no answer at all, while "sensitive" means that a value was found
  // but is kept back.
  if (found?.kind !== 'value') return found?.kind;
  // A date wins over the raw value, so that expiry questions are compared in ISO form however the
  // paper writes them.
  const values = [found.pick, ...found.alternatives].map(({ value, date }) => date ?? value);
  return (found.masked ? '*' : '') + values.join(' | ');
}

test.each([
  ["what's my passport number?", '*L898902C3'],
  ['When does my passport expire', '2012-04-15'],
  ['số hộ chiếu của tôi là gì', '*L898902C3'],
  ['when does my driving licence expire?', '2027-08-12'],
  ["what is my driver's license number", '*RT447122'],
  ['how much was the electric bill', '$84.20'],
  ['how much was electricity in May', '$79.95'],
  ['when is the electric bill due', '2025-07-15'],
  ['tiền điện tháng 5 hết bao nhiêu', '$79.95'],
  ["what's the account number for Chase", '*000123456789'],
  ['what is our routing number', '*021000021'],
  ["what's the EIN of Acme Widgets", '*12-3456789'],
  ['how much was my last paycheck', '$1,842.55'],
  ['when does the lease expire', '2025-12-31'],
  ['how long is my passport valid', '2012-04-15'],
  ['until when is my driving licence valid', '2027-08-12'],
  ['when do I have to renew my driving licence', '2027-08-12'],
  ['renew my passport', undefined],
  ['wann läuft mein Reisepass ab', '2012-04-15'],
  ['license plate of my honda', '123 ABC'],
  ['mã số thuế của công ty Thái Dương', '*0100109106'],
  ['how much is invoice BH-1042', '$2,604.00'],
  ['how much is the verizon bill', '$84.12'],
  ['how much is the total', undefined],
  ['when does the dishwasher warranty expire', '2029-02-11'],
  ['phiếu bảo hành hết hạn khi nào', '2029-02-11'],
  ['iban of Camille Roux', 'sensitive'],
  ['what is my number', undefined],
  ['when does it expire', undefined],
  ["what's the account number for Barclays", undefined],
  ['send me the lease', undefined],
])('"%s": %s', (question, value) => {
  expect(answer(question)).toBe(value);
});

test('the nine digits of a passport are no social security number', () => {
  const british = doc('p.jpg', 'Passport\nPassport No. 517384920');
  expect(answer("what's my passport number", [british])).toBe('*517384920');
  // The same nine digits as above: they may be given where the paper calls them a passport number,
  // but not as an ID number.
  const slip = doc('x.pdf', 'Identity card\nID number 517384920');
  expect(answer('id card number', [slip])).toBe('sensitive');
});

test('a bill tells its month in Vietnamese, and a birthday is no number', () => {
  const march = doc('a.txt', 'HÓA ĐƠN TIỀN ĐIỆN\nTháng 3 năm 2025\nTổng cộng: 512.000 đồng');
  expect(answer('tiền điện tháng 3 hết bao nhiêu', [march])).toBe('512.000 đồng');
  // The number is missing and a birthday follows its label, so the digits of that date must not be
  // taken for it.
  const cut = doc('b.txt', 'Passport\nPassport No. / Nr.\nDate of birth 02 Feb 1990');
  expect(answer('passport number', [cut])).toBeUndefined();
});

// A term may run over a line break, and a day to leave by is not the end. A month alone ends on
// its last day, so 03/2027 gives 2027-03-31. A bare range counts below "Lease period", but not
// below the notes from a viewing.
test.each([
  ['runs for five years, until 31 May 2029. The\ntenant may leave by 1 June 2027', '2029-05-31'],
  ['From 1 June 2024 to 31 May 2027', '2027-05-31'],
  ['insured from 1 January to 31\nDecember 2025.', '2025-12-31'],
  ['Laufzeit vom 01.06.2024 bis 31.05.2028', '2028-05-31'],
  ['Thời hạn thuê: từ ngày 01/06/2024 đến ngày 31/05/2026', '2026-05-31'],
  ['Lease period: 1 Jan 2026 to 31 Dec 2026', '2026-12-31'],
  ['Lease period\n1 Jan 2026 to 31 Dec 2026', '2026-12-31'],
  ['It runs for five years, until\n31 May 2029.', '2029-05-31'],
  ['Notes from the viewing\n3 May 2026 - 4 May 2026', undefined],
  ['Expires 03/2027', '2027-03-31'],
  ['Expires: 31.05.32', '2032-05-31'],
  ['Signed on 3 May 2024', undefined],
  ['Version 03/2027', undefined],
])('a lease that says "%s" ends on %s', (term, end) => {
  expect(answer('when does the lease end', [doc('lease.pdf', `Lease agreement\n${term}`)])).toBe(end);
});

test('in "car insurance", "car" means no vehicle’s paper', () => {
  const registration = doc('r.pdf', 'Vehicle Registration\nHONDA\nExpires 01/02/2028');
  expect(answer('when does my car insurance expire', [registration])).toBeUndefined();
  expect(answer('when does my car registration expire', [registration])).toBe('2028-02-01');
});

// The same question gets no answer in the table above, where no papers were chosen for it.
test('a question about chosen papers needn’t say which it means', () => {
  expect(answer('when does it expire', [LEASE], { focused: true })).toBe('2025-12-31');
});

test('one number in two documents is one answer, three are an answer with two others', () => {
  const passport = (name: string, number: string): DocRecord => doc(name, `Passport\nPassport No: ${number}`);
  const first = passport('a.pdf', 'C1234567');
  // C1234-567 differs only by its hyphen, so it counts as the same number and adds no alternative.
  expect(answer('passport number', [first, passport('b.pdf', 'C1234-567')])).toBe('*C1234567');
  // With the first there are four different numbers; the last one, C4444444, is left out of the
  // answer.
  const others = ['C2222222', 'C3333333', 'C4444444'].map((number) => passport(number, number));
  expect(answer('passport number', [first, ...others])).toBe('*C1234567 | C2222222 | C3333333');
});

test('what must not travel is neither the answer nor goes with it', () => {
  const secret = doc('b.pdf', 'Passport\nPassport No: C7654321', ['secret']);
  const plain = doc('a.pdf', 'Passport\nPassport No: C1234567');
  // The first value found decides: if it must be kept, the plain one behind it doesn't step in. In
  // the other order, the kept one is just dropped from the alternatives.
  expect(answer('passport number', [secret, plain])).toBe('sensitive');
  expect(answer('passport number', [plain, secret])).toBe('*C1234567');
  // Here "Password" stands between the label and the number, and the outcome is no answer rather
  // than "sensitive".
  const below = doc('c.pdf', 'Member ID\nPassword\n8841220');
  expect(answer('what is my member id', [below], { focused: true })).toBeUndefined();
});

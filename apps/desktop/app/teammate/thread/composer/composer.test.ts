/*
 * Calls the functions behind the composer directly and checks their answers: what an ask is
 * understood as, when a list may go, which of its things have come, which neighbouring period is
 * offered, which chips are put together and who counts as new. Nothing is rendered. The shared
 * reader of asks isn't mocked, so a change in the words it knows can fail cases here. Cases that
 * depend on the day share one fixed clock, and the translator answers with keys, so expected
 * labels are keys with their values and not sentences.
 */
import { expect, test } from 'vitest';
import type { ReceivedFile } from '#shared/teammate/records/received-file.ts';
import type { Translate } from '../../../core/words/translate.ts';
import { receivedFile, sentAsk, sentTarget } from '../scripted/records.ts';
import type { ThreadItem } from '../view-model/thread.ts';
import { type HintInputs, hintsFor } from './hints.ts';
import { justJoined } from './just-joined.ts';
import { checkList, listArrival } from './list-ask.ts';
import { neighbourOf } from './series.ts';
import { rangeLabel, shapeChip } from './shape-chip.ts';

/**
 * Periods are judged from this day: "last month" is March 2026, April has begun and may be
 * offered, and May may not. Another day would change the expected words in the tables below.
 */
const NOW = new Date('2026-04-15T12:00:00Z');
/** "key value value", without what all keys begin with. */
const t = ((key: string, given = {}) =>
  [key.replace(/^teammate\.thread\./, ''), ...Object.values(given)].join(' ')) as Translate;

// A bare "the lease" gives null, but the same words with a year give a text: the period is what
// makes the difference.
test.each([
  ['le', null],
  ['what is your tax number', null],
  ['the lease', null],
  ['passport, payslip March 2026', 'shape.documents 2 · Mar 2026'],
  ['all invoices', 'shape.every'],
  ['the lease from 2025', 'shape.one · 2025'],
])('"%s" is understood as %s', (text, shape) => {
  expect(shapeChip(text, t, 'en', NOW)).toBe(shape);
});

test.each([
  ['2025-01-01', '2025-12-31', '2025'],
  ['2026-03-01', '2026-03-31', 'Mar 2026'],
  ['2026-01-01', '2026-03-31', 'Jan – Mar 2026'],
  ['2025-12-01', '2026-01-31', 'Dec 2025 – Jan 2026'],
  ['soon', '2026-03-31', null],
])('from %s to %s is "%s"', (from, to, label) => {
  // Any run of white space counts as one plain space, so a label may hold other kinds of space
  // around its dash. `?.` makes undefined of a null label, and `?? null` turns it back for `toBe`.
  expect(rangeLabel({ from, to }, 'en')?.replace(/\s+/g, ' ') ?? null).toBe(label);
});

test('a list goes only when each of its lines is understood as one document', () => {
  const lines = ['the signed lease', 'passport', 'payslip March 2026'];
  // The first line loses its "the": `items` is what the reader made of the lines, not the lines
  // themselves.
  expect(checkList(lines, NOW)).toMatchObject({
    ok: true,
    items: ['signed lease', 'passport', 'payslip March 2026'],
  });
  // Here the items must equal the lines word for word. The message given to `expect` names the
  // list that failed, since the whole loop is one test.
  for (const everyday of [
    ['proof of address', 'ID'],
    ['copy of ID', 'proof of residence'],
    ['Wohnsitznachweis', 'justificatif de revenus'],
    ['passeport', 'justificatif de domicile'],
    ['DNI', 'comprobante de domicilio'],
    ['Ausweiskopie', 'Gehaltsnachweis'],
    ['guest list', 'menu', 'seating plan'],
    ['recipe for bread and butter pudding', 'shopping list'],
    ['Grundriss', 'Fotos vom Haus', 'Energieausweis'],
  ])
    expect(checkList(everyday, NOW).items, everyday.join()).toEqual(everyday);
  // The bounds on the number of lines: one is too few, and 13 is one more than `LIST_MAX`.
  expect(checkList(['passport'], NOW).ok).toBe(false);
  expect(checkList(Array(13).fill('passport'), NOW).ok).toBe(false);
  // Two documents on one line break the rule that the reader finds as many items as there are
  // lines.
  expect(checkList(['lease and contract', 'passport'], NOW).ok).toBe(false);
  expect(checkList(['passport', `lease ${'x'.repeat(500)}`], NOW).ok).toBe(false);
});

test.each([
  ['cs', 'Podepsaná nájemní smlouva', 'Pas', 'Výplatní páska za březen'],
  ['fi', 'Allekirjoitettu vuokrasopimus', 'Passi', 'Maaliskuun palkkalaskelma'],
  ['sv', 'Signerat hyresavtal', 'Pass', 'Lönebesked för mars'],
  ['tr', 'İmzalı kira sözleşmesi', 'Pasaport', 'Mart bordrosu'],
])('the list that stands in the field as an example can be sent: %s', (_, ...lines) => {
  // The lines must come back unchanged. They are written out above and not read from the
  // translations, so a new example has to be entered here, too.
  expect(checkList(lines, NOW)).toMatchObject({ ok: true, items: lines });
});

test('it is told which things of a list have come', () => {
  const ask = 'passport, lease and payslip';
  const seen = (...roles: string[]) =>
    listArrival(
      ask,
      roles.map((role) => ({ role })),
      NOW,
    );
  // Entries are places in the order of arrival: "Lease" came first and is 0, the two passports are
  // 1 and 2. Case doesn't matter, and a second passport is added to the same line.
  expect(seen('Lease', 'passport', 'passport')).toEqual({
    lines: [
      { item: 'passport', entries: [1, 2] },
      { item: 'lease', entries: [0] },
      { item: 'payslip', entries: [] },
    ],
    missing: ['payslip'],
  });
  // Nothing has come yet, so the whole list is missing. That differs from the next case, where
  // something came but its role matches no line, and the answer is null.
  expect(seen()?.missing).toHaveLength(3);
  expect(seen('file')).toBeNull();
  expect(listArrival('the lease', [], NOW)).toBeNull();
});

// The nulls have different reasons: May 2026 hasn't begun, "the lease" names no period, and two
// years or two months together are no single month, quarter or year. `as const` keeps the steps as
// -1 and 1, which `neighbourOf` demands, instead of any number.
test.each([
  ['payslip for March 2026', -1, 'payslip for February 2026'],
  ['payslip for March 2026', 1, 'payslip for April 2026'],
  ['payslip for April 2026', 1, null],
  ['payslip for January 2026', -1, 'payslip for December 2025'],
  ['the March invoice', -1, 'the February invoice'],
  ['invoice Q1 2026', -1, 'invoice Q4 2025'],
  ['bank statement 01/2026', -1, 'bank statement 12/2025'],
  ['the lease from 2024', 1, 'the lease from 2025'],
  ['invoices from last month', -1, 'invoices from February 2026'],
  ['invoices from last month', 1, 'invoices from April 2026'],
  ['invoices of this month', 1, null],
  ['bank statement last quarter', -1, 'bank statement Q4 2025'],
  ['tax return of last year', -1, 'tax return of 2024'],
  ['hóa đơn tháng trước', -1, 'hóa đơn tháng 2 năm 2026'],
  ['Rechnungen vom letzten Monat', -1, 'Rechnungen vom Februar 2026'],
  ['payslip 2026-03', -1, 'payslip 2026-02'],
  ['the lease', -1, null],
  ['returns of 2023 and 2024', -1, null],
  ['invoices for March and April 2026', -1, null],
] as const)('beside "%s" (%i) lies "%s"', (text, step, other) => {
  expect(neighbourOf(text, step, 'en', NOW)?.text ?? null).toBe(other);
});

test('months are exchanged in the language of the ask, too', () => {
  // With "de" as the locale the label is German as well. In the table above, where the locale is
  // "en", the words of the ask alone lead to "Februar".
  expect(neighbourOf('Rechnung März 2026', -1, 'de', NOW)).toEqual({
    label: 'Feb. 2026',
    text: 'Rechnung Februar 2026',
  });
});

const lease = sentAsk('lease', 'lease from 2024', { status: 'DONE', targets: [sentTarget('lease')] });

/**
 * The chips for a thread in which the lease has just come, as the group's label followed by the
 * text of each chip. `more` is spread last and so replaces any input; `file` changes the received
 * file or makes its download fail.
 */
function hints(more: Partial<HintInputs> = {}, file?: Partial<ReceivedFile> | 'error') {
  const [target] = lease.targets;
  const items: ThreadItem[] = [
    { type: 'arrival', key: 'a', at: 1, ask: lease, target: target!, newest: true, kind: 'person', from: null },
  ];
  // `hintsFor` finds the file by the id of the delivery, so the slot must be stored under the same
  // one.
  const { id } = target!.delivery!;
  const slot =
    file === 'error'
      ? ({ state: 'error', reason: 'download' } as const)
      : ({ state: 'ready', file: receivedFile(id, 'Lease.pdf', file) } as const);
  const group = hintsFor({
    th: { sent: [lease], received: [] },
    items,
    hasDock: false,
    isBlocked: false,
    examples: ['Contracts', 'Invoices'],
    files: { [id]: slot },
    t,
    locale: 'en',
    now: NOW,
    ...more,
  });
  return group && [group.label, ...group.chips.map(({ text }) => text)];
}

test('the first ask may begin with a folder; one that was asked for isn’t offered again', () => {
  // Both `sent` and `received` must be empty for the folders to be offered.
  const empty = { th: { sent: [], received: [] }, items: [] };
  expect(hints(empty)).toEqual(['hints.try', 'try.ask Contracts', 'try.ask Invoices']);
  expect(hints({ ...empty, hasDock: true })).toBeNull();
  expect(hints({ ...empty, isBlocked: true })).toBeNull();
});

test('after a file has come, its neighbours are offered; after a value, the file that it is from', () => {
  expect(hints()).toEqual(['hints.notQuite', 'lease from 2023', 'lease from 2025']);
  // The spaces and the capital are there on purpose: asks are compared trimmed and in lower case,
  // so 2023 drops out and 2025 stays.
  const later = sentAsk('later', ' Lease from 2023 ');
  expect(hints({ th: { sent: [lease, later], received: [] } })).toEqual(['hints.notQuite', 'lease from 2025']);
  expect(hints({}, 'error')).toBeNull();
  const item = { fieldId: 'ein', value: '1', edited: false, validated: true, agreeing: 1 };
  // `hintsFor` reads no more of an answer than the source's name, hence the cast of an incomplete
  // file.
  const answer = (name: string | null) =>
    ({ answer: { items: [{ ...item, source: { name } }] } }) as unknown as Partial<ReceivedFile>;
  expect(hints({}, answer('W-9.pdf'))).toEqual(['hints.next', 'askFileNamed W-9.pdf']);
  // A value without a named source gives no chips at all: it doesn't fall back to the years before
  // and after.
  expect(hints({}, answer(null))).toBeNull();
});

test('somebody is new for a week, for those who were there before', () => {
  const [week, now] = [7 * 86_400_000, NOW.getTime()];
  const at = (msAgo: number): string => new Date(now - msAgo).toISOString();
  // By default somebody joined half a week ago and the viewer nine weeks ago. An explicit null for
  // the viewer stays null, since a default replaces undefined alone.
  const isNew = (more: object, viewer: string | null = at(9 * week)) =>
    justJoined({ isMe: false, role: 'EDITOR', joinedAt: at(week / 2), ...more }, viewer, now);
  expect(isNew({})).toBe(true);
  // Each entry breaks one condition: oneself, the owner, exactly a week ago, a millisecond in the
  // future, and no date, which parses to NaN and fails the comparisons.
  const others = [
    { isMe: true },
    { role: 'OWNER' },
    { joinedAt: at(week) },
    { joinedAt: at(-1) },
    { joinedAt: null },
  ];
  // The arrow is needed: passed directly, `isNew` would get the index from `some` as its viewer.
  expect(others.some((more) => isNew(more))).toBe(false);
  // The viewer came a millisecond ago, after the new member, and so wasn't there before.
  expect(isNew({}, at(1))).toBe(false);
  expect(isNew({}, null)).toBe(false);
});

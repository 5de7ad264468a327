/*
 * Runs the ask reader and its helpers over tables of asks in many languages, with one fixed
 * instant as the present so that relative times come out as fixed dates. Two formatters flatten
 * readings into short strings, which lets a row state its whole expectation as text. The first
 * tables go through the full reader; later ones call single helpers, some with readings built by
 * hand. The helpers share a module-wide switch, which one test turns off and a hook turns on
 * again.
 */
import { afterEach, describe, expect, test } from 'vitest';
import { workedMs } from '../../../scripts/worked-ms.ts';
import type { TimeReading } from '../records/time-reading.ts';
import { readWhen } from '../time/read-when.ts';
import { askTokens } from '../time/tokens.ts';
import { setAskSprint } from './ask-sprint.ts';
import { boundYears } from './bound-years.ts';
import { askDateAct, askDateSense } from './date-act.ts';
import { docWindows } from './doc-windows.ts';
import { impliedKindsFresh } from './implied-kinds.ts';
import { lastReading } from './last-reading.ts';
import { readAsk, readConstraintsOf } from './read-ask.ts';
import { lastOccurrence, saidOf, talksAbout } from './time-mentions.ts';
import { withoutConsumed } from './without-consumed.ts';

/** Thursday, 15 October 2026 */
const NOW = Date.UTC(2026, 9, 15, 9);

// The switch outlives the test that flips it. Restoring it here also works when an assertion fails
// halfway, so later tests don't run under the other caching rule.
afterEach(() => setAskSprint(true));

/**
 * An open end prints as nothing, so a window without a start reads "/2014-01-01". The ISO form
 * gives the UTC day.
 */
const day = (ms: number | undefined): string =>
  ms === undefined ? '' : new Date(ms).toISOString().slice(0, 10);
/**
 * Months win over dates: a month without a year prints as "3" even where the reading also has a
 * from and a to. The end is exclusive, so September reads "2026-09-01/2026-10-01".
 */
const window = ({ from, to, months }: TimeReading): string => months?.join() ?? `${day(from)}/${day(to)}`;

/** Everything that narrows a search, in one line: what the ask doesn't say is left out. */
function narrowed(ask: string): string {
  // The offset of 0 keeps day boundaries on UTC; left out, it would be this device's own and the
  // dates could shift.
  const { order, constraints } = readAsk(ask, NOW, 0);
  const { kinds, when, filters, money, not, device, via, count } = constraints;
  // Money filters carry no key of their own, so they get one here and print through the same
  // mapper as duration, pages and size.
  const bounds = [...filters, ...money.map((filter) => ({ key: 'money', ...filter }))];
  // The order of these pieces is part of each expectation: kinds, times, bounds, exclusions, step
  // back, sort, count, source. "The last 3 payslips" has only a sort and a count, hence "date
  // desc, 3".
  return [
    ...kinds,
    ...when.map(window),
    ...bounds.map(({ key, op, value }) => `${key} ${op} ${value}`),
    ...not.map((words) => `not ${words.join(' ')}`),
    ...(order.stepBack ? [`back from ${order.stepBack.anchor ?? 'newest'}`] : []),
    ...(order.sort ? [`${order.sort.by} ${order.sort.dir}`] : []),
    ...(count === null ? [] : [`${count}`]),
    ...[device, via].filter((source) => source !== null),
  ].join(', ');
}

describe('an ask is taken apart', () => {
  // Each row holds the ask, the content left to search for, and the narrowing in one line. Values
  // are in base units: 2 minutes become 120, 10mb become 10 × 1024 × 1024 = 10485760. "Not before
  // 2010 or after 2013" turns into one window that still includes 2013, so it ends at 2014-01-01.
  // Rows with an empty last column guard against reading too much, as a deadline or a document's
  // subject must not narrow the search.
  test.each([
    [
      'videos of mom at the beach longer than 2 minutes, not from 2023',
      'videos of mom at the beach',
      'video, duration gt 120, not 2023',
    ],
    ['hóa đơn tháng trước', 'hóa đơn', '2026-09-01/2026-10-01'],
    ['Rechnungen vom letzten Monat', 'Rechnungen', '2026-09-01/2026-10-01'],
    ['先月の請求書', '請求書', '2026-09-01/2026-10-01'],
    ['the last 3 payslips', 'the payslips', 'date desc, 3'],
    ['die letzten drei Gehaltsabrechnungen', 'die Gehaltsabrechnungen', 'date desc, 3'],
    ['les trois dernières factures', 'les factures', 'date desc, 3'],
    ['hoá đơn tiền điện 3 tháng gần nhất', 'hoá đơn tiền điện', '2026-07-17/2026-10-16'],
    ['3 hóa đơn mới nhất', 'hóa đơn', 'date desc, 3'],
    ['last summer photos', 'photos', 'image, 2026-06-01/2026-09-01'],
    ['das größte Foto vom letzten Sommer', 'das Foto', 'image, 2026-06-01/2026-09-01, size desc'],
    ['invoices between $100 and $200', 'invoices', 'money gt 100, money lt 200'],
    ['invoices over 300', 'invoices', 'money gt 300'],
    ['invoice for 1,234.50', 'invoice for', 'money near 1234.5'],
    ['le bail, pas le brouillon', 'le bail', 'not brouillon'],
    ['4k video', '4k video', 'video'],
    ['iphone 12 photos', 'iphone 12 photos', 'image'],
    ['video between 2 and 5 minutes', 'video', 'video, duration gt 120, duration lt 300'],
    ['files bigger than 10mb', 'files', 'size gt 10485760'],
    ['photos not from last year', 'photos', 'image, not 2025'],
    ['photos not from 2019 to 2021', 'photos', 'image, not 2019, not 2020, not 2021'],
    ['photos not before 2010 or after 2013', 'photos', 'image, 2010-01-01/2014-01-01'],
    ['papers not before 2010 or after 2013', 'papers', 'doc, 2010-01-01/2014-01-01'],
    ['ảnh không trước 2010 hoặc sau năm 2013', 'ảnh', 'image, 2010-01-01/2014-01-01'],
    ['contracts not older than 2010, no newer than 2013', 'contracts', '2010-01-01/2014-01-01'],
    ['photos since 2010, not after 2013', 'photos', 'image, 2010-01-01/2014-01-01'],
    ['photos not from 2012 or before 2010', 'photos', 'image, not 2012, not 2010'],
    ['Rechnungen, aber nicht von 2019 bis 2020', 'Rechnungen', 'not 2019, not 2020'],
    ['everything except the scans and screenshots', 'everything', 'not scans, not screenshots'],
    ['2023年以外の写真', '写真', 'image, not 2023'],
    ['Fotos ohne Filter', 'Fotos', 'image, not filter'],
    ['photos i took on my phone in 2024', 'photos', 'image, 2024-01-01/2025-01-01, phone'],
    ['the one before the latest', '', 'back from newest, date desc'],
    ['send me the lease', 'send me the lease', ''],
    ['photos people sent me', 'photos', 'image, sent'],
    ['the report about March', 'the report about March', ''],
    ['photos from about a week ago', 'photos', 'image, 2026-10-04/2026-10-12'],
    ['contract signed in march 2024', 'contract signed in march 2024', ''],
    ['christmas photos', 'photos', 'image, 2025-12-24/2025-12-27'],
    ['크리스마스 사진', '사진', 'image, 2025-12-24/2025-12-27'],
    ['фото с Рождества', 'фото', 'image, 2025-12-24/2025-12-27'],
    ['everything but the drafts', 'everything', 'not drafts'],
    ['the email with the pdf', 'the email with the pdf', 'pdf'],
    ['hóa đơn trừ điện', 'hóa đơn', 'not dien'],
    ['đơn giảm trừ gia cảnh', 'đơn giảm trừ gia cảnh', 'doc'],
    ['最新的3张照片', '照片', 'image, date desc, 3'],
    ['超过10页的合同', '合同', 'pages gt 10'],
    ['10MB보다 큰 파일', '파일', 'size gt 10485760'],
    ['vídeos más largos que 2 minutos', 'vídeos', 'video, duration gt 120'],
    ['5000円以上の請求書', '請求書', 'money gt 5000'],
    ['faturas acima de 500 mil reais', 'faturas', 'money gt 500000'],
    ['send me the lease by friday', 'send me the lease by friday', ''],
    ['i need the lease tomorrow', 'i need the lease tomorrow', ''],
    ['the lease that ends in june', 'the lease that ends in june', ''],
    ['the budget for next year', 'the budget for next year', ''],
    ['every invoice except the paid ones', 'every invoice', 'not paid'],
    ['photos with April', 'photos with April', 'image'],
    ['"the biggest loser" poster', '"the biggest loser" poster', ''],
    ['', '', ''],
  ])('%s', (ask, content, said) => {
    // Where no constraint was read, the content is the ask itself; otherwise it is the keywords
    // that the constraint reader left over.
    expect(readAsk(ask, NOW, 0).content).toBe(content);
    expect(narrowed(ask)).toBe(said);
  });

  test('and says what it is after', () => {
    // Only the listed fields are compared. The offset can be left out here because none of them is
    // a date.
    expect(readAsk('photos of mom and the kids', NOW)).toMatchObject({
      people: ['mother', 'child'],
      many: true,
    });
    expect(readAsk('how much was the electric bill', NOW)).toMatchObject({
      genre: 'electric-bill',
      value: true,
    });
    expect(readAsk('the last invoice', NOW)).toMatchObject({
      genre: 'invoice',
      last: 'strong',
      many: false,
      value: false,
    });
  });

  // The false rows use words close to those of the true ones but want a file or tell of an event:
  // "the lease end date" asks for a date, "the date list of the club" for a list.
  test.each([
    [true, 'our wifi password'],
    [true, 'the lease end date'],
    [true, 'the balance of my savings account'],
    [false, 'the savings account statement'],
    [false, 'my birthday last year'],
    [false, 'the date list of the club'],
    [true, 'cuánto fue la luz en marzo'],
    [true, 'when does the insurance run out'],
    [true, '護照號碼'],
    [false, 'photos from when the internet was down'],
  ])('a value is wanted: %s, by "%s"', (isWanted, ask) => {
    expect(readAsk(ask, NOW).value).toBe(isWanted);
  });

  test('readings of one minute are one, unless the newer rules are off', () => {
    // Identity is what counts below: the same object means that the cache answered. NOW falls
    // exactly on a full minute, so one second later is still within it and 60,000 ms later is the
    // next.
    const first = readConstraintsOf('the lease', NOW);
    expect(readConstraintsOf('the lease', NOW + 1000)).toBe(first);
    expect(readConstraintsOf('the lease', NOW + 60_000)).not.toBe(first);
    // With the switch off the cache key holds the exact instant, so a single second is enough for
    // a new reading.
    setAskSprint(false);
    expect(readConstraintsOf('the lease', NOW + 1000)).not.toBe(first);
  });

  test('hostile asks take no longer than others', () => {
    // An ordinary ask goes first, so that one-time work it sets off isn't counted in the first
    // timing below.
    readAsk('photos', NOW);
    // Each piece repeats something a reader looks for, and the last one makes a single run without
    // spaces. The reader cuts its input to MAX_ASK before anything else, so the limit covers that
    // cut and all readers on what remains.
    for (const piece of ['1 ', '$1 ', 'not ', 'A ', "anna's ", 'one before ', 'letter a ', '在']) {
      const started = workedMs();
      readAsk(piece.repeat(50_000), NOW);
      expect(workedMs() - started).toBeLessThan(3000);
    }
  });
});

describe('the times of which documents speak', () => {
  test.each([
    ['most recent invoices', ''],
    ['la facture la plus récente', ''],
    ['invoices from march', '3'],
    ['invoices not from 2023', ''],
    ['invoices from 2023', ''],
    ['invoices from early 2023', '2023-01-01/2023-05-01'],
    ['invoice from yesterday', '2026-10-14/2026-10-15'],
    ['the report about last quarter', '2026-07-01/2026-10-01'],
    ['the file I edited in 2023', '2023-01-01/2024-01-01'],
  ])('%s', (ask, windows) => {
    expect(docWindows(ask, NOW, 0).map(window).join()).toBe(windows);
  });

  test('years of bounds come in their order', () => {
    // Only a range yields bounds; a lone year gives an empty list.
    expect(boundYears('tax returns from 2019 to 2021', NOW)).toEqual([2019, 2021]);
    expect(boundYears('tax returns 2019', NOW)).toEqual([]);
  });

  test('a month without a year is the last one', () => {
    // Built by hand with a margin of 7 and no approx flag, so that the cap on the margin shows
    // below.
    const month = (m: number): TimeReading => ({
      kind: 'month',
      span: [0, 1],
      months: [m],
      margin: 7,
      free: true,
    });
    // The months must be cleared, or the formatter would print them instead of the dates.
    const last = (m: number, back?: number): string =>
      window({ ...lastOccurrence(month(m), NOW, back)!.primary, months: undefined! });
    // In October, March has already begun and stays in 2026, while December falls back to 2025 and
    // its end rolls over into January 2026. A step of 1 takes March back to 2025.
    expect([last(3), last(12), last(3, 1)]).toEqual([
      '2026-03-01/2026-04-01',
      '2025-12-01/2026-01-01',
      '2025-03-01/2025-04-01',
    ]);
    // The margin is min(3, 7) = 3, since the reading isn't approximate.
    expect(lastOccurrence(month(3), NOW)!.primary.margin).toBe(3);
    expect(lastOccurrence({ kind: 'day', span: [0, 1], margin: 1 }, NOW)).toBeNull();
  });

  test('acts on a file, and what it is about', () => {
    // Times are read from the very tokens that are returned, so their spans index into that array.
    const read = (ask: string): { tokens: ReturnType<typeof askTokens>; when: TimeReading[] } => {
      const tokens = askTokens(ask);
      return { tokens, when: readWhen(tokens, { now: NOW, tzMin: 0 }).when };
    };
    const act = (ask: string): unknown => {
      const { tokens, when } = read(ask);
      return askDateAct(tokens, when);
    };
    // Counting from 0, "worked on" begins at token 3 and covers two tokens.
    expect(act('the deck i worked on yesterday')).toEqual({ sense: 'modified', at: 3, len: 2 });
    expect(act('photos added to dropbox yesterday')).toMatchObject({ sense: 'added', len: 1 });
    expect(act('the law changed in 2023')).toBeNull();
    // The same act without a time gives nothing, just as a time without an act on a file does
    // above.
    expect(act('the deck i worked on')).toBeNull();
    const about = read('the report about the end of March');
    expect(askDateSense(about.tokens, about.when)).toBe('content');
    // Token 4 is "March". The search walks back over "early", which may stand between, and finds
    // "about".
    expect(talksAbout(askTokens('the report about early March'), 4)).toBe(true);
    const around = read('photos around last March');
    // "Around" is dropped from the front, but "last" is kept because the time would mean something
    // else without it.
    expect(saidOf(around.tokens, around.when[0]!)).toBe('last March');
    const march = read('invoices from march');
    // The span is widened to take in "from". Once that is dropped a single month word remains,
    // which gets its capital.
    expect(saidOf(march.tokens, { ...march.when[0]!, span: [1, 3] })).toBe('March');
  });
});

test.each([
  ['show me the last', 'strong'],
  ['last 3 photos', 'strong'],
  ['the last bank statement', 'strong'],
  ['the last signed lease', 'strong'],
  ['the last supper', 'soft'],
  ['the lease', null],
])('"last" in: %s', (ask, strength) => {
  expect(lastReading(ask)).toBe(strength);
});

test.each([
  ['mom and me at the beach', ['image', 'video']],
  ['sunset over the lake', ['image']],
  ['our wedding in Da Nang', ['image', 'video']],
  ['wedding contract', null],
  ['wedding budget.xlsx', null],
  ['the lease', null],
  ['', null],
])('kinds that are meant: %s', (ask, kinds) => {
  expect(impliedKindsFresh(ask)).toEqual(kinds);
});

test('a query goes on without what was understood', () => {
  // "Invoices" also strikes the singular "invoice", while 2023 stays although it was consumed,
  // because years are kept.
  expect(withoutConsumed('invoices from 2023 invoice', { consumed: ['invoices', 'from', '2023'] })).toBe(
    '2023',
  );
  // One "big" may stay: the first uses up the allowance and the second goes.
  expect(withoutConsumed('the big big dog', { consumed: ['big'], kept: ['big'] })).toBe('the big dog');
  // Only the end is matched, as a particle may remain where the piece was cut. "Foto" keeps its
  // capital because uncut words come back as typed.
  expect(withoutConsumed('3分以上の動画 Foto', { consumed: [], cuts: ['3分以上'] })).toMatch(/動画 Foto$/);
  // With nothing to remove the query comes back untouched, comma included, instead of being joined
  // anew from tokens.
  expect(withoutConsumed('as it, was', { consumed: [] })).toBe('as it, was');
});

import { expect, test } from 'vitest';
import { workedMs } from '../../../scripts/worked-ms.ts';
import type { TimeReading } from '../records/time-reading.ts';
import { LEXICONS, LOCALES } from '../words/lexicons.ts';
import { readWhen } from './read-when.ts';
import { askTokens } from './tokens.ts';
import { DAY, OPEN_FROM, OPEN_TO } from './windows.ts';

// Thursday, 15 October 2026, at noon.
const NOW = Date.UTC(2026, 9, 15, 12);

// A reading is written with the days it holds, first and last: "2026-03-01..2026-03-31", "..2019-12-31" for one without a
// start, "m3" for March of any year, "05:00" where it ends within a day.
function written({ from, to, months }: TimeReading): string {
  if (months) return `m${months}`;
  const day = (ms: number): string => new Date(ms).toISOString().slice(0, 10);
  const [first, last] = [from === OPEN_FROM ? '' : day(from!), to === OPEN_TO ? '' : day(to! - 1)];
  const clock = to! % 86_400_000 ? ` ${new Date(to!).toISOString().slice(11, 16)}` : '';
  return (first === last ? first : `${first}..${last}`) + clock;
}

const read = (ask: string, now = NOW): string =>
  readWhen(askTokens(ask), { now, tzMin: 0 }).when.map(written).join(', ');

test.each([
  // Months
  ['photos from last March', '2026-03-01..2026-03-31'],
  ['last November report', '2025-11-01..2025-11-30'],
  ['this May', '2026-05-01..2026-05-31'],
  ['photos April', 'm4'],
  ['March and May', 'm3, m5'],
  ['january and february 2024 statements', '2024-01-01..2024-01-31, 2024-02-01..2024-02-29'],
  ['2024 march statement', '2024-03-01..2024-03-31'],
  ['hoa don thang 5/2024', '2024-05-01..2024-05-31'],
  ['hóa đơn tháng năm năm ngoái', '2025-05-01..2025-05-31'],
  ['hóa đơn tháng tư', 'm4'],
  ['tiền điện tháng 7, 8 và 9', '2026-07-01..2026-09-30'],
  // Names, verbs and counts
  ['photos with April', ''],
  ['may I have the lease', ''],
  ['may cai anh man hinh hom qua', '2026-10-14'],
  ['photos of marta', ''],
  ['fotos von Julia', ''],
  ['fotos da Júlia', ''],
  ['zdjęcia z maja', 'm5'],
  ['mijn pas', ''],
  ['pas, huurcontract', ''],
  ['pas binnengekomen facturen', '2026-09-15..2026-10-15'],
  // The one before the last
  ['the year before last tax return', '2024-01-01..2024-12-31'],
  ['video sinh nhật năm kia', '2024-01-01..2024-12-31'],
  ['おととしの写真', '2024-01-01..2024-12-31'],
  ['前年的合同', '2024-01-01..2024-12-31'],
  ['fotos do mês retrasado', '2026-08-01..2026-08-31'],
  ['photos from the weekend before last', '2026-10-03..2026-10-04'],
  ['Fotos vom vorletzten Wochenende', '2026-10-03..2026-10-04'],
  ['фото из позапрошлого года', '2024-01-01..2024-12-31'],
  ['can you send may rent', 'm5'],
  ['you may photos', ''],
  ['march of the penguins', ''],
  ['sun photos', ''],
  ['Sunday school photos', ''],
  ['3 month contract', ''],
  ['2000 words essay', ''],
  ['room 2014 contract', ''],
  ['ảnh đám cưới 2019', '2019-01-01..2019-12-31'],
  ['3/4 cup sugar', ''],
  ['last 3 invoices', ''],
  // Days
  ['March 3-5', '2026-03-03..2026-03-05'],
  ['May second', 'm5'],
  ['the second of May', '2026-05-02'],
  ['December 24', '2025-12-24'],
  ['31 February 2024', '2024-02-01..2024-02-29'],
  ['zoom call last thurs', '2026-10-08'],
  ['on the 20th', '2026-09-20'],
  ['on the 31st', '2026-08-31'],
  ['the 3rd of last month', '2026-09-03'],
  ['ngày 5 tháng 5 năm 2024', '2024-05-05'],
  ['invoice 2024-05-01', '2024-05-01'],
  ['photos 5/3', '2026-05-03'],
  ['scan 20231225', '2023-12-25'],
  ['3. 1. 2023', '2023-01-03'],
  ['2023 monday notes', '2023-01-01..2023-12-31, 2026-10-12'],
  ['hóa đơn ngày 5/3', '2026-03-05'],
  // In languages that write the day first, by the word before it, or by its dots
  ['Rechnung vom 3.4.', '2026-04-03'],
  ['Treffen am 5.1.', '2026-01-05'],
  ['facture du 3/4', '2026-04-03'],
  ['factura del 3/4', '2026-04-03'],
  ['Handbuch Version 3.4.', ''],
  ['Rechnung 3.4', ''],
  // A day alone is the last such one.
  ['Rechnung vom 3.', '2026-10-03'],
  ['la facture du 31', '2026-08-31'],
  ['hóa đơn ngày 15', '2026-10-15'],
  ['Rechnung vom 15. März', '2026-03-15'],
  ['Kapitel 15.', ''],
  ["la facture d'avant-hier", '2026-10-13'],
  ['last monday', '2026-10-12'],
  ['concert tickets for friday', '2026-10-16'],
  ['train ticket on 3 november', '2026-11-03'],
  ['train ticket on 3 march', '2027-03-03'],
  ['train tickets from 3 november', '2025-11-03'],
  ['friday photos', '2026-10-09'],
  ['last night', '2026-10-14..2026-10-15 05:00'],
  ['yesterday morning', '2026-10-14 12:00'],
  ['tôi nay', ''],
  ['thứ 2 tuần trước', '2026-10-05'],
  ['Monday, March 4, 2024', '2024-03-04'],
  ['ảnh tối qua', '2026-10-14..2026-10-15 05:00'],
  // Longer periods
  ['the 90s', '1990-01-01..1999-12-31'],
  ['the 30s', ''],
  ['late 90s', '1997-01-01..1999-12-31'],
  ['early 2024', '2024-01-01..2024-04-30'],
  ['mid-March', '2026-03-11..2026-03-21'],
  ['end of last year', '2025-10-01..2025-12-31'],
  ['cuối năm ngoái', '2025-09-01..2025-12-31'],
  ['the first week of June', '2026-06-01..2026-06-07'],
  ['Fotos vom 3. bis 7. Mai', '2026-05-03..2026-05-07'],
  ['photos from the 1st to the 5th of May', '2026-05-01..2026-05-05'],
  ['ảnh từ ngày 3 đến ngày 7 tháng 5', '2026-05-03..2026-05-07'],
  ['5月3日から7日の写真', '2026-05-03..2026-05-07'],
  ['去年の8月の写真', '2025-08-01..2025-08-31'],
  ['фото с мая по июль', '2026-05-01..2026-07-31'],
  ['fotos depois de 2019', '2020-01-01..'],
  ['Fotos vom letzten Wochenende', '2026-10-10..2026-10-11'],
  ['le foto dello scorso fine settimana', '2026-10-10..2026-10-11'],
  ["foto's van het weekend", '2026-10-10..2026-10-11'],
  ['planning voor het weekend', ''],
  ['photos du week-end', '2026-10-10..2026-10-11'],
  ['le planning du week-end prochain', ''],
  ['fotos del fin de semana del 3 de mayo', '2026-05-03'],
  ['fotos del finde', '2026-10-10..2026-10-11'],
  ['фото с выходных', '2026-10-10..2026-10-11'],
  ["photos d'aujourd'hui", '2026-10-15'],
  ['die gestrige Rechnung', '2026-10-14'],
  ['fotos desta semana', '2026-10-12..2026-10-18'],
  ['zdjęcia z zeszłego weekendu', '2026-10-10..2026-10-11'],
  ['the last weekend of February 2026', '2026-02-28..2026-03-01'],
  ['the last weekend in June', '2026-06-27..2026-06-28'],
  ['the first half of 2024', '2024-01-01..2024-06-30'],
  ['H2 2023 report', '2023-07-01..2023-12-31'],
  ['báo cáo 6 tháng đầu năm', '2026-01-01..2026-06-30'],
  ['the week of march 4 2024', '2024-03-04..2024-03-10'],
  ['những năm 90', '1990-01-01..1999-12-31'],
  ['Fotos aus den 80er Jahren', '1980-01-01..1989-12-31'],
  ['Fotos vom 60er Geburtstag', ''],
  ['photos des années 1990', '1990-01-01..1999-12-31'],
  ['fotos de los años 80', '1980-01-01..1989-12-31'],
  ['fotos de los 50', ''],
  ['bilder från 90-talet', '1990-01-01..1999-12-31'],
  ['ett 50-tal stolar', ''],
  ['фото 90-х', '1990-01-01..1999-12-31'],
  ['90年代の写真', '1990-01-01..1999-12-31'],
  ['the 2nd half of June', '2026-06-16..2026-06-30'],
  ['Fotos der letzten Woche', '2026-10-05..2026-10-11'],
  ['thuế quý IV 2023', '2023-10-01..2023-12-31'],
  ['Q3 2024', '2024-07-01..2024-09-30'],
  ['Q3 and Q4 2025', '2025-07-01..2025-09-30, 2025-10-01..2025-12-31'],
  ['Q4 and Q1 2026', '2025-10-01..2025-12-31, 2026-01-01..2026-03-31'],
  ['spring and summer 2023', '2023-03-01..2023-05-31, 2023-06-01..2023-08-31'],
  ['third quarter of last year', '2025-07-01..2025-09-30'],
  ['last summer', '2026-06-01..2026-08-31'],
  ['ảnh hè vừa rồi', '2026-06-01..2026-08-31'],
  ['bilder från i somras', '2026-06-01..2026-08-31'],
  ['지난여름 사진', '2026-06-01..2026-08-31'],
  ['summer photos', 'm6,7,8'],
  ['winter 2023', '2023-12-01..2024-02-29'],
  ['flights next week', '2026-10-19..2026-10-25'],
  // Counted back
  ['3 weeks ago', '2026-09-20..2026-09-27'],
  ['a week ago today', '2026-10-04..2026-10-11'],
  ['photos from the past week', '2026-10-08..2026-10-15'],
  ['photos from last week', '2026-10-05..2026-10-11'],
  ['a few weeks ago', '2026-09-03..2026-09-30'],
  ['older than 2 years', '..2024-10-14'],
  ['not older than 2 years', '2024-10-15..'],
  ['over 2 years', ''],
  ['over 2 years old photos', '..2024-10-14'],
  ['within 3 days', '2026-10-12..'],
  ['last 10 days', '2026-10-05..2026-10-15'],
  // Two ends, or one
  ['between 2019 and 2021', '2019-01-01..2021-12-31'],
  ['from march and may', 'm3, m5'],
  ['nov to feb 2026', '2025-11-01..2026-02-28'],
  ['from 3 to 5 May', '2026-05-03..2026-05-05'],
  ['from 3 January to 10 January 2024', '2024-01-03..2024-01-10'],
  ['Jan 2024 - Mar 2024', '2024-01-01..2024-03-31'],
  ['2022-23 report', '2022-01-01..2023-12-31'],
  ['Dec 20 to Jan 5', '2025-12-20..2026-01-05'],
  ['từ tháng 3 đến tháng 5 năm ngoái', '2025-03-01..2025-05-31'],
  ['after March but before June', '2026-04-01..2026-05-31'],
  ['newer than 2 years and older than 6 months', '2024-10-15..2026-04-17'],
  ['photos before 2020', '..2019-12-31'],
  ['everything until 2020', '..2020-12-31'],
  ['tài liệu từ năm 2020 đến nay', '2020-01-01..2026-10-15'],
  ['sao ke tu thang 1 den thang 3', '2026-01-01..2026-03-31'],
  ['hợp đồng trước năm 2020', '..2019-12-31'],
  ['hợp đồng ký sau tháng 6', '2026-07-01..'],
  // Holidays
  ['thanksgiving pics 2023', '2023-11-23'],
  ['early march photos 2023', '2023-03-01..2023-03-10'],
  ['march invoice and 2023 tax return', 'm3, 2023-01-01..2023-12-31'],
  ['halloween two years ago', '2024-10-31'],
  ['ảnh trung thu năm ngoái', '2025-10-05..2025-10-07'],
  ['christmas photos', '2025-12-24..2025-12-26'],
  ['fourth of July', '2026-07-04'],
  ['the day after thanksgiving', '2025-11-28'],
  ['tết năm ngoái', '2025-01-28..2025-02-04'],
  // Other languages
  ['factures de l’année dernière', '2025-01-01..2025-12-31'],
  ['5 mars 2024 facture', '2024-03-05'],
  ['Rechnung März 2023', '2023-03-01..2023-03-31'],
  ['Rechnungen vom letzten Monat', '2026-09-01..2026-09-30'],
  ['vor 3 Wochen', '2026-09-20..2026-09-27'],
  ['facturas de marzo de 2024', '2024-03-01..2024-03-31'],
  ['счета за март 2024', '2024-03-01..2024-03-31'],
  ['先月の請求書', '2026-09-01..2026-09-30'],
  ['2024年3月5日の写真', '2024-03-05'],
  ['去年3月的发票', '2025-03-01..2025-03-31'],
  ['五个月前', '2026-05-03..2026-06-01'],
  ['2020年以降の請求書', '2020-01-01..'],
  ['3月から5月の写真', '2026-03-01..2026-05-31'],
  ['Mitte Mai', '2026-05-11..2026-05-21'],
  ['2023 sonu', '2023-09-01..2023-12-31'],
  ['3月初めの写真', '2026-03-01..2026-03-10'],
  ['2020年以前的合同', '..2019-12-31'],
  ['上周五的照片', '2026-10-09'],
  ['先週の金曜日の写真', '2026-10-09'],
  ['2020’den önceki sözleşmeler', '..2019-12-31'],
  ['nóminas de enero y febrero de 2024', '2024-01-01..2024-01-31, 2024-02-01..2024-02-29'],
  ['2023年第三季度', '2023-07-01..2023-09-30'],
  ['去年夏天', '2025-06-01..2025-08-31'],
  ['过去三个月的照片', '2026-07-17..2026-10-15'],
  ['photos de l’été dernier', '2026-06-01..2026-08-31'],
  ['фото с прошлого лета', '2026-06-01..2026-08-31'],
  ['Fotos älter als 2 Jahre', '..2024-10-14'],
  ['facturas de enero a marzo de 2024', '2024-01-01..2024-03-31'],
  ['3 jours', ''],
  ['vendredi dernier', '2026-10-09'],
  ['foto senza Marco', ''],
  ['regninger fra januar til marts 2025', '2025-01-01..2025-03-31'],
  ['todas las fotos', ''],
  ['la factura más reciente', ''],
  ['máy ảnh', ''],
  ['fatura geçen ay', '2026-09-01..2026-09-30'],
  ['فاتورة الشهر الماضي', '2026-09-01..2026-09-30'],
])('%s', (ask, days) => {
  expect(read(ask)).toBe(days);
});

test('each language’s own way to write a date is read', () => {
  const misread: string[] = [];
  for (const locale of LOCALES) {
    for (let month = 0; month < 12; month++) {
      // Croatian October is "listopad", which is November in Czech and Polish.
      if (locale === 'hr' && month === 9) continue;
      const day = new Date(Date.UTC(2023, month, 14));
      const say = (options: Intl.DateTimeFormatOptions): string =>
        new Intl.DateTimeFormat(locale, { ...options, timeZone: 'UTC' }).format(day);
      const [long, ofMonth] = [say({ dateStyle: 'long' }), say({ month: 'long', year: 'numeric' })];
      const first = day.toISOString().slice(0, 8);
      if (read(long) !== `${first}14`) misread.push(`${locale}: ${long}: ${read(long)}`);
      if (!read(ofMonth).startsWith(`${first}01..${first}`))
        misread.push(`${locale}: ${ofMonth}: ${read(ofMonth)}`);
    }
  }
  expect(misread).toEqual([]);
});

test('each language’s words for times seen from today are read', () => {
  const misread: string[] = [];
  for (const locale of LOCALES) {
    const [spoken, counted] = (['auto', 'always'] as const).map(
      (numeric) => new Intl.RelativeTimeFormat(locale, { numeric }),
    );
    const said: [string, string][] = [
      [spoken!.format(-1, 'year'), '2025-01-01..2025-12-31'],
      [spoken!.format(-1, 'month'), '2026-09-01..2026-09-30'],
      [spoken!.format(-1, 'week'), '2026-10-05..2026-10-11'],
      [spoken!.format(-1, 'day'), '2026-10-14'],
      [counted!.format(-5, 'week'), '2026-09-06..2026-09-13'],
      [counted!.format(-2, 'year'), '2024-04-15..2025-04-15'],
    ];
    for (const [phrase, days] of said) {
      if (read(phrase) !== days) misread.push(`${locale}: ${phrase}: ${read(phrase)}`);
    }
  }
  expect(misread).toEqual([]);
});

test('what is said around an ask in any language is no time', () => {
  const misread: string[] = [];
  for (const { id, boundary, stop, filler, frame, status, kinds } of Object.values(LEXICONS)) {
    const [picture] = kinds.photo!;
    const said = [...stop, ...filler, ...frame, ...Object.values(status).flat()].filter(
      (phrase) => !/[[{]/.test(phrase) && phrase !== 'may',
    );
    for (const phrase of said) {
      const ask = `${phrase}${boundary === 'none' ? '' : ' '}${picture}`.replaceAll('$', '');
      if (read(ask)) misread.push(`${id}: ${ask}: ${read(ask)}`);
    }
  }
  expect(misread).toEqual([]);
});

test('an occasion without a date is told apart from the times, with whose it is', () => {
  const reading = readWhen(askTokens("mom's birthday last year"), { now: NOW, tzMin: 0 });
  expect(reading.personal).toEqual(['birthday']);
  expect(reading.personalSpans).toEqual([[0, 2]]);
  expect(reading.when.map(written)).toEqual(['2025-01-01..2025-12-31']);
});

test('today is that of the asker', () => {
  const evening = Date.UTC(2026, 9, 15, 20);
  const days = [0, 420].map((tzMin) =>
    readWhen(askTokens('today'), { now: evening, tzMin }).when.map(written).join(),
  );
  expect(days).toEqual(['2026-10-15', '2026-10-16']);
});

test('dates that documents speak of may be less sure, but a verb stays one', () => {
  const soft = (ask: string): string =>
    readWhen(askTokens(ask), { now: NOW, tzMin: 0, soft: true }).when.map(written).join();
  expect(soft('the trip to spain april hotel booking')).toBe('m4');
  expect(read('the trip to spain april hotel booking')).toBe('');
  expect(soft('i may need the lease')).toBe('');
});

test('a holiday knows its days in other years', () => {
  const [tet] = readWhen(askTokens('ảnh tết'), { now: NOW, tzMin: 0 }).when;
  expect(tet).toMatchObject({ kind: 'holiday', free: true });
  expect(new Date(tet!.inYear!(2030)![0]).toISOString().slice(0, 10)).toBe('2030-02-01');
});

test('approximate words belong to the time that they widen', () => {
  const spans = (ask: string): unknown[] =>
    readWhen(askTokens(ask), { now: NOW, tzMin: 0 }).when.map(({ span, approx }) => [span, approx]);
  expect(spans('photos around May')).toEqual([[[1, 3], true]]);
  expect(spans('photos 2019 or so')).toEqual([[[1, 4], true]]);
  expect(spans('~3 weeks ago')).toEqual([[[0, 3], true]]);
  expect(spans('photos May time')).toEqual([[[1, 3], true]]);
  expect(spans('photos 2019')).toEqual([[[1, 2], undefined]]);
});

test.each(['3 ', 'last ', 'from ', 'tháng ', '2024年', 'the end of '])(
  'a long ask of "%s" is read in no time',
  (piece) => {
    const ask = piece.repeat(Math.ceil(2000 / piece.length)).slice(0, 2000);
    readWhen(askTokens(ask), { now: NOW, tzMin: 0 });
    const start = workedMs();
    // Yesterday's reading is no help.
    readWhen(askTokens(ask), { now: NOW - DAY, tzMin: 0 });
    expect(workedMs() - start).toBeLessThan(1000);
  },
);

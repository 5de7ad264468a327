// Asks as people type them, with what must be read of each, and made-up documents with what they hold. Whoever writes more
// of them writes as people ask, without a look at the words that the readers know; what is read wrongly is put right there.
//
// An ask's reading is written like "set invoice 2026-09-01..2026-09-30 of mother": first "set" or "field", unless it wants
// one file, then the kinds of file, the kind of paper, the days, and who is named.

import { expect, test } from 'vitest';
import { answerFromDocs } from '../documents/answer.ts';
import { askedPeople } from '../reader/people/asked-people.ts';
import { readKin } from '../reader/people/kin.ts';
import { readAsk } from '../reader/read-ask.ts';
import type { DocRecord } from '../records/doc-record.ts';
import type { TimeReading } from '../records/time-reading.ts';
import { parseRequestV2 } from '../request/parse-request-v2.ts';
import { detectSensitive } from '../sensitive/checks.ts';
import { isoMs, OPEN_FROM } from '../time/windows.ts';
import documents from './documents.json' with { type: 'json' };
import english from './english.json' with { type: 'json' };
import middle from './middle-languages.json' with { type: 'json' };
import others from './other-languages.json' with { type: 'json' };
import vietnamese from './vietnamese.json' with { type: 'json' };

type Corpus = Readonly<Record<string, Readonly<Record<string, string>>>>;

/** A Thursday. */
const NOW = new Date(2026, 9, 15, 10);
const TODAY = '2026-10-15';
/** A letter or a note may be a file of any kind. */
const LOOSE: readonly string[] = ['doc', 'text'];

function readingOf(ask: string): string {
  const { shape, family, dateRange } = parseRequestV2(ask, { now: NOW });
  const { kinds, when } = readAsk(ask, NOW.getTime()).constraints;
  const files = kinds.filter((kind) => !LOOSE.includes(kind)).join();
  const days = holidayOf(when) ?? (dateRange && daysOf(dateRange.from, dateRange.to));
  const people = new Set([
    ...readKin(ask).map(({ role }) => role),
    ...askedPeople(ask).map(({ name }) => name),
  ]);
  const named = people.size > 0 && `of ${[...people].sort().join(' ')}`;
  return [shape !== 'file' && shape, files, family, days, named].filter(Boolean).join(' ');
}

function holidayOf([time, ...more]: readonly TimeReading[]): string | undefined {
  if (time?.kind !== 'holiday' || more.length > 0) return undefined;
  return time.from === undefined || time.to === undefined
    ? undefined
    : daysOf(isoMs(time.from), isoMs(time.to - 1));
}

/** Nobody asks for files of tomorrow, so it makes no difference whether "this month" ends today. */
function daysOf(from: string, to: string): string {
  const start = from === isoMs(OPEN_FROM) ? '' : from;
  return `${start}..${from <= TODAY && to > TODAY ? TODAY : to}`;
}

const LANGUAGES: [name: string, corpus: Corpus, share: number][] = [
  ['English', english, 0.95],
  ['Vietnamese', vietnamese, 0.95],
  ['the middle languages', middle, 0.85],
  ['the other languages', others, 0.85],
];

test.each(LANGUAGES)('asks in %s are read right', (_, corpus, share) => {
  const asks = Object.values(corpus).flatMap((language) => Object.entries(language));
  const misread = asks.flatMap(([ask, meant]) => {
    const read = readingOf(ask);
    return read === meant ? [] : [`${ask}: "${read}" for "${meant}"`];
  });
  expect(1 - misread.length / asks.length, misread.join('\n')).toBeGreaterThanOrEqual(share);
});

test('documents are known by what they hold, and answer questions', () => {
  const records = documents.map(({ name, text }): DocRecord => {
    const body = text.join('\n');
    const sensitive = detectSensitive({ fileName: name }, body);
    return { id: name, name, text: body, sensitive, mtimeMs: NOW.getTime() };
  });
  const harmless = records.filter((_, at) => documents[at]!.labels === '' && !documents[at]!.answers);
  const misread = documents.flatMap(({ name, labels, answers = {} }, at) => {
    const record = records[at]!;
    const found = record.sensitive.join();
    const wrong = found === labels ? [] : [`${name}: "${found}" for "${labels}"`];
    for (const [question, value] of Object.entries(answers)) {
      const answer = answerFromDocs(question, [...harmless, record], NOW.getTime());
      const said = answer?.kind === 'value' ? (answer.pick.date ?? answer.pick.value) : answer?.kind;
      if (said !== value) wrong.push(`${name}: ${question} "${said}" for "${value}"`);
    }
    return wrong;
  });
  const promises = documents.flatMap(({ answers = {} }) => [1, ...Object.keys(answers)]).length;
  expect(1 - misread.length / promises, misread.join('\n')).toBeGreaterThanOrEqual(0.95);
});

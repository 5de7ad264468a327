// Every send of a thread is read as a rule first, once the reader of asks is warm. The reference cuts the same sentences into
// words.
import type { Measure } from '#shared/measure.ts';
import { parseRule } from './parse-rule.ts';
import type { RuleContext } from './rule-draft.ts';

const PEOPLE = 300;
const ROUNDS = 15;
const CONTEXT: RuleContext = {
  people: ['Ben Okafor', ...Array.from({ length: PEOPLE }, (_, at) => `Name${at} Surname${at}`)].map(
    (name) => ({
      id: name,
      name,
    }),
  ),
  folders: Array.from({ length: 60 }, (_, at) => `Folder ${at}`),
  teams: ['Studio'],
};

const SAID = [
  'Ben can always have invoices from Folder 3 without asking',
  'Never send payslips to anybody, and always ask me before sending contracts',
  'the signed lease of the office, please',
  'Ben được lấy hóa đơn không cần hỏi tôi',
];
const HOSTILE = [
  'never send x. ',
  'Ben and Ben or ',
  'Ben can have invoices, ',
  'Aaa Bbb Ccc Ddd ',
  'when ben asks always can ',
  'Ben được lấy hóa đơn x không cần hỏi, ',
  "don't need to be ever to ",
  'keep x from ',
].map((words) => `Ben can have it without asking, ${varied(words, 440 / words.length)}`);

/** No two statements are the same. */
function varied(words: string, times: number): string {
  return Array.from({ length: times }, (_, at) =>
    words.replace('x', String.fromCharCode(97 + (at % 26), 97 + (at >> 1))),
  ).join('');
}

/** The middle of several rounds, in milliseconds. No sentence comes twice, for words are kept. */
function timeOf(read: (text: string) => unknown, text: string): number {
  const times = Array.from({ length: ROUNDS }, (_, round) => {
    const began = performance.now();
    for (let at = 0; at < ROUNDS; at++) read(`${text} ${String.fromCharCode(97 + round, 97 + at)}`);
    return (performance.now() - began) / ROUNDS;
  });
  return times.sort((a, b) => a - b)[ROUNDS >> 1]!;
}

const slowest = (read: (text: string) => unknown, texts: readonly string[]): number => {
  for (const text of texts) timeOf(read, text);
  return Math.max(...texts.map((text) => timeOf(read, text)));
};
const words = (text: string): unknown => [
  ...new Intl.Segmenter(undefined, { granularity: 'word' }).segment(text),
];

export const measures: Measure[] = [
  [`a sentence is read as a rule among ${PEOPLE} people, ms`, SAID] as const,
  ['the worst 500 characters are read as a rule, ms', HOSTILE] as const,
].map(([name, texts]) => ({
  name,
  run: async () => ({
    ours: slowest((text) => parseRule(text, CONTEXT), texts),
    reference: slowest(words, texts),
    aim: { under: 1 },
  }),
}));

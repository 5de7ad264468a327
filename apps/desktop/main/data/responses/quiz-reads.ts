// What has been read of the answers to quizzes, kept for as long as those stay the same: a teacher turns pages, sorts and searches
// without waiting for thousands of attempts to be read anew.

import { type AssessmentRead, readDataset } from './assessment-read.ts';
import type { ResponseRow } from './pipeline.ts';
import { queryIn } from './request-options.ts';
import type { DateRange } from './shaped-rows.ts';
import { envelope, type PageSet } from './table-rows.ts';

interface KeptRead {
  question: string;
  /** All answers to each quiz, as they were then. */
  lists: readonly (readonly ResponseRow[])[];
  read: Promise<AssessmentRead>;
}

const MOST_KEPT = 4;

export class QuizReads {
  readonly #log: (line: string) => void;
  #kept: KeptRead[] = [];

  constructor(log: (line: string) => void) {
    this.#log = log;
  }

  /** Null when there are no answers. */
  async of(
    quizzes: readonly PageSet[],
    range: DateRange,
    filter: string | null,
  ): Promise<AssessmentRead | null> {
    const lists = quizzes.map((quiz) => envelope([quiz], {}));
    const newest = Math.max(...lists.map(([row]) => row?.createdAt.getTime() ?? 0));
    const hasTests = quizzes.some((quiz, at) => envelope([quiz], { realOnly: true }) !== lists[at]);
    const wanted: DateRange = {
      from: range.from,
      // "Until now" is another moment with each request.
      to: range.to !== undefined && range.to >= newest ? undefined : range.to,
      realOnly: hasTests && range.realOnly,
    };
    const question = JSON.stringify([quizzes.map(({ id }) => id), wanted, filter]);
    const isSame = (one: KeptRead) =>
      one.question === question && one.lists.every((list, at) => list === lists[at]);
    const known = this.#kept.find(isSame);
    if (known) return known.read;

    const rows = quizzes.flatMap((quiz) => envelope([quiz], wanted));
    if (rows.length === 0) return null;
    const { id, contract } = quizzes[0]!;
    const read = readDataset({ id, schemaContract: contract, kind: 'collection', queryEngine: 'rows' }, rows, {
      query: queryIn(filter),
      pages: new Map(quizzes.map(({ id, pageText = '' }) => [id, pageText])),
      log: this.#log,
    });
    const others = this.#kept.filter((one) => one.question !== question);
    this.#kept = [...others, { question, lists, read }].slice(-MOST_KEPT);
    return read;
  }
}

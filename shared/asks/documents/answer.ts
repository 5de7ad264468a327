// Answers a question for a fact ("my passport number", "when does the licence expire") from the text of documents.

import type { DocRecord, FactPick } from '../records/doc-record.ts';
import { detectDateRange } from '../request/date-range.ts';
import { sensitiveGate } from '../sensitive/gate.ts';
import { answerTo } from '../values/answer.ts';
import type { FoundValue } from '../values/found-values.ts';
import { readPaper } from '../values/paper.ts';
import { valueQuestion } from '../values/question.ts';
import { maskedField } from './grade.ts';

export type ValueAnswer =
  | {
      kind: 'value';
      pick: FactPick;
      /** The value must be shown masked. */
      masked: boolean;
      /** At most two, each with another value. */
      alternatives: FactPick[];
    }
  | { kind: 'sensitive'; rec: DocRecord };

export interface AnswerOptions {
  /** The documents were chosen for the question, so it needn't say which paper it means. */
  focused?: boolean;
}

/** The answer that the documents give; nothing where the question asks for no value, or none has it. */
export function answerFromDocs(
  question: string,
  records: readonly DocRecord[],
  nowMs: number,
  { focused = false }: AnswerOptions = {},
): ValueAnswer | undefined {
  const asked = valueQuestion(question);
  if (!asked) return undefined;
  const now = new Date(nowMs);
  const papers = records.map((rec) => readPaper(rec, now.getFullYear()));
  const range = detectDateRange(question, now);
  const [first, ...others] = answerTo(asked, papers, { isFocused: focused, ...(range && { range }) }).values;
  if (!first) return undefined;
  if (isKept(first)) return { kind: 'sensitive', rec: first.paper.rec };
  return {
    kind: 'value',
    pick: pickOf(first),
    masked: maskedField(first.field) || /^us\.|^vn\.mst/.test(first.field),
    alternatives: others.filter((value) => !isKept(value)).map(pickOf),
  };
}

/** A value that was found, with its line. */
export function pickOf({ paper, line, start, end, value, date, mrz }: FoundValue): FactPick {
  const above = paper.lines[line - 1]?.text;
  const said = paper.lines[line]?.text;
  return {
    rec: paper.rec,
    value,
    line: said ?? value,
    span: said ? [start, end] : [0, value.length],
    ...(above !== undefined && { above }),
    ...(date && { date }),
    ...(mrz && { mrz }),
  };
}

/** Whether a value must stay in its file. */
export function isKept(found: FoundValue): boolean {
  const { value, line, span, above, rec } = pickOf(found);
  return sensitiveGate({
    value,
    field: found.field,
    fileLabels: rec.sensitive,
    line,
    span,
    ...(above !== undefined && { above }),
  });
}

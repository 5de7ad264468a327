// The answers of a form or quiz as plain records: one for each person's answer, whatever was saved on the way to it.
import { ASSESSMENT_ENTRY_CONTRACT } from '#shared/page/capture/entry-contracts.ts';
import type { DataRecord } from '../engine/records.ts';
import { markedAttemptsOf, readDataset } from '../responses/assessment-read.ts';
import { type FieldLabels, withFieldLabels } from '../responses/field-labels.ts';
import { envelope, type PageSet, viewRows } from '../responses/table-rows.ts';
import { withNumbers } from '../responses/written-numbers.ts';

/** The oldest answer comes first. */
export async function formRecords(set: PageSet): Promise<DataRecord[]> {
  return withNumbers((await recordsOf(set)).toReversed());
}

/** What each field is asked by now. Two questions of the same words go by the names of their fields. */
export function questionsOf(fields: readonly string[], labels: FieldLabels): Map<string, string> {
  const columns = fields.map((name) => ({ name, label: name }));
  return new Map(withFieldLabels(columns, [labels]).map(({ name, label }) => [name, label]));
}

async function recordsOf(set: PageSet): Promise<DataRecord[]> {
  if (set.contract !== ASSESSMENT_ENTRY_CONTRACT) {
    const rows = viewRows([set], {});
    const fields = [...new Set(rows.flatMap(({ data }) => Object.keys(data)))];
    const questions = questionsOf(fields, set.labels ?? new Map());
    return rows.map(({ data, createdAt }) => ({
      submittedAt: localTime(createdAt),
      ...Object.fromEntries(Object.entries(data).map(([name, value]) => [questions.get(name)!, value])),
    }));
  }
  const dataset = { id: set.id, schemaContract: set.contract, kind: 'quiz', queryEngine: 'local' };
  const read = await readDataset(dataset, [...envelope([set], {})]);
  return markedAttemptsOf(read).map(({ at, name, score, maxScore, markPct, passed, responses }) => ({
    submittedAt: localTime(at),
    name: name || 'Anonymous',
    score,
    maxScore,
    percent: markPct,
    passed,
    ...Object.fromEntries(
      responses.map(({ question, userAnswers, answerOptions = [] }) => [
        question,
        userAnswers.map((key) => answerOptions.find((option) => option.key === key)?.label ?? key).join(', '),
      ]),
    ),
  }));
}

/** On this computer's clock, by which the person counts days. */
function localTime(date: Date): string {
  const two = (number: number) => String(number).padStart(2, '0');
  const day = [date.getFullYear(), two(date.getMonth() + 1), two(date.getDate())].join('-');
  return `${day} ${[date.getHours(), date.getMinutes(), date.getSeconds()].map(two).join(':')}`;
}

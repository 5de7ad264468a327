// The answers of a form or quiz as plain records: one for each person's answer, whatever was saved on the way to it.
import { ASSESSMENT_ENTRY_CONTRACT } from '#shared/page/capture/entry-contracts.ts';
import type { DataRecord } from '../engine/records.ts';
import { markedAttemptsOf, readDataset } from '../responses/assessment-read.ts';
import { envelope, type PageSet, viewRows } from '../responses/table-rows.ts';
import { withNumbers } from '../responses/written-numbers.ts';

/** The oldest answer comes first. */
export async function formRecords(set: PageSet): Promise<DataRecord[]> {
  return withNumbers((await recordsOf(set)).toReversed());
}

async function recordsOf(set: PageSet): Promise<DataRecord[]> {
  if (set.contract !== ASSESSMENT_ENTRY_CONTRACT)
    return viewRows([set], {}).map(({ data, createdAt }) => ({ submittedAt: localTime(createdAt), ...data }));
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

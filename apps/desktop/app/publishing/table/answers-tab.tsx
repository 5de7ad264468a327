// The answers to plain forms, as a table.
import type { ReactNode } from 'react';
import type { ResponsesReading } from '../responses/reading.ts';

export function AnswersTab({ reading }: { reading: ResponsesReading }): ReactNode {
  return <p>{reading.analytics?.submissions.total}</p>;
}

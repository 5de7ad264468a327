// What the answers of the last weeks tell.
import type { ReactNode } from 'react';
import type { ResponsesReading } from '../responses/reading.ts';

export function InsightsTab({ reading }: { reading: ResponsesReading }): ReactNode {
  return <p>{reading.analytics?.submissions.thisWeek}</p>;
}

// One of the insights. Each card asks for its own, and waits for no other.
import type { InsightAnswers } from '#shared/service/admin/analytics/insights.ts';
import { errText } from '../../../core/service/network-error.ts';
import { useAnswer } from '../../../core/service/use-answer.ts';
import { readFigures } from '../sheet/read-figures.ts';

export interface Insight<Data> {
  /** The last one stays while it is asked for anew. */
  data: Data | null;
  loading: boolean;
  error: boolean;
  reload(): void;
}

export function useInsight<Path extends keyof InsightAnswers>(path: Path): Insight<InsightAnswers[Path]> {
  const { answer, failure, isBusy, again } = useAnswer(
    'insight',
    path,
    (signal) => readFigures<InsightAnswers[Path]>(`/api/v1/sys-admin/insights/${path}`, signal),
    (reason) => errText(reason, 'No answer'),
  );
  return {
    data: failure === null ? (answer ?? null) : null,
    loading: isBusy,
    error: failure !== null && !isBusy,
    reload: () => void again(),
  };
}

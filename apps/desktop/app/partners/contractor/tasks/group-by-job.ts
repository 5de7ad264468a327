// A contractor's tasks, job by job: what is still to be done comes first.
import { type ContractorTask, DONE_STATUSES } from '#shared/service/partners/contractors.ts';

export type GroupedTask = Pick<ContractorTask, 'jobId' | 'status'> &
  Partial<
    Pick<ContractorTask, 'jobTitle' | 'seq' | 'payAmountCents' | 'currency' | 'jobCompletionDays' | 'startedAt'>
  >;

export interface JobGroup<Task extends GroupedTask = ContractorTask> {
  jobId: string;
  jobTitle: string;
  items: Task[];
  done: number;
  total: number;
  totalCents: number;
  currency: string;
  completionDays: number | null;
  /** When the first of its tasks was begun: the days count from then. */
  startedAt: string | null;
}

export function groupByJob<Task extends GroupedTask>(tasks: readonly Task[]): JobGroup<Task>[] {
  const groups = [...Map.groupBy(tasks, ({ jobId }) => jobId)].map(([jobId, own]) => groupOf(jobId, own));
  const isOpen = ({ done, total }: JobGroup<Task>) => done < total;
  return [...groups.filter(isOpen), ...groups.filter((group) => !isOpen(group))];
}

function groupOf<Task extends GroupedTask>(jobId: string, tasks: Task[]): JobGroup<Task> {
  const items = tasks.toSorted((a, b) => (a.seq ?? 0) - (b.seq ?? 0));
  const starts = items.flatMap(({ startedAt }) => startedAt || []);
  const [first] = items;
  return {
    jobId,
    jobTitle: first?.jobTitle || 'Job',
    items,
    done: items.filter(({ status }) => DONE_STATUSES.includes(status)).length,
    total: items.length,
    totalCents: items.reduce((sum, { payAmountCents = 0 }) => sum + payAmountCents, 0),
    currency: first?.currency || 'USD',
    completionDays: first?.jobCompletionDays ?? null,
    startedAt: starts.sort()[0] ?? null,
  };
}

// The work of contractors as staff see it: they decide about applications, write jobs, assign them, and pay.
import type { DecisionWords } from './applications.ts';
import type {
  Contractor,
  ContractorApplication,
  ContractorTask,
  Job,
  JobStatus,
  PayoutInfo,
  TaskFile,
} from './contractors.ts';
import type { ListPage, ListQuery } from './staff-lists.ts';
import type { StoredFile } from './stored-files.ts';
import type { Money } from './sums.ts';

export interface ContractorApplicationRow
  extends Pick<ContractorApplication, 'id' | 'status' | 'type' | 'country' | 'occupation' | 'createdAt'> {
  /** Of the business, else of the person. */
  name: string;
  /** Of the job that it is for. */
  jobTitle: string | null;
}

/** A file that staff may look at. */
export interface SeenFile extends StoredFile {
  contentType: string | null;
}

/** The one that staff have opened. */
export interface OpenedContractorApplication extends ContractorApplication {
  name: string;
  jobTitle: string | null;
  idDocument: SeenFile | null;
  payoutQr: SeenFile | null;
}

export interface ContractorRow extends Pick<Contractor, 'id' | 'displayName' | 'status'> {
  /** Several may have the same name. */
  contactEmail: string;
  taskCount: number;
  doneCount: number;
  /** What was approved and not yet paid. */
  owed: Money[];
  paid: Money[];
}

export interface JobRow extends Job {
  /** They have it. */
  contractorIds: string[];
}

export interface JobDraft
  extends Pick<
    Job,
    'title' | 'description' | 'deliverableCount' | 'payPerTaskCents' | 'maxContractors' | 'completionDays'
  > {
  status: JobStatus;
}

export interface TaskRowForStaff
  extends Pick<
    ContractorTask,
    'id' | 'jobId' | 'jobTitle' | 'seq' | 'status' | 'payAmountCents' | 'currency' | 'startedAt'
  > {
  contractorId: string;
  contractorName: string;
  commentCount: number;
}

/** The one that staff have opened, with what they need to pay it. */
export interface OpenedTask extends ContractorTask {
  contractorId: string;
  contractorName: string;
  payoutInfo: PayoutInfo;
  payoutQr: SeenFile | null;
  /** Once it is paid. */
  paymentReference: string | null;
}

export interface AssignmentResult {
  totalTasks: number;
  /** So many jobs, or contractors. */
  assigned: number;
  /** One for each job or contractor; `error` says why it failed. */
  results: { id: string; error?: string }[];
}

export interface BulkPaymentResult {
  paid: number;
  /** The tasks that weren't approved. */
  skipped: string[];
}

/** Of the tasks alone: those of one contractor, or of one job. */
export interface TaskListQuery extends ListQuery {
  contractor?: string;
  job?: string;
}

export interface ContractorStaffRoutes {
  'GET /sys-admin/contractors/applications': { query: ListQuery; answer: ListPage<ContractorApplicationRow> };
  'GET /sys-admin/contractors/applications/:application': { answer: OpenedContractorApplication };
  /** `action` is an `ApplicationAction`. */
  'POST /sys-admin/contractors/applications/:application/:action': {
    body: DecisionWords;
    answer: unknown;
  };
  'GET /sys-admin/contractors/contractors': { query: ListQuery; answer: ListPage<ContractorRow> };
  'POST /sys-admin/contractors/contractors/:contractor/revoke': { body: object; answer: unknown };
  'POST /sys-admin/contractors/contractors/:contractor/reinstate': { body: object; answer: unknown };
  'GET /sys-admin/contractors/jobs': { query: ListQuery; answer: ListPage<JobRow> };
  'POST /sys-admin/contractors/jobs': { body: JobDraft; answer: { id: string } };
  'PATCH /sys-admin/contractors/jobs/:job': { body: Omit<JobDraft, 'status'>; answer: unknown };
  'POST /sys-admin/contractors/jobs/assign-many': {
    body: { jobIds: string[]; contractorId: string; goal: string };
    answer: AssignmentResult;
  };
  'POST /sys-admin/contractors/jobs/:job/assign-contractors': {
    body: { contractorIds: string[]; goal: string };
    answer: AssignmentResult;
  };
  /** `action` is "open" or "close". */
  'POST /sys-admin/contractors/jobs/:job/:action': { answer: unknown };
  'GET /sys-admin/contractors/tasks': { query: TaskListQuery; answer: ListPage<TaskRowForStaff> };
  'GET /sys-admin/contractors/tasks/:task': { answer: OpenedTask };
  'POST /sys-admin/contractors/tasks/bulk-paid': {
    body: { taskIds: string[]; paymentReference: string };
    answer: BulkPaymentResult;
  };
  'POST /sys-admin/contractors/tasks/:task/comments': {
    body: { body: string; attachments: TaskFile[] };
    answer: unknown;
  };
  /** `action` is "approve", "reopen" or "pay", which takes the reference. */
  'POST /sys-admin/contractors/tasks/:task/:action': { body: { paymentReference?: string }; answer: unknown };
}

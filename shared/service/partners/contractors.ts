// People who do paid work for the makers: they apply, take jobs, and deliver task by task. Staff's side of it lies in
// `contractor-staff`.
import type { ApplicantType, CurrentTerms, Filed, Signed } from './applications.ts';
import type { StoredFile, TaskFileKind } from './stored-files.ts';
import type { Money } from './sums.ts';

export type TaskStatus = 'OPEN' | 'WORKING' | 'DONE' | 'APPROVED' | 'PAID';

/** The contractor has nothing more to do for these. */
export const DONE_STATUSES: readonly TaskStatus[] = ['DONE', 'APPROVED', 'PAID'];

export type JobStatus = 'DRAFT' | 'OPEN' | 'CLOSED';

export interface TaskFile extends StoredFile {
  kind: TaskFileKind;
  contentType: string | null;
}

export interface TaskComment {
  id: string;
  by: 'contractor' | 'staff';
  /** May be empty, next to a file. */
  body: string;
  attachments: TaskFile[];
  createdAt: string;
}

export interface ContractorTask {
  id: string;
  jobId: string;
  jobTitle: string;
  /** Its place within the job. */
  seq: number;
  status: TaskStatus;
  /** As it was agreed when the job was assigned. */
  payAmountCents: number;
  currency: string;
  jobCompletionDays: number | null;
  startedAt: string | null;
  resultUrls: string[];
  postUrls: string[];
  resultUploads: TaskFile[];
  comments: TaskComment[];
  /** What staff wrote when they assigned the job; may be empty. */
  goal: string;
}

export interface Job {
  id: string;
  title: string;
  description: string;
  /** So many tasks does each contractor get. */
  deliverableCount: number;
  payPerTaskCents: number;
  /** For all tasks of one contractor. */
  payTotalCents: number;
  currency: string;
  maxContractors: number;
  /** So long do people have, from the start of their first task. */
  completionDays: number;
  status: JobStatus;
}

/** How somebody is paid. */
export interface PayoutInfo {
  accountName: string;
  accountEmail: string;
  accountPhone: string;
  note: string;
}

/** So many pages of their own does an application show. */
export const MIN_SOCIAL_PROFILES = 2;

export interface ContractorApplicationRequest extends Signed {
  /** Of the one that is sent again, or that this one goes on from. What is left out is as it is there. */
  applicationId?: string;
  /** The job that it is for. */
  jobId?: string;
  type: ApplicantType;
  orgName: string;
  country: string;
  address: string;
  contactEmail: string;
  /** The dial code, a blank and the number. */
  contactPhone: string;
  taxId?: string;
  idDocumentKey?: string;
  idDocumentName?: string;
  portfolioUrls: string[];
  occupation: string;
  payoutInfo: PayoutInfo;
  payoutQrKey?: string;
  payoutQrName?: string;
}

export interface ContractorApplication
  extends Omit<
      ContractorApplicationRequest,
      'applicationId' | 'taxId' | 'idDocumentKey' | 'payoutQrKey' | 'payoutQrName' | 'signatureImage'
    >,
    Filed {
  /** Its last three characters. */
  taxIdEnd: string | null;
  hasIdDocument: boolean;
  hasPayoutQr: boolean;
}

export interface ContractorProfile {
  contactEmail: string;
  contactPhone: string;
  address: string;
  occupation: string;
  portfolioUrls: string[];
  payoutInfo: PayoutInfo;
  payoutQrKey?: string;
  payoutQrName?: string;
}

export type ContractorStatus = 'ACTIVE' | 'REVOKED';

export interface Contractor extends Omit<ContractorProfile, 'payoutQrKey' | 'payoutQrName'> {
  id: string;
  displayName: string;
  status: ContractorStatus;
  /** Null without one. */
  payoutQr: StoredFile | null;
}

/** What their tasks are worth, by how far those have come. */
export interface ContractorFigures {
  /** Assigned or begun. */
  underWay: Money[];
  waiting: Money[];
  approved: Money[];
  paid: Money[];
}

export interface ContractorMe {
  /** Whoever asks. */
  personId?: string;
  application: ContractorApplication | null;
  contractor: Contractor | null;
  figures: ContractorFigures | null;
  terms: CurrentTerms;
}

export interface TaskDelivery {
  resultUrls: string[];
  postUrls: string[];
  resultUploads: TaskFile[];
}

export interface ContractorRoutes extends TaskWorkRoutes {
  'GET /contractor/me': { answer: ContractorMe };
  'PATCH /contractor/me': { body: ContractorProfile; answer: unknown };
  'POST /contractor/apply': { body: ContractorApplicationRequest; answer: unknown };
  /** The open ones, those that the person works on, and the one that they have applied for. */
  'GET /contractor/jobs': { answer: { jobs: Job[] } };
}

export interface TaskWorkRoutes {
  'GET /contractor/tasks': { answer: { tasks: ContractorTask[] } };
  'PATCH /contractor/tasks/:task/result': { body: Partial<TaskDelivery>; answer: unknown };
  'POST /contractor/tasks/:task/comments': { body: { body: string }; answer: unknown };
  /** `action` is "start" or "done". */
  'POST /contractor/tasks/:task/:action': { body: Omit<TaskDelivery, 'resultUploads'>; answer: unknown };
}

// What the service keeps of contractors: their applications, who was accepted, the jobs, and their tasks. Both the portal's
// routes and the staff's work upon these.
import { join } from 'node:path';
import type { Filed } from '#shared/service/partners/applications.ts';
import type {
  Contractor,
  ContractorApplicationRequest,
  ContractorTask,
  Job,
} from '#shared/service/partners/contractors.ts';
import type { Person } from '../../accounts/people.ts';
import { KeptList } from '../../serving/kept-list.ts';

/** As it was sent. What a resubmission leaves out is as it was before. */
export interface KeptApplication extends Omit<ContractorApplicationRequest, 'applicationId'>, Filed {
  /** The id of the person. */
  owner: string;
}

/** With the id of the person. */
export interface KeptContractor extends Omit<Contractor, 'displayName' | 'payoutQr'> {
  payoutQrKey?: string;
  payoutQrName?: string;
}

/** Pay and days are those of the moment when the job was handed out. */
export interface KeptTask extends Omit<ContractorTask, 'jobTitle'> {
  contractorId: string;
  paymentReference: string | null;
}

export type KeptJob = Omit<Job, 'payTotalCents'>;

export interface ContractorSamples {
  applications: KeptApplication[];
  contractors: KeptContractor[];
  jobs: KeptJob[];
  tasks: KeptTask[];
}

export class ContractorRecords {
  readonly applications: KeptList<KeptApplication>;
  readonly contractors: KeptList<KeptContractor>;
  readonly jobs: KeptList<KeptJob>;
  readonly tasks: KeptList<KeptTask>;

  constructor(folder: string, samples?: ContractorSamples) {
    const listOf = <Item extends { id: string }>(name: string, items?: Item[]) =>
      new KeptList<Item>(join(folder, `${name}.json`), items);
    this.applications = listOf('contractor-applications', samples?.applications);
    this.contractors = listOf('contractors', samples?.contractors);
    this.jobs = listOf('jobs', samples?.jobs);
    this.tasks = listOf('tasks', samples?.tasks);
  }

  /** Whoever has deleted their account leaves nothing but the sums that they were paid. */
  forget(person: Person): void {
    this.applications.removeWhere(({ owner }) => owner === person.id);
    this.contractors.removeWhere(({ id }) => id === person.id);
    const isTheirs = ({ contractorId }: KeptTask) => contractorId === person.id;
    this.tasks.removeWhere((task) => isTheirs(task) && task.status !== 'PAID');
    const paid = this.tasks.all.filter(isTheirs);
    if (paid.length > 0)
      this.tasks.change(paid, { resultUrls: [], postUrls: [], resultUploads: [], comments: [] });
  }
}

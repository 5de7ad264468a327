// What staff do about contractors: they decide about applications, hand out jobs, look at the work, and write down what was
// paid. This file only joins it.
import type { ContractorStaffRoutes } from '#shared/service/partners/contractor-staff.ts';
import type { RoutesFor } from '../../../serving/area.ts';
import type { PartnerMail } from '../../partner-mail.ts';
import type { StoredFiles } from '../../stored-files.ts';
import type { ContractorRecords } from '../contractor-records.ts';
import { applicationRoutes } from './application-routes.ts';
import { jobRoutes } from './job-routes.ts';
import { taskRoutes } from './task-routes.ts';

export interface StaffWork extends PartnerMail {
  records: ContractorRecords;
  files: StoredFiles;
}

export function contractorStaffRoutes(
  records: ContractorRecords,
  files: StoredFiles,
  mail: PartnerMail,
): RoutesFor<ContractorStaffRoutes> {
  const work: StaffWork = { records, files, ...mail };
  return { ...applicationRoutes(work), ...jobRoutes(work), ...taskRoutes(work) };
}

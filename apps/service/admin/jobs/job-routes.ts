// Work that goes on by itself: the staff watch it, and stop the grading of an answer.
import type { GradingStop, GradingWork, ScheduledJobList } from '#shared/service/admin/jobs.ts';
import type { Routes, World } from '../../serving/area.ts';
import { staff } from '../staff-route.ts';
import { gradingWork, stopGrading } from './grading-work.ts';
import { scheduledJobs } from './scheduled-jobs.ts';

export function jobStaffRoutes(world: World): Routes {
  return {
    'GET /sys-admin/grading': staff('admin', (): GradingWork => gradingWork(world, Date.now())),
    'POST /sys-admin/grading/jobs/:job/cancel': staff(
      'admin',
      ({ param }): GradingStop => stopGrading(world, param('job'), Date.now()),
    ),
    'GET /sys-admin/jobs': staff('admin', (): ScheduledJobList => ({ jobs: scheduledJobs(world, Date.now()) })),
  };
}

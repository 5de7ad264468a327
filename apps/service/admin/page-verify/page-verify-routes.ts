// The looks through saved pages: what has come of them, how far they may go, and asking for another one.
import { randomUUID } from 'node:crypto';
import { encodeMediaPath } from '#shared/files/media-address.ts';
import {
  VERIFY_MODES,
  type VerifyJob,
  type VerifyJobList,
  type VerifyLog,
  type VerifySummary,
} from '#shared/service/admin/page-verify.ts';
import { sitesOf } from '../../publishing/published-sites.ts';
import { addressOf } from '../../publishing/publishing-area.ts';
import type { Call, Routes, World } from '../../serving/area.ts';
import { refusal } from '../../serving/refusal.ts';
import { placeNow } from '../../workspaces/renamed-items.ts';
import { sinceIn } from '../generation/generation-routes.ts';
import { staff } from '../staff-route.ts';
import { pageAt } from '../tickets/named-page.ts';
import { touchedOf } from '../touched.ts';
import { wholeIn } from '../whole-in.ts';
import { isOpen, type Job, jobNamed, jobsBefore, jobsBetween, modeNow, setMode } from './all-jobs.ts';
import { capturedUntil } from './capture.ts';
import { findingsOf, fixOf, stepRows, stepsOf } from './job-log.ts';

/**
 * Answers the admins' requests about page verifications: totals, a paged list, the log of one job
 * and its steps, and the switches that stop a job, ask for one or set the mode. Jobs are looked up
 * afresh from the world on each request. Stopping and asking are kept as changes in what touchedOf
 * holds, and the jobs read later show their effect. Rows of the list and the log come from jobRow,
 * which asks pageFacts where the page is at present, so a renamed page appears under its new path.
 */
const MOST_ROWS = 100;
/**
 * Shared by the three routes that name a job, so that they refuse an unknown id in the same words.
 */
const NO_JOB = 'There is no such verification.';

export function pageVerifyStaffRoutes(world: World): Routes {
  // The job's own word comes first, and a plain false counts too, because ?? passes over null and
  // undefined only. Otherwise it depends on whether capturing was on for the page at the time of
  // the job, not at the time of reading.
  const isCaptured = (job: Job, pagePath: string): boolean =>
    job.isCaptured ?? capturedUntil(world, pagePath, job.at) !== null;

  return {
    'GET /sys-admin/page-verify/summary': staff('admin', ({ query }): VerifySummary => {
      // Read once, so that the start and the end of the span are reckoned from the same moment.
      const now = Date.now();
      const jobs = jobsBetween(world, sinceIn(query, now), now);
      const calls = jobs.flatMap((job) => job.calls);
      return {
        mode: modeNow(world),
        jobs: jobs.length,
        withFindings: jobs.filter((job) => findingsOf(job).some(({ confirmed }) => confirmed)).length,
        written: jobs.filter((job) => fixOf(job)?.committed).length,
        failed: jobs.filter(({ status }) => status === 'FAILED').length,
        tokens: calls.reduce((sum, { tokensIn, tokensOut }) => sum + tokensIn + tokensOut, 0),
        costUsd: calls.reduce((sum, { costUsd }) => sum + costUsd, 0),
      };
    }),

    'GET /sys-admin/page-verify/jobs': staff('admin', async (call): Promise<VerifyJobList> => {
      const limit = wholeIn(call.query.get('limit'), 25, MOST_ROWS);
      const status = call.query.get('status');
      // The cursor is the createdAt of the last row already shown. A missing or unreadable one
      // parses to NaN, which falls through to infinity, and the list then begins with the newest
      // job.
      const before = Date.parse(call.query.get('cursor') ?? '') || Number.POSITIVE_INFINITY;
      const fits = (job: Job) => !status || job.status === status;
      // None is at work for longer than a day.
      const found = jobsBefore(world, before, limit + 1, fits, isOpen({ status }) ? 1 : undefined);
      // One job more than the limit was asked for, and it is cut off here. Promise.all keeps the
      // order, so the last row is still the oldest.
      const jobs = await Promise.all(found.slice(0, limit).map((job) => jobRow(call, job)));
      // With a limit of 30, a 31st job found means that there is more, and the 30th row gives the
      // cursor. With 30 or fewer found, it is null and the list ends.
      return { jobs, nextCursor: found.length > limit ? jobs.at(-1)!.createdAt : null };
    }),

    'POST /sys-admin/page-verify/jobs/:job/stop': staff('admin', ({ param }) => {
      const now = Date.now();
      const job = jobNamed(world, param('job'));
      if (!job) return refusal(404, NO_JOB);
      // A job that is over keeps its outcome: a late stop is refused before anything is written.
      if (!isOpen(job)) return refusal(409, 'It is over already.');
      touchedOf(world).change(`verification/${job.id}`, { stoppedAt: now });
      return { success: true };
    }),

    'GET /sys-admin/page-verify/jobs/:job/log': staff('admin', async (call): Promise<VerifyLog | Response> => {
      // Two spans of capturing meet in this answer. isFull goes by the time of the job and decides
      // how much its steps tell, while capture.until goes by the present. A job can thus be full
      // although capturing has ended since, or the other way round.
      const found = jobNamed(world, call.param('job'));
      if (!found) return refusal(404, NO_JOB);
      const job = await jobRow(call, found);
      const isFull = isCaptured(found, job.pagePath);
      const until = capturedUntil(world, job.pagePath, Date.now());
      return {
        job,
        findings: findingsOf(found),
        steps: stepRows(found, isFull),
        isFull,
        fix: fixOf(found) ?? undefined,
        capture: { pagePath: job.pagePath, ...(until && { until: new Date(until).toISOString() }) },
      };
    }),

    'GET /sys-admin/page-verify/jobs/:job/log/steps/:seq': staff('admin', async (call) => {
      const found = jobNamed(world, call.param('job'));
      const step = found && stepsOf(found).find(({ seq }) => String(seq) === call.param('seq'));
      // One check covers both cases, since step is also undefined when the job wasn't found. After
      // it, found is known to be there.
      if (!step) return refusal(404, found ? 'There is no such step.' : NO_JOB);
      const { pagePath } = await jobRow(call, found);
      const { seq, type, meta } = step;
      // Without capturing, only the number, the type and the meta go out. Whatever else the step
      // holds, such as its prompt, stays behind.
      return { step: isCaptured(found, pagePath) ? step : { seq, type, meta } };
    }),

    'POST /sys-admin/page-verify/enqueue': staff('admin', async ({ workspaces, json }) => {
      const { fileKey } = await json();
      const place = typeof fileKey === 'string' ? await pageAt(workspaces, fileKey) : null;
      if (!place) return refusal(404, 'This page isn’t there any more.');
      const jobId = randomUUID();
      // The workspace's id and the path inside it are kept apart, because pageFacts needs both to
      // follow the page when it is renamed.
      const asked = { at: Date.now(), workspaceId: place.workspace.id, filePath: place.rel };
      touchedOf(world).change(`verification-asked/${jobId}`, asked);
      // The same id names the job afterwards, so the asker can open its log with it.
      return { jobId };
    }),

    'POST /sys-admin/platform-flags/page-verify': staff('admin', async ({ json }) => {
      const { mode } = await json();
      // Strict comparison lets through a value of the list only, so anything else in the body,
      // also a missing mode, ends in the 400 below.
      const known = VERIFY_MODES.find((one) => one === mode);
      if (!known) return refusal(400, 'There is no such mode.');
      setMode(world, known);
      return { mode: known };
    }),
  };
}

async function jobRow(call: Call, job: Job): Promise<VerifyJob> {
  const { id, status, mode, at, end } = job;
  // While a job is open, its row shows no fix, even if the log has one.
  const fix = isOpen(job) ? null : fixOf(job);
  // Other ends, and none at all, give undefined, and the row then has no reason.
  const reason = { clean: 'no findings', flaky: 'nothing confirmed' }[end as string];
  // A fix is shown also for a job that was not completed. A completed one with the end "clean"
  // gives { reason: 'no findings' }, and one with neither reason nor fix gives an empty result.
  const hasResult = status === 'COMPLETED' || fix !== null;
  return {
    id,
    status,
    mode,
    createdAt: new Date(at).toISOString(),
    ...(await pageFacts(call, job)),
    ...(status === 'FAILED' &&
      end === 'failed' && { lastError: 'PAGE_NOT_READY: the page was still loading after 30 s' }),
    ...(hasResult && { result: { ...(reason && { reason }), ...(fix && { fix }) } }),
  };
}

/** Where the page is now. */
async function pageFacts(
  { workspaces, request }: Call,
  { workspaceId, filePath }: Job,
): Promise<Pick<VerifyJob, 'pagePath' | 'editorPath' | 'publishedUrl'>> {
  const workspace = workspaces.find(({ id }) => id === workspaceId);
  // Without the workspace among those of the call, the path can't be followed or given its slug,
  // so it stays as the job has it.
  if (!workspace) return { pagePath: filePath };
  const rel = await placeNow(workspace, filePath);
  const pagePath = `${workspace.slug}/${rel}`;
  // A page that is gone, or a folder in its place, gets no links, only its path.
  if ((await workspace.store.stat(rel))?.type !== 'file') return { pagePath };
  const site = sitesOf(workspace).visiblePages().has(rel) ? sitesOf(workspace).siteOf(rel) : undefined;
  // Only an unlisted site has its token put into the address.
  const token = site?.visibility === 'unlisted' ? site.token : null;
  return {
    pagePath,
    editorPath: `/app/${encodeMediaPath(pagePath)}`,
    ...(site && { publishedUrl: addressOf({ workspace, request }, token, rel) }),
  };
}

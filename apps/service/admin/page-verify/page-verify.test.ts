// The looks through saved pages, as staff read them, stop them and ask for another one.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import type { LogStepBody, VerifyJob, VerifyJobList, VerifyLog } from '#shared/service/admin/page-verify.ts';
import { type Service, startService } from '../../service.ts';

/**
 * Runs the whole service in this process on a clock that the tests set, and speaks to it over HTTP
 * as a signed-in member of staff. Moving the clock is what lets jobs begin, go on and end, so
 * nothing has to wait. The service, its folder and the clock are shared: each test goes on from
 * the time and the changes that the one before has left, and their order matters.
 */
const NOON = Date.UTC(2026, 10, 18, 12);
const MINUTE_MS = 60_000;

let folder: string;
let service: Service;
let cookie: string;

beforeAll(async () => {
  // Only Date is faked. Real timers go on, so that the server and fetch still work. It comes
  // before the start, so that the service has noon as its time from the beginning.
  vi.useFakeTimers({ toFake: ['Date'], now: NOON });
  folder = mkdtempSync(join(tmpdir(), 'lx-verify-'));
  service = await startService({ port: 0, folder, built: folder, desktopPort: 0 });
  // The redirect isn't followed, because the cookies are read from this very answer.
  const page = await fetch(`${service.origin}/sign-in/ada`, { redirect: 'manual' });
  cookie = page.headers.getSetCookie().join('; ');
});
afterAll(async () => {
  // The service closes before its folder is removed, so that it doesn't lose its files while it is
  // still running.
  await service.close();
  vi.useRealTimers();
  rmSync(folder, { recursive: true, force: true });
});

async function ask<Answer>(route: string, body?: object): Promise<Answer> {
  // The route is written as "GET /path" and split at spaces, so a path mustn't have a bare space
  // in it: whatever follows would be dropped.
  const [method, path] = route.split(' ');
  const headers = { 'Content-Type': 'application/json', Cookie: cookie };
  const sent = body && JSON.stringify(body);
  const answer = await fetch(`${service.origin}/api/v1/sys-admin${path}`, { method, headers, body: sent });
  // The HTTP status goes in first, so a body with a status of its own would replace it.
  return { status: answer.status, ...((await answer.json()) as object) } as Answer;
}
const jobs = async (query = ''): Promise<VerifyJob[]> =>
  (await ask<VerifyJobList>(`GET /page-verify/jobs?${query}`)).jobs!;
const logOf = (id: string) => ask<VerifyLog>(`GET /page-verify/jobs/${id}/log`);
/**
 * Takes two requests: the log gives the number of the first AI call, and the step's own route
 * gives its body. It throws when the job has no such step.
 */
const firstCall = async (id: string) => {
  const { seq } = (await logOf(id)).steps.find(({ type }) => type === 'pv-ai-call')!;
  return (await ask<{ step: LogStepBody }>(`GET /page-verify/jobs/${id}/log/steps/${seq}`)).step;
};

test('older pages go on where the newer ones end, and a status is looked for as far back as needed', async () => {
  const all = await jobs('limit=60');
  const first = await ask<VerifyJobList>('GET /page-verify/jobs?limit=30');
  const second = await jobs(`limit=30&cursor=${first.nextCursor}`);
  expect([...first.jobs!, ...second]).toEqual(all);
  // The cursor is a time, so two jobs of the same moment could be lost or doubled where one page
  // ends and the next begins. Sixty different times rule that out here.
  expect(new Set(all.map(({ createdAt }) => createdAt)).size).toBe(60);
  const failed = await jobs('limit=30&status=FAILED');
  // Thirty rows with one status among them: the filter is applied before the limit, not to a page
  // that is already cut.
  expect([failed.length, new Set(failed.map(({ status }) => status)).size]).toEqual([30, 1]);
});

test('one that is at work can be stopped, and then stays as it was', async () => {
  const running = (await jobs()).find(({ status }) => status === 'RUNNING');
  // Goes to one minute after the start of a running job or, if there is none, of the newest one,
  // so that the next request finds one at work.
  vi.setSystemTime(Date.parse(running?.createdAt ?? (await jobs())[0]!.createdAt) + MINUTE_MS);
  const [job] = await jobs('status=RUNNING');
  const stop = () => ask<{ status: number }>(`POST /page-verify/jobs/${job!.id}/stop`);
  expect((await stop()).status).toBe(200);
  // Half an hour past noon the job would have ended by itself, so CANCELLED shows that the stop
  // has held.
  vi.setSystemTime(NOON + 30 * MINUTE_MS);
  expect((await jobs()).find(({ id }) => id === job!.id)?.status).toBe('CANCELLED');
  expect((await stop()).status).toBe(409);
});

test('a page that staff ask for has all prompts once they are kept, and nothing is written into it', async () => {
  const pagePath = 'ada/Reading list/index.html';
  const lookAgain = async (): Promise<string> => {
    const { jobId } = await ask<{ jobId: string }>('POST /page-verify/enqueue', { fileKey: pagePath });
    // Five minutes on, the job has been through its steps and its log can be read.
    vi.setSystemTime(Date.now() + 5 * MINUTE_MS);
    return jobId;
  };
  // This job comes before capturing is turned on, so its prompt is held back.
  expect(await firstCall(await lookAgain())).not.toHaveProperty('prompt');
  await ask('POST /agentic-test/capture', { pagePath, ttlSeconds: 86_400 });
  // A second job is needed, because capturing counts from the time of a job. The 86,400 seconds
  // are a whole day, far more than the five minutes that pass here.
  const id = await lookAgain();
  expect((await firstCall(id)).prompt).toContain('Reading list');
  const { job, capture, steps } = await logOf(id);
  expect(job).toMatchObject({ editorPath: '/app/ada/Reading%20list/index.html', pagePath });
  // The published address ends with the folder, without index.html, while the editor's path keeps
  // it.
  expect(job.publishedUrl).toMatch(/^http:\/\/ada\.sites\..*\/Reading%20list\/$/);
  expect(job.result?.fix).toMatchObject({ proven: true });
  expect(job.result?.fix).not.toHaveProperty('committed');
  expect([capture.pagePath, steps.at(-1)!.type]).toEqual([pagePath, 'pv-final']);
  const gone = await ask<{ status: number }>('POST /page-verify/enqueue', { fileKey: 'ada/Gone.html' });
  expect(gone.status).toBe(404);
});

test('while it is off, no page is looked through by itself', async () => {
  const turn = (mode: string) => ask<{ status: number }>('POST /platform-flags/page-verify', { mode });
  expect((await turn('full')).status).toBe(400);
  await turn('off');
  // Read after the switch, so that the newest job is one from before the pause. Two hours later it
  // must still be the newest.
  const before = await jobs();
  vi.setSystemTime(Date.now() + 120 * MINUTE_MS);
  expect((await jobs())[0]!.id).toBe(before[0]!.id);
  await turn('shadow');
  vi.setSystemTime(Date.now() + 120 * MINUTE_MS);
  const [newest] = await jobs();
  expect([newest!.id === before[0]!.id, newest!.mode]).toEqual([false, 'shadow']);
});

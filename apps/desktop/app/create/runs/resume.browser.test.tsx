/*
 * Renders the resume hook for one person and collects the ids of the runs it brings back, while a
 * stubbed fetch plays out a script of readings. Every table row gives such a script and the ids
 * expected from it. The stub and the helper share the list of answers, so that is filled before
 * the hook is rendered.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { cleanup, renderHook } from 'vitest-browser-react';
import type { GenRun } from '#shared/service/generation.ts';
import { useResumeFlowAfterReload } from './resume-flow.ts';

const run = (id: string, more: Partial<GenRun> = {}): GenRun => ({
  id,
  state: 'generating',
  createSessionId: 'ab12',
  filePath: 'w/Fair/index.html',
  startedAt: '2026-05-02T12:00:00Z',
  ...more,
});

/** What each reading of the runs finds. */
let answers: (GenRun[] | number)[] = [];

beforeEach(() => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  vi.stubGlobal('fetch', async () => {
    // The last answer stays and is repeated: with [[], [late]] the first look finds nothing and
    // every later one finds "late".
    const answer = answers.length > 1 ? answers.shift()! : answers[0]!;
    return typeof answer === 'number'
      ? new Response(null, { status: answer })
      : Response.json({ runs: answer });
  });
});
afterEach(async () => {
  await cleanup();
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

/** Each person is decided about once. */
async function reopened(person: string, found: (GenRun[] | number)[]): Promise<string[]> {
  answers = [...found];
  const ids: string[] = [];
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  await renderHook(() => useResumeFlowAfterReload(person, ({ id }) => ids.push(id), 'ab12'));
  // The async form lets promises settle between the steps, so a look that is planned only after an
  // answer still falls due.
  for (let second = 0; second < 8; second++) await vi.advanceTimersByTimeAsync(1000);
  return ids;
}

test.each<[string, (GenRun[] | number)[], string[]]>([
  ['the newest build of the session', [[run('old', { startedAt: '2026-05-01' }), run('new')]], ['new']],
  ['a build that is listed a moment later', [[], [run('late')]], ['late']],
  ['no build that came after two looks', [[], [], [run('later')]], []],
  [
    'nothing of another session, finished, or built in a chat',
    [
      [
        run('a', { createSessionId: 'cd34' }),
        run('b', { state: 'done' }),
        run('c', { filePath: 'w/.chat/s/x.html' }),
      ],
    ],
    [],
  ],
  ['nothing after a refusal', [403, [run('a')]], []],
])('a reload brings back %s', async (name, found, ids) => {
  // The row's name serves as the person, so what was decided in one row can't silence the next.
  expect(await reopened(name, found)).toEqual(ids);
});

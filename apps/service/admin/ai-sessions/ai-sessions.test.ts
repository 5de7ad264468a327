// The session of a run tells the same as the run: what it was sent, what it has cost, how it has ended.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type AiSessionDetail, type AiSessionList, sessionIdOf } from '#shared/service/admin/ai-sessions.ts';
import type { AiRequest } from '#shared/service/generation.ts';
import { People } from '../../accounts/people.ts';
import { runsOf } from '../../ai/generation-runs.ts';
import type { PersonsCall, World } from '../../serving/area.ts';
import { historyUntil } from '../history/history.ts';
import { aiSessionStaffRoutes } from './session-routes.ts';

/**
 * Months count from 0, so 10 is November. The faked clock stands at this moment, and the sample
 * history is asked for up to it.
 */
const NOON = Date.UTC(2026, 10, 18, 12);

let folder: string;
let world: World;

// Every test gets its own folder and world, so a run begun in one can't show up in another. Only
// Date is faked: real timers and promises go on working while the time stands still.
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'lx-sessions-'));
  vi.useFakeTimers({ toFake: ['Date'], now: NOON });
  const people = new People(join(folder, 'people.json'));
  // Holds just these three fields. The cast hides the rest from the type checker, so code that
  // reads another part of the world finds undefined there.
  world = { options: { folder }, people, workspaces: [] } as unknown as World;
});
afterEach(() => {
  vi.useRealTimers();
  rmSync(folder, { recursive: true, force: true });
});

/**
 * Calls the route's handler directly, without a server. An empty session picks the list, anything
 * else the route with “/:session”. The answer is cast and not checked, so a refusal comes back as
 * a Response.
 */
async function ask<Answer>(session: string, query = {}): Promise<Answer> {
  const person = world.people.find('id', 'ada')!;
  const call = { person, query: new URLSearchParams(query), param: () => session } as unknown as PersonsCall;
  const route = `GET /sys-admin/agentic-test/sessions${session && '/:session'}`;
  return (await aiSessionStaffRoutes(world)[route]!.answer(call)) as Answer;
}

test('each session of the list opens, and goes on only as far as its run', async () => {
  const { sessions } = await ask<AiSessionList>('', { page: 'PLAN' });
  // Keeps the loop below from passing on an empty list.
  expect(sessions.length).toBeGreaterThan(5);
  for (const { id, pagePath, status } of sessions) {
    expect(pagePath).toMatch(/plan/i);
    const { session, steps } = await ask<AiSessionDetail>(id);
    expect(session).toMatchObject({ id, status, callId: 'chat.file-create' });
    expect(steps.map(({ seq }) => seq)).toEqual(steps.map((_, index) => index + 1));
    // The clock stands at noon, so a run that is still going must not show steps from later on.
    expect(steps.every(({ ts }) => Date.parse(ts!) <= NOON)).toBe(true);
  }
});

test('a session has the calls of its run, and says what that has failed by', async () => {
  const since = NOON - 2 * 86_400_000;
  // Needs a failed run within the last two days of the sample history; without one the test breaks
  // here.
  const failed = historyUntil(NOON)
    .generations(since)
    .find(({ status }) => status === 'FAILED')!;
  const calls = historyUntil(NOON)
    .aiCalls(since)
    .filter(({ generation }) => generation === failed.id);
  const { steps } = await ask<AiSessionDetail>(sessionIdOf(failed.id));
  // Steps without tokens add nothing, so what remains should be one number for each call of the
  // run.
  const tokens = steps.flatMap((step) => step.tokens?.input ?? []);
  // Sorted on both sides because the order isn't what is tested. Without a comparator numbers sort
  // as text, which does no harm while both sides do the same.
  expect(tokens.toSorted()).toEqual(calls.map(({ tokensIn }) => tokensIn).toSorted());
  expect(steps.at(-1)!.error).toBe(failed.lastError);
});

test('what somebody asks for here is found by its create session, with its words and the reply', async () => {
  const asked: AiRequest = {
    callId: 'chat.file-create',
    messages: [{ role: 'user', content: 'A page about tides' }],
    context: {
      createSessionId: 'abcdef12',
      genTarget: { folderPath: 'ada/Tides', filePath: 'ada/Tides/index.html' },
    },
  };
  const run = runsOf(world).begin(asked, () => {});
  // Asks anew each time, since the same session is read once while it runs and once after it was
  // stopped.
  const open = () => ask<AiSessionDetail>('abcdef12');
  expect((await open()).session.status).toBe('RUNNING');
  run.writes('<h1>Tides</h1>');
  // The id is needed to stop the run. The cast takes it for granted that the run begun above is
  // the only one.
  const [{ id }] = runsOf(world)
    .all()
    .map(({ run }) => run) as [{ id: string }];
  runsOf(world).kill(id);
  const { session, steps } = await open();
  expect(session).toMatchObject({ id, status: 'CANCELLED', editorPath: '/app/ada/Tides/index.html' });
  // The places matter: the second step holds what was asked, the third what had been written
  // before the run was stopped.
  expect(JSON.stringify(steps[1]!.input)).toContain('A page about tides');
  expect(steps[2]!.output).toMatchObject({ text: '<h1>Tides</h1>' });
  // An unknown session is answered with a refusal, whose status is read here straight from the
  // Response.
  expect(await ask('nobody')).toMatchObject({ status: 404 });
});

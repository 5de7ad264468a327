import { expect, test, vi } from 'vitest';
import { DeviceApiError } from '../device-api.ts';
import type { JobEvents, PooledSession } from '../sessions/session-types.ts';
import { driverRoutes } from './driver-routes.ts';
import type { DeviceTaskTools } from './task-tools.ts';

const context = { owner: 7, signal: new AbortController().signal, chunk() {} };
const question = (prompt: string) => ({ prompt, choices: ['a', 'b'], answer: 'a' });
const quiz = { questions: ['one', 'two', 'three', 'four'].map(question) };

/** A model that answers by its system text. */
function tools(answers: Record<string, string>, post: DeviceTaskTools['post']): DeviceTaskTools {
  const session = (): PooledSession => ({ id: '', stable: { rev: 0 }, window: { rev: 0 }, busy: false });
  return {
    post,
    prompts: { build: (name: string) => name, variantOf: (system: string) => system },
    pool: { get: async ({ variant }: { variant: string }) => ({ ...session(), id: variant }), unclaim() {} },
    manager: {
      // The id is the prompt's name here, so one model can give both the quiz and its verdicts.
      // The events wait for a microtask, so that the caller has the job's id before the first
      // token comes.
      generate(id: string, _options: object, events: JobEvents) {
        queueMicrotask(() => {
          events.token(answers[id] ?? '');
          events.done({ status: 'ok', usage: {}, staleStable: false } as never);
        });
        return 'job';
      },
      cancel() {},
    },
  } as unknown as DeviceTaskTools;
}

test('a request begins a job at the window’s workspace; a quiz loses what has two right answers', async () => {
  const finished = Promise.withResolvers<object>();
  const post = vi.fn<DeviceTaskTools['post']>(async (_owner, path, body) => {
    if (path.endsWith('/begin')) return { jobId: 'j1', prompt: 'element/quiz', vars: {}, user: 'Ask' };
    if (path.endsWith('/finish')) finished.resolve(body);
    return {};
  });
  // Verdicts count questions from 1, so this one means 'two'. Both of its choices are called right
  // and it is dropped; the others have no verdict and stay.
  const verdicts = '[{"q":2,"right":[true,true]}]';
  const routes = driverRoutes(
    tools({ 'element/quiz': JSON.stringify(quiz), 'element/quiz-check': verdicts }, post),
  );
  expect(await routes['/ai/element-create']!({ kind: 'quiz' }, context)).toEqual({
    status: 201,
    body: '{"jobId":"j1"}',
  });
  const { reply } = (await finished.promise) as { reply: string };
  expect(JSON.parse(reply)).toEqual({ questions: ['one', 'three', 'four'].map(question) });
  // Every step of the job, also those after the answer, must go to the workspace of the window
  // that asked.
  expect(post.mock.calls.every(([owner]) => owner === 7)).toBe(true);
});

test('a job that can’t begin is refused as the workspace refuses it, and so is what no model makes', async () => {
  const refused = () => Promise.reject(new DeviceApiError(423, 'locked', 'Somebody is editing this page'));
  const routes = driverRoutes(tools({}, refused));
  const answer = await routes['/ai/page-edit-inline']!({ pagePath: 'a.html' }, context);
  expect(answer.status).toBe(423);
  expect(JSON.parse(answer.body!)).toMatchObject({ message: 'Somebody is editing this page', code: 'locked' });
  // This `post` would refuse with 423, so a 503 shows that the kind is turned down before any job
  // is begun.
  expect(await routes['/ai/element-create']!({ kind: 'image' }, context)).toMatchObject({ status: 503 });
});

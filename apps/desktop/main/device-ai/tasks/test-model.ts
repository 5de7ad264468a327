// A model for tests: it gives the answers that it is told to, and remembers what it was asked.
import { PROMPTS_ROOT } from '../../page-writing/prompts/prompt-loader.ts';
import { DevicePrompts } from '../jobs/device-prompts.ts';
import type { DeviceTaskTools } from '../routes/task-tools.ts';
import type { GenerateOptions, JobDone, JobEvents, Rejection } from '../sessions/session-types.ts';

/** `cut`: an answer for which there was no more room. */
export type TestAnswer = string | Rejection | { cut: string };

/**
 * Each list that comes back is the live one, so a test reads it after the task has run.
 */
export function testModel(answers: TestAnswer[], files: string[] = []) {
  const tasks: string[] = [];
  const systems: string[] = [];
  const stables: string[] = [];
  // Warnings land among the system prompts, so a test that compares `systems` also notices them.
  const prompts = new DevicePrompts(PROMPTS_ROOT, { warn: (line) => systems.push(line) });
  const done: JobDone = {
    status: 'ok',
    usage: { readTokens: 1, cachedTokens: 0, writeTokens: 1, totalMs: 1 },
    staleStable: false,
  };
  const tools = {
    manager: {
      generate(_: string, { task }: GenerateOptions, events: JobEvents) {
        // Noted before the answer is looked at, so refused tasks are in the list, too.
        tasks.push(task);
        // Takes from the caller's own array, in order. Once it is used up, every further question
        // gets an empty JSON list.
        const answer = answers.shift() ?? '[]';
        // A rejection is handed back at once, and no event follows it.
        if (typeof answer !== 'string' && 'rejected' in answer) return answer;
        // Waits for a microtask, so that the caller has the job's id before the first event. The
        // whole answer then comes as one token, followed by `done`.
        queueMicrotask(() => {
          const isCut = typeof answer !== 'string';
          events.token(isCut ? answer.cut : answer);
          events.done({ ...done, ...(isCut && { cut: true }) });
        });
        return 'job';
      },
      cancel() {},
      // May be a fraction: 10 characters make 2.5 tokens.
      countTokens: async (text: string) => text.length / 4,
      toolResult() {},
    },
    pool: {
      async get({ variant }: { variant: string }) {
        systems.push(prompts.system(variant));
        return { id: 's', stable: { rev: 0 }, window: { rev: 0 }, busy: false };
      },
      set(_session: unknown, seg: string, text: string) {
        // Other segments are dropped without a trace; a test sees only what was set as `stable`.
        if (seg === 'stable') stables.push(text);
        return 0;
      },
      unclaim() {},
    },
    prompts,
    log: { info() {}, warn() {}, error() {}, debug() {}, isLevelEnabled: () => false },
    keystroke() {},
    onPersonLeft() {},
    pageContext: () => ({
      datasets: async () => [],
      readFile: async () => 'The ferry leaves from the old pier.',
      listFiles: async () => files.map((path) => ({ path })),
      nearby: async () => ({
        where: 'folder',
        pages: [{ path: 'w/f/Plan.html', title: 'Plan', opening: 'a  b', updatedAt: new Date() }],
      }),
      search: async () => [{ path: 'w/Boats.html', text: 'Nine  boats' }],
    }),
  } as unknown as DeviceTaskTools;
  return { tools, tasks, systems, stables };
}

// Whatever tasks, the person and the engine do at once: each answer ends once, is written from exactly the texts that its task
// had set, and no two are ever written in one slot.
import { createHash } from 'node:crypto';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { expect, test } from 'vitest';
import type { LxInferClient } from '../engine/connection/engine-client.ts';
import { startScriptedEngine } from '../engine/test-engine.ts';
import { createScheduler } from '../scheduling/scheduler.ts';
import { SessionManager } from './session-manager.ts';
import type { JobDone, SessionPriority } from './session-types.ts';

const ROUNDS = Number(process.env.LX_ROUNDS ?? 12);
const STEPS = 60;

// A failing round can be played again by its seed, which fixes what is chosen. The real timers may
// still interleave the work differently.
test.each(Array.from({ length: ROUNDS }, (_, round) => 1 + round))(
  'laws of sessions, seed %i',
  async (seed) => {
    const next = seeded(seed);
    const folder = mkdtempSync(join(tmpdir(), 'lx-laws-'));
    const { client, stop } = await startScriptedEngine({
      slots: 2,
      slotFolder: folder,
      // The answer is a hash of the user text that the engine was really sent, up to the last end
      // mark. Comparing it with `wanted` shows whether the prompt was put together from the right
      // texts. The pace is 0 or 1 ms a token, by the length of the prompt.
      answer: ({ prompt }) => ({
        text: markOf(/user\n([\s\S]*)<\|im_end\|>/.exec(prompt)?.[1] ?? ''),
        msPerToken: prompt.length % 2,
      }),
    });
    let exit = (_code?: number) => {};
    const writing = new Set<number>();
    const faults: string[] = [];
    const watched: LxInferClient = {
      ...client,
      // Catches the manager's handler, so that a step can report an end of the engine whenever it
      // likes. The scripted engine itself goes on running.
      onExit: (hear) => {
        exit = hear;
        return () => {};
      },
      // A slot counts as taken from the request until it settles. The `finally` frees it after an
      // abort or a failure too, or the next request there would be reported wrongly.
      async complete(request, onPiece, signal) {
        if (writing.has(request.slot)) faults.push(`two in slot ${request.slot}`);
        writing.add(request.slot);
        try {
          return await client.complete(request, onPiece, signal);
        } finally {
          writing.delete(request.slot);
        }
      },
    };
    const scheduler = createScheduler({ readRate0: 10_000, now: Date.now });
    const manager = new SessionManager({
      client: watched,
      scheduler,
      pollMs: 1,
      queueTimeoutMs: 2000,
      rolePrefix: () => ({ system: 'You write. '.repeat(10) }),
      log: { info() {}, warn() {}, debug() {}, isLevelEnabled: () => false },
    });

    // What the test itself has set, kept apart from the manager as the measure for the answers.
    const sessions: {
      id: string;
      rev: { stable: number; window: number };
      text: { stable: string; window: string };
    }[] = [];
    const jobs: { id: string; done: JobDone[]; said: string[]; wanted: string; ended: Promise<void> }[] = [];
    const opening: Promise<unknown>[] = [];
    const open = async () => {
      const priority: SessionPriority = next(2) ? 'fg' : 'bg';
      const id = await manager.open({ role: 'create', priority, workspaceId: '', docId: '' });
      // With two slots an opening may be turned down, which is no fault; such a session is just
      // not recorded.
      if (typeof id === 'string')
        sessions.push({ id, rev: { stable: 0, window: 0 }, text: { stable: '', window: '' } });
    };
    const ask = (session: (typeof sessions)[number] | undefined) => {
      if (!session) return;
      const task = `Task ${jobs.length}.`;
      const { promise: ended, resolve } = Promise.withResolvers<void>();
      // Fixed at the moment of asking. Texts set later, while the answer waits or is written, must
      // not show in it.
      const wanted = markOf(session.text.stable + session.text.window + task);
      const job = { id: '', done: [] as JobDone[], said: [] as string[], wanted, ended };
      const started = manager.generate(
        session.id,
        { rev: { ...session.rev }, task, maxTokens: 100 },
        {
          token: (text) => job.said.push(text),
          toolCall() {},
          done(done) {
            job.done.push(done);
            resolve();
          },
        },
      );
      // The copy shares the `done` and `said` arrays and the promise with `job`, so what the
      // events add there is seen in `jobs`. `busy` is the one rejection expected, since the
      // revisions come from the test's own record.
      if (typeof started === 'string') jobs.push({ ...job, id: started });
      else if (started.rejected !== 'busy') faults.push(started.rejected);
    };
    // One of ten is picked at each step, three of them asking. The engine ends in one of six picks
    // of its step, so about once in 60 steps.
    const steps: (() => void)[] = [
      () => void (sessions.length < 4 && opening.push(open())),
      () => {
        const session = sessions[next(sessions.length)];
        if (!session) return;
        const seg = next(2) ? 'stable' : 'window';
        const text = `${seg} ${next(1000)} `.repeat(1 + next(40));
        session.text[seg] = text;
        manager.setContext(session.id, { seg, text, rev: ++session.rev[seg] });
      },
      ...Array(3).fill(() => ask(sessions[next(sessions.length)])),
      () => manager.cancel(jobs[next(jobs.length)]?.id ?? ''),
      () => manager.evict(sessions[next(sessions.length)]?.id ?? ''),
      () => {
        // In one of four picks. The session leaves the record before it is closed, because asking
        // in it afterwards would throw.
        const [closed] = next(4) ? [] : sessions.splice(next(sessions.length), 1);
        if (closed) manager.close(closed.id);
      },
      () => void (next(6) || exit()),
      () => scheduler.keystroke(Date.now() - 1499),
    ];
    for (let step = 0; step < STEPS; step++) {
      steps[next(steps.length)]!();
      await sleep(next(4));
    }
    await Promise.all(opening);
    await Promise.all(jobs.map(({ ended }) => ended));
    // After the turmoil one more answer is asked for, and it has to end `ok`: the manager must not
    // be left stuck or short of slots.
    await open();
    ask(sessions.at(-1));
    await jobs.at(-1)?.ended;
    for (const [index, { done, said, wanted }] of jobs.entries()) {
      const [{ status, error } = { status: 'never' }] = done;
      if (done.length !== 1) faults.push(`${index} ended ${done.length} times`);
      // An answer that was cancelled or broken off may have said a part, so the texts are compared
      // only for those that ended `ok`.
      if (status === 'ok' && said.join('') !== wanted) faults.push(`${index} had other texts`);
      if (error && error !== 'engine_restart') faults.push(`${index}: ${error}`);
    }
    manager.dispose();
    await stop();
    rmSync(folder, { recursive: true });
    expect(faults).toEqual([]);
    expect(jobs.at(-1)?.done[0]?.status).toBe('ok');
  },
);

function markOf(text: string): string {
  return createHash('sha256').update(text).digest('hex').slice(0, 20);
}

/**
 * Gives whole numbers from 0 up to but not including `below`, the same row for the same seed. For
 * an empty list, `below` is 0 and so is the result; the caller then finds `undefined` at that
 * index. `>>> 0` keeps the state an unsigned 32-bit number.
 */
function seeded(seed: number): (below: number) => number {
  let state = seed * 2_654_435_761;
  return (below) => {
    state = (Math.imul(state ^ (state >>> 15), 2_246_822_519) + 0x9e3779b9) >>> 0;
    return below > 0 ? (state >>> 8) % below : 0;
  };
}

// Whoever was told "Sent" can go home: the program may end at any moment, and many may answer at once, and each answer is there, once.
import { fork } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { LocalStore } from '../workspace/local-store.ts';
import { LocalDatasets } from './local-datasets.ts';

/** More of them find rarer moments: 200 take four minutes. */
const RUNS = Number(process.env.LX_CRASH_RUNS ?? 12);

let root: string;
beforeEach(() => {
  root = mkdtempSync(join(tmpdir(), 'lx-answers-'));
});
afterEach(() => rmSync(root, { recursive: true, force: true }));

/** As the program finds it after a start. */
function opened(): LocalDatasets {
  // Each call builds a new store and a new LocalDatasets on the same folder, so what the checks
  // see has been read from disk and not from the memory of an earlier instance.
  return new LocalDatasets(new LocalStore(root, { moveToTrash: async () => {} }));
}

test('killed at any moment, no confirmed answer is lost or doubled', {
  timeout: 60_000 + RUNS * 3000,
}, async () => {
  const dataset = await opened().createDataset({ page: 'Quiz.html' });
  const { writeKey } = await opened().mintWriteKey(dataset);
  const noted = join(root, 'confirmed');
  for (let run = 0; run < RUNS; run++) {
    const child = fork(join(import.meta.dirname, 'answers-child.ts'), [root, writeKey, noted]);
    await once(child, 'message');
    // The wait of up to 60 ms starts after the child's message, so the time that the child needs
    // to start doesn't use it up.
    await setTimeout(Math.random() * 60);
    child.kill('SIGKILL');
    await once(child, 'exit');
    // A child killed before its first note leaves no file. The split gives an empty last piece
    // after a final newline, which the filter drops.
    const confirmed = existsSync(noted) ? readFileSync(noted, 'utf8').split('\n').filter(Boolean) : [];
    const rows = await opened().rowsOf(dataset);
    const kept = new Set(rows.map(({ data }) => data.entryId));
    // This looks in one direction: a row that was kept but not yet noted as confirmed is no
    // failure.
    expect(
      confirmed.filter((entry) => !kept.has(entry)),
      `lost after run ${run}`,
    ).toEqual([]);
    expect(rows, `doubled after run ${run}`).toHaveLength(kept.size);
    expect(new Set(rows.map(({ id }) => id)).size).toBe(rows.length);
    expect(await opened().pageOf(writeKey), `run ${run}`).toBe('Quiz.html');
  }
  // Without this, runs in which the child wrote nothing at all would pass too.
  expect((await opened().rowsOf(dataset)).length).toBeGreaterThan(0);
});

test('500 answers at once, each sent twice, are all there once', async () => {
  const datasets = opened();
  const dataset = await datasets.createDataset({ page: 'Quiz.html' });
  const { writeKey } = await datasets.mintWriteKey(dataset);
  const entries = Array.from({ length: 500 }, (_, at) => ({ attemptId: `a${at}`, revision: 1, score: at }));
  // Both halves are in the same order, so the ids at n and n + 500 belong to the same entry. The
  // second sending has to answer with the id of the row that the first one made.
  const ids = await Promise.all([...entries, ...entries].map((entry) => datasets.addAnswer(writeKey, entry)));
  const rows = await opened().rowsOf(dataset);
  expect(rows.map(({ data }) => data.score).sort((a, b) => Number(a) - Number(b))).toEqual(
    entries.map(({ score }) => score),
  );
  expect(ids.slice(500)).toEqual(ids.slice(0, 500));
});

/*
 * Runs real looks, each with its own worker thread, over a temporary folder that holds a single
 * lease, and checks what a look still tells once it is done, closed, timed out or aborted. The
 * tests share that folder and one abort controller, so their order matters. The last one aborts
 * the signal and deletes the folder, which leaves nothing to look in for a test placed after it.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, expect, test, vi } from 'vitest';
import type { AgentCore, FoundFile } from '../agent-core.ts';
import { understandAsk } from '../search/understood-ask.ts';
import { beginLook } from './looks.ts';

const root = mkdtempSync(join(tmpdir(), 'lx-look-'));
writeFileSync(join(root, 'Lease 2024.txt'), 'Lease agreement');
const leaving = new AbortController();
const core = { log: console, ended: leaving.signal } as Partial<AgentCore> as AgentCore;

const begin = (where = root, shown = (files: readonly FoundFile[]) => [...files]) =>
  beginLook(core, {
    root: where,
    name: 'Papers',
    others: new Set(),
    places: { home: root, own: join(root, 'own') },
    ask: understandAsk('the lease', new Date()),
    people: { asker: 'Ada', asked: 'Ben' },
    shown,
  });

// Even when the timed test fails halfway, the tests after it get the real clock back.
afterEach(() => {
  vi.useRealTimers();
});

test('a look reads for a minute at most, and is forgotten after ten', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  // Both time limits are set as the look begins, so the clock must be faked before this. Advancing
  // it is synchronous: no message from the thread can come in between, and the look is still
  // unfinished at 60,000 ms.
  const look = begin();
  vi.advanceTimersByTime(59_999);
  expect(look.view().state).toBe('looking');
  vi.advanceTimersByTime(1);
  // What wasn't read may hold it.
  expect(look.view()).toMatchObject({ state: 'done', ms: 60_000, unread: 'rest' });
  // 60,000 and 540,000 ms make the ten minutes, counted from the beginning and not from when the
  // reading stopped.
  vi.advanceTimersByTime(9 * 60_000);
  expect(look.view()).toEqual({ state: 'ended', hits: [], ended: 'timeout' });
});

test('a folder that can’t be read isn’t one that holds nothing', async () => {
  const look = begin(join(root, 'closed'));
  await expect.poll(() => look.view()).toMatchObject({ state: 'done', unread: 'all' });
  const other = begin();
  await expect.poll(() => other.view().state).toBe('done');
  expect(other.view().unread).toBeUndefined();
  other.end('closed');
  look.end('closed');
});

test('a row that others have pushed out can still be sent', async () => {
  let ref = '';
  // Shows the file the first time and nothing from then on, as if better ones had taken its place.
  const look = begin(root, ([file]) => {
    if (ref || !file) return [];
    ref = file.ref;
    return [file];
  });
  await expect.poll(() => look.view()).toMatchObject({ state: 'done', hits: [] });
  expect(look.file(ref)).toMatchObject({ name: 'Lease 2024.txt' });
  look.end('closed');
  expect(look.file(ref)).toBeNull();
});

test('what was found is forgotten when the program’s person leaves', async () => {
  const look = begin();
  await expect.poll(() => look.view().hits).toHaveLength(1);
  const { ref } = look.view().hits[0]!;
  expect(look.file(ref)).not.toBeNull();
  // Listeners of the signal run within this call, so the lines below need not wait.
  leaving.abort();
  expect(look.file(ref)).toBeNull();
  expect(look.view()).toMatchObject({ state: 'ended', hits: [] });
  rmSync(root, { recursive: true });
});

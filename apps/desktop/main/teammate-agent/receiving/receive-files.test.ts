import { mkdir, mkdtemp, readdir, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import type { AgentCore } from '../agent-core.ts';
import { AgentError } from '../agent-error.ts';
import { makeReceiving } from './receive-files.ts';

test('a file that can’t be taken in isn’t begun anew each time that more of it has come, but once all of it has', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'lx-arriving-'));
  let hear = (_: object) => {};
  const ask = vi.fn(async (_: string) => Promise.reject(new AgentError('GONE', 404)));
  const core = {
    store: async (_: string, first: object) => ({ value: first, keep: async () => {} }),
    folder: async () => folder,
    service: { ask, on: (hearer: typeof hear) => (hear = hearer) },
    device: { id: 'here' },
    person: { userId: 'ada' },
    ended: new AbortController().signal,
    log: { warn: () => {} },
  } as unknown as AgentCore;
  const receiving = await makeReceiving(core);
  await receiving.start?.();
  const tell = (status: string) => hear({ type: 'update', data: { askId: '', status, deliveryId: 'film' } });
  for (const status of ['arriving', 'arriving', 'arriving']) tell(status);
  await vi.waitFor(() => expect(ask).toHaveBeenCalledTimes(1));
  tell('sent');
  await vi.waitFor(() => expect(ask).toHaveBeenCalledTimes(2));
  await rm(folder, { recursive: true });
});

test('a file that the last run had begun to put into the downloads doesn’t come twice', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'lx-arriving-'));
  const downloads = join(folder, 'Downloads');
  await mkdir(join(folder, 'arriving/film'), { recursive: true });
  await writeFile(join(folder, 'arriving/film/0'), 'A film');
  const film = { deliveryId: 'film', askId: 'a', name: 'Film.mp4', savedPath: null, isLanding: true };
  const ask = vi.fn(async () => Promise.reject(new AgentError('GONE', 404)));
  const core = {
    store: async (name: string, first: object) => ({
      value: name === 'received' ? [film] : first,
      keep: async () => {},
    }),
    folder: async () => join(folder, 'arriving'),
    service: { ask, on: () => {} },
    device: { id: 'here' },
    person: { userId: 'ada' },
    desk: { downloads },
    ended: new AbortController().signal,
    log: { warn: () => {} },
  } as unknown as AgentCore;
  const receiving = await makeReceiving(core);
  void receiving.start?.();
  expect(await receiving.receive('film')).toEqual({ name: 'Film.mp4', savedPath: join(downloads, 'Film.mp4') });
  expect(await readdir(downloads)).toEqual(['Film.mp4']);
  expect(ask).not.toHaveBeenCalled();
  await rm(folder, { recursive: true });
});

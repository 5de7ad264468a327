import { mkdir, mkdtemp, realpath, rename, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import type { AgentCore } from '../agent-core.ts';
import { makeFolders } from './shared-folders.ts';

async function person() {
  const home = await realpath(await mkdtemp(join(tmpdir(), 'lx-folders-')));
  onTestFinished(() => rm(home, { recursive: true, force: true }));
  const core = {
    store: async (_name: string, value: object) => ({ value, keep: async () => {} }),
    folder: async (name: string) => join(home, '.agent', name),
    desk: { home },
    tellHost() {},
    log: { warn() {} },
  } as unknown as AgentCore;
  const folders = await makeFolders(core);
  await folders.start?.();
  const rules = () => folders.list().map(({ path, mode }) => [path.slice(home.length + 1), mode]);
  const share = async (name: string) => {
    await mkdir(join(home, name), { recursive: true });
    await folders.add(join(home, name), { workspaceIds: [] });
  };
  return { at: (name: string) => join(home, name), folders, rules, share };
}

test('a folder that is kept out of a shared one stays so under another name, and in another place', async () => {
  const { at, folders, rules, share } = await person();
  await share('Papers');
  await share('Papers/Salaries');
  await folders.remove(at('Papers/Salaries'));
  await folders.followMoved();
  expect(rules()).toEqual([
    ['Papers', 'ask'],
    ['Papers/Salaries', 'never'],
  ]);
  await rename(at('Papers/Salaries'), at('Papers/Salaries 2025'));
  await folders.followMoved();
  expect(rules()).toEqual([
    ['Papers', 'ask'],
    ['Papers/Salaries 2025', 'never'],
  ]);
  await mkdir(at('Papers/Old/Years'), { recursive: true });
  await rename(at('Papers/Salaries 2025'), at('Papers/Old/Years/2025'));
  // Another one takes its place at once.
  await mkdir(at('Papers/Salaries 2025'));
  await folders.followMoved();
  expect(rules()).toEqual([
    ['Papers', 'ask'],
    ['Papers/Salaries 2025', 'never'],
    ['Papers/Old/Years/2025', 'never'],
  ]);
  // One that was deleted is looked for once.
  await rm(at('Papers/Old'), { recursive: true });
  await folders.followMoved();
  expect(rules()).toHaveLength(3);
});

test('a new folder has nothing of the rule of one that was deleted just before', async () => {
  const { at, folders, rules, share } = await person();
  await share('Papers');
  await share('Papers/Public');
  await folders.followMoved();
  await rm(at('Papers/Public'), { recursive: true });
  // Many disks give it the same number.
  await mkdir(at('Papers/Salaries'));
  await folders.followMoved();
  expect(rules().map(([path]) => path)).toEqual(['Papers', 'Papers/Public']);
});

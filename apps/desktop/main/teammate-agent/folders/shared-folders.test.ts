/*
 * Tries the folder rules on real folders in a temporary home, with a core that stands in for the
 * agent's. Each test gets its own home from `person`, changes the disk with plain renames and
 * deletions, waits for `followMoved` and then compares paths and modes. A folder is found again
 * only by an identity that was noted before it moved, so a test shares it first. The last test
 * sends a `resync` event itself and watches which teams a folder stays open to.
 */
import { mkdir, mkdtemp, realpath, rename, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import type { AgentCore } from '../agent-core.ts';
import { makeFolders } from './shared-folders.ts';

/**
 * `more` is spread last, so a test can replace any of the core's defaults.
 */
async function person(more: object = {}) {
  const home = await realpath(await mkdtemp(join(tmpdir(), 'lx-folders-')));
  onTestFinished(() => rm(home, { recursive: true, force: true }));
  const core = {
    // Gives the default value itself back and writes nothing: what is kept lives only as long as
    // the test.
    store: async (_name: string, value: object) => ({ value, keep: async () => {} }),
    folder: async (name: string) => join(home, '.agent', name),
    desk: { home },
    tellHost() {},
    log: { warn() {} },
    ...more,
  } as unknown as AgentCore;
  const folders = await makeFolders(core);
  // The part needs the core to be made, so it is put there afterwards, but before `start`, which
  // hands this same core on.
  Object.assign(core, { folders });
  await folders.start?.();
  const rules = () => folders.list().map(({ path, mode }) => [path.slice(home.length + 1), mode]);
  const share = async (name: string) => {
    await mkdir(join(home, name), { recursive: true });
    // An empty list is an answer, too: `add` then doesn't ask the service for the person's teams.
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
  // A rename leaves disk, number and time of birth as they were, so the identity still fits and
  // the rule follows.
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
  // The old path now holds a folder with another identity, so the rule is doubled: one stays for
  // the newcomer, one goes along.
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
  // Even where the number is the same, the time of birth differs, so the rule stays at the path
  // that is gone.
  await folders.followMoved();
  expect(rules().map(([path]) => path)).toEqual(['Papers', 'Papers/Public']);
});

test('whoever was taken out of a team shares nothing there once they come back', async () => {
  const [firm, club] = ['7b0c5a52-0000-4000-8000-000000000001', '7b0c5a52-0000-4000-8000-000000000002'];
  let teams = [firm, club];
  let isReached = true;
  let hear: (event: { type: string }) => void = () => {};
  const asked = vi.fn(async (route: string) => {
    if (!isReached) throw new Error('No line');
    return route === 'GET /teammate/config'
      ? { workspaces: teams.map((workspaceId) => ({ workspaceId, kind: 'STANDARD' })) }
      : { people: [] };
  });
  const ended = new AbortController();
  onTestFinished(() => ended.abort());
  const { at, folders } = await person({
    service: { ask: asked, on: (heard: typeof hear) => (hear = heard) },
    device: { id: 'here', boxSecretKey: Buffer.alloc(32, 1).toString('base64') },
    person: { userId: 'chiara' },
    ended: ended.signal,
  });
  await mkdir(at('Papers'));
  await folders.add(at('Papers'));
  await folders.update(at('Papers'), { autoTeams: [firm, club] });
  const open = () => folders.list().map(({ workspaceIds, autoTeams }) => [workspaceIds, autoTeams])[0];
  const lookedAgain = async () => {
    asked.mockClear();
    hear({ type: 'resync' });
    await vi.waitFor(() => expect(asked).toHaveBeenCalled(), 5000);
  };
  // A service that can't be reached says nothing about teams, so neither list may shrink.
  isReached = false;
  await lookedAgain();
  expect(open()).toEqual([
    [firm, club],
    [firm, club],
  ]);
  isReached = true;
  teams = [club];
  await lookedAgain();
  await vi.waitFor(() => expect(open()).toEqual([[club], [club]]));
  teams = [firm, club];
  await lookedAgain();
  // Being back in the team isn't consent: it stays out of both lists until the person adds it.
  expect(open()).toEqual([[club], [club]]);
});

/*
 * Records real scripts through `recordInto` into a temporary folder and looks at the files and
 * replies that come out. The tests share one store, one workspace and the engine behind
 * `serviceVoice`, and are skipped where nothing speaks. Several start a recording without waiting
 * for it, change the store or a role meanwhile, and then check what the finished recording did
 * about it.
 */
import { mkdirSync, mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { completeCast, scriptToTurns } from '#shared/motion/audio/audio-project.ts';
import { changedTurns, changeTurn } from '#shared/motion/audio/edit-project.ts';
import type { AudioMade } from '#shared/service/audio.ts';
import { LocalStore } from '../../desktop/main/workspace/local-store.ts';
import { PEOPLE, type Person } from '../accounts/people.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { recordInto } from './audio-area.ts';
import { endVoice, serviceVoice } from './record-project.ts';

const root = mkdtempSync(join(tmpdir(), 'lx-audio-'));
/**
 * Just the store and the roles are filled in; the cast hides that the other fields of a workspace
 * are absent.
 */
const workspace = {
  store: new LocalStore(root, { moveToTrash: async () => {} }),
  roles: { ada: 'OWNER' },
} as unknown as Workspace;
const [ADA] = PEOPLE as [Person];
afterAll(async () => {
  await endVoice();
  rmSync(root, { recursive: true, force: true });
});

test.skipIf(!serviceVoice())('only the line that has changed is spoken again, into the same file', async () => {
  // Three spoken turns and a pause at index 2. The pause is neither recorded nor reused, hence the
  // 3 and 0 below.
  const turns = scriptToTurns('Ada: High water at ten.\nBen: And low water?\n[pause 1]\nAda: At four.');
  const script = { v: 1 as const, title: 'Tides: a talk', lang: 'en', cast: completeCast(turns), turns };
  const record = async (project: object, fileKey?: string) =>
    (await recordInto(workspace, ADA, 'Talks', { project, ...(fileKey && { fileKey }) })) as AudioMade;
  const first = await record(script);
  // The colon can't stand in a file name; together with the blank after it, it becomes one blank.
  expect(first).toMatchObject({ filename: 'Tides a talk.mp3', recorded: 3, reused: 0 });
  expect(first.durationSec).toBeGreaterThan(2.5);
  expect(changedTurns(first.project)).toEqual([false, false, false, false]);
  const longer = changeTurn(first.project, 3, {
    speaker: 'Ada',
    text: 'At four, and then again in the night.',
  });
  expect(changedTurns(longer)).toEqual([false, false, false, true]);
  // Sending the key of the first file makes this a new recording of it, so the name stays. Two
  // clips are found again and the changed line alone is spoken.
  const second = await record(longer, first.key);
  expect(second).toMatchObject({ key: first.key, recorded: 1, reused: 2 });
  expect(second.durationSec).toBeGreaterThan(first.durationSec);
  // Other recordings of that name take the place of none, also when both are made at once.
  const others = await Promise.all([record(script), record(script)]);
  // Which of the two gets “(2)” is left open, so the names are sorted first.
  const names = others.map(({ filename }) => filename).sort();
  expect(names).toEqual(['Tides a talk (2).mp3', 'Tides a talk (3).mp3']);
  // The whole folder is compared, which also shows that no clips are put beside the recordings.
  expect(readdirSync(join(root, 'Talks')).sort()).toEqual([...names, 'Tides a talk.mp3']);
});

test.skipIf(!serviceVoice())(
  'a folder that gets another name while somebody speaks has the recording',
  async () => {
    const turns = [{ speaker: null, text: 'Low water at four.' }];
    mkdirSync(join(root, 'Drafts'));
    const project = { title: 'Tides', cast: completeCast(turns), turns };
    // Not awaited, so the rename below happens while the recording is under way.
    const speaking = recordInto(workspace, ADA, 'Drafts', { project });
    await workspace.store.rename('Drafts', 'Ready');
    expect(await speaking).toMatchObject({ key: '~local/Ready/Tides.mp3' });
    expect(readdirSync(root)).not.toContain('Drafts');
  },
);

test.skipIf(!serviceVoice())(
  'what a colleague puts in place of a recording while it is made anew stays',
  async () => {
    const turns = [{ speaker: null, text: 'Low water at four.' }];
    const project = { title: 'Music', cast: completeCast(turns), turns };
    const { key } = (await recordInto(workspace, ADA, 'Talks', { project })) as AudioMade;
    const longer = { ...project, turns: [{ speaker: null, text: 'High water at ten.' }] };
    const speaking = recordInto(workspace, ADA, 'Talks', { project: longer, fileKey: key });
    // Gives `recordInto` time to note the file's revision. If the colleague wrote before that,
    // their version would count as the known one and be replaced.
    await new Promise((begun) => setTimeout(begun, 50));
    const rel = workspace.store.relOf(key);
    await workspace.store.write(rel, 'with music');
    // The revision no longer fits, so the new recording goes to a free name.
    expect(await speaking).toMatchObject({ filename: 'Music (2).mp3' });
    expect(await workspace.store.read(rel)).toBe('with music');
  },
);

test.skipIf(!serviceVoice())(
  'no script fills the service’s memory, and nothing is kept for who may only read by then',
  async () => {
    // The pause asks for a billion seconds; `cleanTurn` cuts it to `LONGEST_PAUSE`, which keeps
    // the whole under 40 seconds.
    const turns = [{ speaker: null, text: 'Hush.' }, { pause: 1e9 }];
    const project = { title: 'Silence', cast: completeCast(turns), turns };
    const made = (await recordInto(workspace, ADA, 'Talks', { project })) as AudioMade;
    expect(made.durationSec).toBeLessThan(40);
    // Eleven signs times 100,000 make 1.1 million, above the 150,000 allowed, so it is refused
    // before anything is spoken.
    const endless = { ...project, turns: [{ speaker: null, text: 'And so on. '.repeat(100_000) }] };
    expect(await recordInto(workspace, ADA, 'Talks', { project: endless })).toMatchObject({ status: 400 });
    const speaking = recordInto(workspace, ADA, 'Late', { project });
    // Takes effect after the call has begun, so it meets the check that follows the speaking. The
    // role isn't put back, so a recording test placed after this one would be refused.
    workspace.roles.ada = 'VIEWER';
    expect(await speaking).toMatchObject({ status: 403 });
    expect(readdirSync(root)).not.toContain('Late');
  },
);

/*
 * Presses the button that shares a folder for a received ask and compares the calls that reach the
 * host, in order. Each case varies who asks and whether the folder was shared before. The expected
 * calls show whom the folder is opened to, and that the new look comes last or, where the firm
 * isn't let in, not at all.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import type { FolderRule } from '#shared/teammate/records/folder-rule.ts';
import { NotHereLine } from '../docks/pieces/not-here-line.tsx';
import { receivedAsk, WORKSPACE } from '../scripted/records.ts';
import { scriptedHost } from '../scripted/scripted-host.ts';
import { ScriptedThread } from '../scripted/scripted-thread.tsx';
import type { ThreadEnv } from '../thread-env.ts';
import { useLookAgain } from './use-look-again.ts';

const FIRM = {
  via: 'connection',
  connection: { id: 'firm', firmName: 'Quay Tax', role: null },
} as Partial<ReceivedAsk>;
const PAPERS: FolderRule = {
  path: '/papers',
  name: 'Papers',
  mode: 'ask',
  audience: 'team',
  workspaceIds: [],
  indexed: 3,
  total: 3,
  indexing: false,
  lastIndexedAt: null,
  error: null,
};
/**
 * Already open to another workspace and another firm, so adding the asking firm would be a change
 * to an existing share.
 */
const SHARED = { ...PAPERS, workspaceIds: ['other'], connectionIds: ['other-firm'] };
/**
 * One array for all cases: the last check finds it with `includes`, which compares by identity and
 * would miss an equal copy.
 */
const LOOKS = ['lookAgain', 'ask-target', null];

/**
 * The hook needs a component to run in.
 */
function Line({ env, ask }: { env: ThreadEnv; ask: ReceivedAsk }) {
  return <NotHereLine env={env} again={useLookAgain(env, ask)} isBusy={false} onWords={() => {}} />;
}

test.each<[who: string, ask: Partial<ReceivedAsk>, before: FolderRule | null, calls: unknown[][]]>([
  ['one’s own devices', { scope: 'self' }, null, [['addFolder', []], LOOKS]],
  ['a team', {}, null, [['addFolder', [WORKSPACE]], LOOKS]],
  ['a firm', FIRM, null, [['addFolder', []], ['updateFolder', '/papers', { connectionIds: ['firm'] }], LOOKS]],
  ['a firm, where others ask', FIRM, SHARED, [['addFolder', []], ['say']]],
  ['a firm that may ask there', FIRM, { ...SHARED, connectionIds: ['firm'] }, [['addFolder', []], LOOKS]],
])('a folder that is shared for an ask of %s lets nobody else in', async (_, more, before, calls) => {
  // A narrow dock has no room for this button.
  await page.viewport(1000, 700);
  const ask = receivedAsk('ask', 'the lease', more);
  // Counts the reads of the folder list once a call was recorded. The first of them reports
  // indexing, so the wait must read again before the look.
  let reads = 0;
  const host = scriptedHost(
    { received: [ask], folders: before ? [before] : [] },
    {
      async addFolder(options) {
        host.calls.push(['addFolder', options?.workspaceIds]);
        // A folder that was there comes back with its own audience and as 'already'. That makes
        // the hook tell the person instead of updating the rule, unless the firm is in it.
        const rule = before ?? { ...PAPERS, workspaceIds: options?.workspaceIds };
        host.script.folders = [rule];
        return { ...rule, addResult: before ? 'already' : 'added' };
      },
      // Its files are read at the second look.
      folders: async () =>
        host.script.folders.map((rule) => ({ ...rule, indexing: host.calls.length > 0 && reads++ === 0 })),
    },
  );
  await render(
    <ScriptedThread host={host} env={{ say: () => void host.calls.push(['say']) }}>
      {(env) => <Line env={env} ask={ask} />}
    </ScriptedThread>,
  );
  await page.getByRole('button', { name: 'Share another folder' }).click();
  // The click returns before the work is done: between two reads the wait alone pauses for 400
  // milliseconds.
  await expect.poll(() => host.calls).toEqual(calls);
  expect(reads > 1).toBe(calls.includes(LOOKS));
});

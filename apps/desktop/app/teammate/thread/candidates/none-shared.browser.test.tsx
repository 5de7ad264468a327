/*
 * Drives the whole dock in a real browser against a scripted host, for asks that no shared folder
 * may answer. The helper renders the thread once its offer is opened and returns one list, in
 * which the host's calls and those of the environment are noted in order. Most expectations
 * compare that list as a whole, so a call too many fails a test just like a missing one. Members
 * given to the helper replace the scripted ones.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../../core/kit/look.css';
import type { TeammateHostEvent } from '#shared/teammate/records/host-event.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { Dock } from '../docks/dock.tsx';
import { COMPUTER, device, opened, receivedAsk, WORKSPACE } from '../scripted/records.ts';
import { scriptedHost } from '../scripted/scripted-host.ts';
import { ScriptedThread } from '../scripted/scripted-thread.tsx';

const ASK = receivedAsk('lease', 'the signed lease');
const TARGET = ASK.target.id;

/** The computer answers, and its person shares nothing. */
async function show(members: Partial<TeammateHost>, ask = ASK) {
  // The offer is opened with no candidates and filed under the target's id. Variants of the ask
  // have to keep that id, or the dock wouldn't be drawn.
  const host = scriptedHost(
    { received: [ask], offers: { [TARGET]: opened(ASK, []) }, devices: [device(COMPUTER, 'Ada’s computer')] },
    {
      // The same id as the one listed computer, so no second computer of the person is in play.
      ensureDevice: async () => ({ id: COMPUTER, name: '', platform: '' }),
      suggestFolders: async () => ['Contracts', 'Plans'].map((name) => ({ path: `/home/${name}`, name })),
      ...members,
    },
  );
  // Returns a recorder for a name: `note('say')('x')` adds `['say', 'x']` to the host's own list.
  const note =
    (name: string) =>
    (...given: unknown[]) =>
      void host.calls.push([name, ...given]);
  const told = { say: note('say'), decided: note('decided') };
  await render(
    <ScriptedThread host={host} env={told}>
      {(env) =>
        env.tm.state.offers[TARGET]?.state === 'opened' && (
          <Dock shape="notfound" r={ask} env={env} isNew keyBlocked={false} onFold={note('fold')} />
        )
      }
    </ScriptedThread>,
  );
  // The live array, not a copy, so that polling sees calls that come later.
  return host.calls;
}

const go = page.getByTestId('teammate-let-ask');

test('whoever shares nothing lets the team ask a folder, and their computer looks there', async () => {
  const shareSuggestedFolder = vi.fn().mockResolvedValue({});
  const calls = await show({ shareSuggestedFolder });
  // Folders are on offer but none is picked, so the button waits.
  await expect.element(go).toBeDisabled();
  await page.getByRole('button', { name: 'Plans' }).click();
  await go.click();
  // Exactly one look: the dock must not also treat its own share as one made elsewhere.
  await expect.poll(() => calls).toEqual([['lookAgain', TARGET, null]]);
  expect(shareSuggestedFolder.mock.calls).toEqual([['/home/Plans', { workspaceIds: [WORKSPACE] }]]);
  // Once the folders are shared, the dock has no further action to offer, and the button goes.
  await expect.element(go).not.toBeInTheDocument();
});

test('a client whom a firm asks comes to the folders that it may ask', async () => {
  // A connection without a fitting folder gives the mode "firm": no folder chips, and a button
  // that is ready at once and opens the sheet.
  const connection = { id: 'firm', firmName: 'Rossi Law', role: null };
  const calls = await show({}, { ...ASK, via: 'connection', connection });
  await expect
    .element(page.getByRole('heading', { name: /no folder here is open to Rossi Law/ }))
    .toBeVisible();
  await expect.element(page.getByRole('button', { name: 'Plans' })).not.toBeInTheDocument();
  await go.click();
  expect(calls).toEqual([['openSheet', 'share-theirs']]);
});

test('what is shared in another place meanwhile is looked through, also for the asks behind this one', async () => {
  const next = receivedAsk('plan', 'the floor plan');
  const folder = {
    path: '/home/Plans',
    name: 'Plans',
    audience: 'team',
    mode: 'ask',
    indexed: 1,
    total: 1,
  } as const;
  const rule = { ...folder, workspaceIds: [WORKSPACE], indexing: false, lastIndexedAt: null, error: null };
  // Does nothing until the model subscribes; from then on it passes events in as the computer
  // would.
  let tell: (event: TeammateHostEvent) => void = () => {};
  const calls = await show({
    folders: async () => [],
    received: async () => [ASK, next],
    subscribe(hear) {
      tell = hear;
      return () => {};
    },
  });
  // Has to be seen before the event is sent: the dock must first have noted which asks were
  // without a folder.
  await expect.element(page.getByRole('heading', { name: /can’t ask any folder/ })).toBeVisible();
  tell({ type: 'folders', folders: [rule] });
  await expect.element(page.getByRole('heading', { name: /can’t ask any folder/ })).not.toBeInTheDocument();
  // The looks for the two asks start from separate effects, so their order isn't part of the rule;
  // both sides are sorted.
  await expect
    .poll(() => [...calls].sort())
    .toEqual([TARGET, next.target.id].sort().map((target) => ['lookAgain', target, null]));
});

test('what was found elsewhere and couldn’t go is told of', async () => {
  const sendFailed = { agentDeviceId: COMPUTER, reason: 'gone' as const };
  // The failure travels on the target, and the dock shows it as long as the person is still
  // picking.
  await show({}, { ...ASK, target: { ...ASK.target, sendFailed } });
  await expect.element(page.getByRole('status').first()).toMatchTextContent(/isn’t where it was any more/);
});

test.each([
  ['NO_SUCH_METHOD', ['openSheet', 'share']],
  ['TOO_BROAD', ['say', 'The folder couldn’t be shared. Try again.']],
])('after "%s" the folders can be picked again', async (code, call) => {
  // The error carries its code as a property, which decides between opening the sheet and telling
  // the person.
  const shareSuggestedFolder = vi.fn().mockRejectedValue(Object.assign(new Error(code), { code }));
  const calls = await show({ shareSuggestedFolder });
  await page.getByRole('button', { name: 'Plans' }).click();
  await go.click();
  await expect.poll(() => calls).toEqual([call]);
  // Enabled without another click on the folder: the pick outlives the failure.
  await expect.element(go).toBeEnabled();
});

test('"not now" on an ask that was answered elsewhere says so, and the dock goes', async () => {
  // A stale answer still ends the dock: the person is told first, then the decision is noted, then
  // the dock folds.
  const calls = await show({ shareSuggestedFolder: vi.fn(), decide: async () => 'stale' });
  await page.getByRole('button', { name: 'Not now' }).click();
  await expect
    .poll(() => calls)
    .toEqual([
      ['say', 'This was already answered on another device.'],
      ['decided', TARGET, 'not-here', undefined],
      ['fold', TARGET],
    ]);
});

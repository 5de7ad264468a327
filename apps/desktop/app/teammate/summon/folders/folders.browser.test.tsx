// What a person does with their folders: add one, close one, and say who may ask for which.
import { afterEach, expect, onTestFinished, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../../core/kit/look.css';
import { NoticeHost } from '../../../core/kit/notices/notice-host.tsx';
import { allowSampleRules, rulesClient } from '../../rules/client/rules-client.ts';
import { setRulesNames } from '../../rules/client/rules-names.ts';
import { createFakeEngine } from '../../rules/sample/engine.ts';
import { type Connection, NO_CONNECTIONS } from '../../thread/connections/connections-client.ts';
import { follow } from '../../thread/screen/follow.ts';
import { ThreadHeader } from '../../thread/screen/thread-header.tsx';
import { WORKSPACE } from '../../thread/scripted/records.ts';
import type { ScriptedHost } from '../../thread/scripted/scripted-host.ts';
import { ScriptedThread } from '../../thread/scripted/scripted-thread.tsx';
import type { ThreadEnv } from '../../thread/thread-env.ts';
import { FoldersSheet } from './folders-sheet.tsx';
import { foldersHost, sampleFolder } from './sample-folders.ts';
import { ShareSheet } from './sharing/share-sheet.tsx';

// What one test leaves in localStorage would otherwise be there when the next one starts.
afterEach(() => localStorage.clear());

/**
 * Draws a sheet or header inside a scripted thread, which supplies the env that draw gets.
 * NoticeHost stands beside the thread because several tests look for a notice, or press Undo in
 * one, after the sheet has acted. By default it is the person's own thread, 'self', without any
 * connections.
 */
async function show(
  host: ScriptedHost,
  draw: (env: ThreadEnv) => React.ReactNode,
  thread = 'self',
  conn = NO_CONNECTIONS,
) {
  await page.viewport(900, 900);
  await render(
    <>
      <ScriptedThread host={host} thread={thread} conn={conn}>
        {draw}
      </ScriptedThread>
      <NoticeHost />
    </>,
  );
}

/**
 * A sheet can open on top of another, so the last dialog is searched. The exact match keeps a
 * sentence that merely contains the folder's name from being taken for its row.
 */
const rowOf = (name: string) => page.getByRole('dialog').last().getByText(name, { exact: true });

// Follows both ways through the list. Adding happens at the press of a chip, while removing needs
// a second press.
test('a folder is added, and another one is closed after a question', async () => {
  const host = foldersHost();
  await show(host, (env) => <FoldersSheet env={env} onClose={() => {}} />);
  await expect.element(rowOf('Leases')).toBeVisible();
  await page.getByTestId('my-folders-add').getByRole('button', { name: 'Documents' }).click();
  await expect.element(rowOf('Documents')).toBeVisible();

  await page.getByRole('button', { name: 'Remove Leases' }).click();
  // The first press only opens the question in the row. The list is still empty here, so adding
  // Documents has left no entry in calls either, and the later comparison sees the removal alone.
  expect(host.calls).toEqual([]);
  // Without exact, 'Remove' would also match the buttons that carry a folder's name, such as
  // 'Remove Offers'.
  await page.getByRole('button', { name: 'Remove', exact: true }).click();
  await expect.element(rowOf('Leases')).not.toBeInTheDocument();
  expect(host.calls).toEqual([['removeFolder', '/home/ada/Documents/Leases']]);
  // The pressed button goes away together with its row, which would drop the focus to the body.
  // FolderRow's remove then focuses the list, so the keyboard stays inside the dialog.
  expect(document.activeElement?.closest('[role="dialog"]')).not.toBeNull();
});

test('the list says who can ask for what, and what goes without a question', async () => {
  await show(foldersHost(), (env) => <FoldersSheet env={env} onClose={() => {}} />);
  const row = page.getByTestId('my-folders').getByText('Harbour Studio can ask · Files go without asking you');
  await expect.element(row).toBeVisible();
  // The sentence must stand in one row only: the other sample folders have another audience or
  // another way of sending, and their rows have to say so.
  expect(row.elements()).toHaveLength(1);
  // One pattern runs over the whole text of the block, so it also checks the order: the entry for
  // Offers and Plans comes before the one for Leases, with anything in between.
  await expect
    .element(page.getByTestId('folders-askers'))
    .toMatchTextContent(/for Offers and Plans · Some of its people.*for Leases · Some files go without/);
});

test('a folder that cannot be closed stays, and says so', async () => {
  // The second argument replaces methods of the host. This removal always rejects, so the test
  // reaches the notice and can check that the row is still there after it.
  const host = foldersHost({}, { removeFolder: () => Promise.reject(new Error('no')) });
  await show(host, (env) => <FoldersSheet env={env} onClose={() => {}} />);
  await page.getByRole('button', { name: 'Remove Offers' }).click();
  await page.getByRole('button', { name: 'Remove', exact: true }).click();
  await expect.element(page.getByText('Offers couldn’t be removed. Try again.')).toBeVisible();
  await expect.element(rowOf('Offers')).toBeVisible();
});

test('the team is let in and out, and what it would get can be tried', async () => {
  const host = foldersHost();
  await show(host, (env) => <ShareSheet env={env} onClose={() => {}} />);
  await expect.element(page.getByRole('switch', { name: /of Offers/ })).toHaveAttribute('aria-checked', 'true');
  // The switch is on, so this press turns it off. The change carries autoTeams alone: the team no
  // longer gets files without a question, and who may ask is not part of the call.
  await page.getByRole('switch', { name: /of Offers/ }).click();
  await expect.poll(() => host.calls.at(-1)).toEqual(['updateFolder', '/home/ada/Offers', { autoTeams: [] }]);

  const share = page.getByRole('button', { name: 'Share with Harbour Studio' });
  // Two buttons have this name at first, and the last belongs to Photos, a folder that is only
  // suggested. That is why the call is shareSuggestedFolder and not updateFolder.
  await share.last().click();
  await expect
    .poll(() => host.calls.at(-1))
    .toEqual(['shareSuggestedFolder', '/home/ada/Photos', { workspaceIds: [WORKSPACE] }]);
  // Waits until the button for Photos is gone. The next click goes through the same locator, which
  // must match a single element by then, the one for Diary.
  await expect.poll(() => share.elements()).toHaveLength(1);
  await share.click();
  // Diary goes through updateFolder, and mode 'ask' is sent along with the team. A rule whose mode
  // stayed 'never' would not count as shared in myFolderRows, whatever teams it lists.
  await expect
    .poll(() => host.calls.at(-1))
    .toEqual(['updateFolder', '/home/ada/Diary', { workspaceIds: [WORKSPACE], mode: 'ask' }]);

  await page.getByRole('textbox').fill('lease');
  await expect.element(page.getByText('Anybody at Harbour Studio would get it at once')).toBeVisible();
});

// Closing a folder and undoing that touch two things: the folder's own record, and the rules that
// name the folder. The test changes a rule by hand in between, so that Undo has something to
// restore in both.
test('a folder is closed to the team with one press, and opened again as it was', async () => {
  // Another folder has its name, too.
  const inRules = 'ada/Offers';
  // Rules refer to a folder by a name and not by its path, so the path has to be tied to the name
  // that the rule below uses.
  setRulesNames({ folderPaths: [{ path: '/home/ada/Offers', name: inRules, teams: [], mode: 'ask' }] });
  const engine = createFakeEngine({ seed: 'full' });
  // The first rule is made to be about this folder before any client lists the rules, so that
  // before already includes it in its changed form.
  engine.state.rules[0]!.what.folders = [inRules];
  allowSampleRules(() => engine);
  // Names and engine are set through module functions and outlive the test. Clearing localStorage
  // would not reset them, so they are put back even when the test fails.
  onTestFinished(() => {
    setRulesNames({});
    allowSampleRules(null);
  });
  const client = rulesClient();
  // The ids of the rules that are switched on, in the order of the list. Comparing two such lists
  // shows at once a rule that was lost and one that was wrongly switched on.
  const onOnes = async () => (await client.list()).flatMap(({ id, on }) => (on ? [id] : []));
  const before = await onOnes();
  const host = foldersHost();
  await show(host, (env) => <ShareSheet env={env} onClose={() => {}} />);
  const close = page.getByRole('button', { name: 'Stop sharing Offers with Harbour Studio' });
  await close.click();
  await expect.element(page.getByText('Harbour Studio can’t ask for Offers any more')).toBeVisible();
  await expect.element(close).not.toBeInTheDocument();
  // The record stays, with an empty list of teams. Empty and missing differ: whoOf takes a missing
  // workspaceIds to mean every team, so removing the field would open the folder instead of
  // closing it.
  expect(host.script.folders[0]).toMatchObject({ workspaceIds: [] });
  expect(document.activeElement?.closest('[role="dialog"]')).not.toBeNull();
  // As the computer does with a rule for a folder that nobody can ask for any more.
  await client.update(before[0]!, { on: false });
  // At once: a busy machine may need longer for a press than the notice stays.
  (page.getByRole('button', { name: 'Undo' }).element() as HTMLElement).click();
  await expect.element(close).toBeVisible();
  // Undo must bring back more than the right to ask. Had autoTeams been dropped, the team would be
  // asked about again where its files went by themselves before.
  await expect
    .poll(() => host.script.folders[0])
    .toMatchObject({ workspaceIds: [WORKSPACE], autoTeams: [WORKSPACE], mode: 'ask' });
  // The rule that was switched off by hand is on again, and no other rule has changed.
  await expect.poll(onOnes).toEqual(before);
});

test('a folder says that somebody who could ask has left', async () => {
  // The id 'gone' matches nobody in the scripted team, while 'ben' does. One unknown id among
  // known ones is enough for the sentence.
  const host = foldersHost({ folders: [sampleFolder('Offers', { audience: { people: ['ben', 'gone'] } })] });
  await show(host, (env) => <ShareSheet env={env} onClose={() => {}} />);
  await page.getByRole('button', { name: 'Change who can ask for Offers' }).click();
  await expect.element(page.getByText(/^Somebody who could ask has left/)).toBeVisible();
});

// An audience is either 'team' or a list of people, so a choice of some people with nobody ticked
// must not be saved. The test covers the disabled button first, then a valid choice, then the way
// back to not sharing.
test('some people can ask: never nobody, which would mean everybody', async () => {
  const host = foldersHost({ folders: [sampleFolder('Offers')] });
  await show(host, (env) => <ShareSheet env={env} onClose={() => {}} />);
  await page.getByRole('button', { name: 'Change who can ask for Offers' }).click();
  const save = page.getByTestId('who-save');
  await page.getByRole('radio', { name: 'Some people' }).click();
  await expect.element(save).toBeDisabled();
  await page.getByRole('checkbox', { name: /^Ben/ }).click();
  await expect
    .element(
      page.getByText(
        'Ben can ask for its files. You’re asked before anything goes, unless one of your rules sends it.',
      ),
    )
    .toBeVisible();
  await save.click();
  // Comparing the whole list proves that a single call carries both the people and the team, and
  // that ticking Ben alone sent nothing.
  await expect
    .poll(() => host.calls)
    .toEqual([
      ['updateFolder', '/home/ada/Offers', { audience: { people: ['ben'] }, workspaceIds: [WORKSPACE] }],
    ]);
  await expect.element(page.getByTestId('who-can-ask')).not.toBeInTheDocument();

  await page.getByRole('button', { name: 'Change who can ask for Offers' }).click();
  await page.getByRole('button', { name: 'Stop sharing' }).click();
  await expect.element(page.getByText('Offers isn’t shared any more')).toBeVisible();
  await userEvent.keyboard('{Escape}');
});

test('in a person’s thread, what that person can’t ask for is named', async () => {
  // Offers has no audience of its own here and Leases names Chiara only, so for Ben just Leases
  // may appear in the sentence.
  const host = foldersHost({
    folders: [sampleFolder('Offers'), sampleFolder('Leases', { audience: { people: ['chiara'] } })],
  });
  await show(host, (env) => <ShareSheet env={env} isTheirs onClose={() => {}} />, 'person:ben');
  await expect.element(page.getByText('Ben can’t ask for Leases.')).toBeVisible();
});

test('from elsewhere than its header, a thread’s sheet is about the team', async () => {
  const folders = [sampleFolder('Leases', { audience: { people: ['chiara'] } })];
  // The thread is Ben's, but isTheirs is not set. That flag, and not the thread, decides whether
  // the sheet speaks of the person or of the team.
  await show(foldersHost({ folders }), (env) => <ShareSheet env={env} onClose={() => {}} />, 'person:ben');
  await expect.element(page.getByText('What Harbour Studio can ask for')).toBeVisible();
  await expect.element(page.getByText('Only Chiara can ask')).toBeVisible();
});

test('a firm is let into one folder, and offered no switch of the team’s', async () => {
  const firm: Connection = {
    id: 'c1',
    side: 'client',
    status: 'ACTIVE',
    firm: { name: 'Okafor Law' },
  } as Connection;
  // Offers already has the firm and Plans doesn't, so exactly one button offers to share, and the
  // one expected call is about Plans.
  const folders = [sampleFolder('Offers', { connectionIds: ['c1'] }), sampleFolder('Plans')];
  const host = foldersHost({ folders });
  await show(host, (env) => <ShareSheet env={env} isTheirs onClose={() => {}} />, 'conn:c1', {
    ...NO_CONNECTIONS,
    available: true,
    list: [firm],
  });
  await expect.element(page.getByText('What Okafor Law can ask for')).toBeVisible();
  await expect.element(page.getByText(/^Okafor Law can ask for files in these folders/)).toBeVisible();
  // The switches decide whether files go to the team without a question, so none may be drawn when
  // the sheet is about a firm.
  expect(page.getByRole('switch').elements()).toEqual([]);
  await page.getByRole('button', { name: 'Share with Okafor Law' }).click();
  await expect.poll(() => host.calls).toEqual([['updateFolder', '/home/ada/Plans', { connectionIds: ['c1'] }]]);
});

test('where no folders are shared, the sheet leads to the computer', async () => {
  // With shareFolders off the sheet lists no folders and shows the way to the desktop app instead.
  const caps = { shareFolders: false, searchesHere: false, savesToDisk: false, startAtLogin: false };
  await show(foldersHost({}, { caps }), (env) => <ShareSheet env={env} onClose={() => {}} />);
  await expect.element(page.getByText(/Folders are shared on the computer/)).toBeVisible();
  await expect.element(page.getByRole('link', { name: /Get Tiravel for Linux/ })).toBeVisible();
});

test('a thread says above what its person can ask for', async () => {
  const host = foldersHost({
    folders: [sampleFolder('Offers'), sampleFolder('Leases'), sampleFolder('Plans')],
  });
  // With three folders the header names two and counts the rest, hence 'Offers, Leases and 1
  // more'.
  await show(host, (env) => <ThreadHeader env={env} onPerson={() => {}} />, 'person:ben');
  await expect.element(page.getByText(/Can ask you for Offers, Leases and 1 more/)).toBeVisible();
  // The folders change by an event after the header has been drawn. It has to follow the state by
  // itself, since nothing renders it anew from here.
  host.tell({ type: 'folders', folders: [] });
  await expect.element(page.getByText('Ben can’t ask you yet')).toBeVisible();
});

// The row begins at 1000 in a log 132 px high. At 60 px it fits: a scrollTop of 940 shows 940 to
// 1072, which is 12 px past its end at 1060. At 400 px it can't fit, so 988 puts its beginning 12
// px below the upper edge. The tall block after the row leaves room to scroll in both cases.
test.each([
  [60, 940, 'in sight as a whole'],
  [400, 988, 'from its beginning'],
])('a row %d px high that comes is shown %s', async (height, top) => {
  await render(
    <div data-testid="log" style={{ height: 132, overflow: 'auto', position: 'relative' }}>
      <div style={{ height: 1000 }} />
      <div data-k="lease 1" style={{ height }} />
      <div style={{ height: 1000 }} />
    </div>,
  );
  const log = page.getByTestId('log').element() as HTMLElement;
  follow(log, 'lease 1', false);
  expect(log.scrollTop).toBe(top);
});

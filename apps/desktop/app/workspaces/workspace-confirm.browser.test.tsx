// Choosing the workspace for something new.
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import '../core/kit/look.css';
import type { WorkspaceSummary } from '../core/workspace/active-workspace.ts';
import { recordFlowAction } from '../create/run-log/run-log.ts';
import { WorkspaceConfirmOverlay } from './workspace-confirm-overlay.tsx';

// Replaces the run log for the whole module graph, so the overlay's own import is the same mock
// that `picks` reads. vi.mock is hoisted above the imports, which is why it works from here.
vi.mock('../create/run-log/run-log.ts', () => ({ recordFlowAction: vi.fn() }));

const workspace = (name: string, kind: WorkspaceSummary['kind'], slug = name.toLowerCase()) =>
  ({ id: `ws-${name}`, name, kind, slug, color: '' }) as WorkspaceSummary;
const OWN = workspace('Ada', 'PERSONAL');
const QUAY = workspace('Quay', 'STANDARD');
const ZOO = workspace('Zoo', 'STANDARD', '');
const host = { onConfirm: vi.fn(), onCancel: vi.fn() };
/**
 * Read anew at each call, in document order, so it shows the rows as they stand at that moment.
 */
const rows = () => page.getByRole('radio').elements() as HTMLElement[];
/**
 * Matches only the start of the accessible name, because a row's name may go on after the
 * workspace's own.
 */
const row = (name: string) => page.getByRole('radio', { name: new RegExp(`^${name}`) });
/**
 * Cuts each noted action down to its name and the personal flag: choosing Ada gives
 * ['workspace_select', true], choosing Quay gives false.
 */
const picks = () =>
  vi.mocked(recordFlowAction).mock.calls.map(([action, detail]) => [action, detail?.personal]);

// Zoo is handed over last but is the active one, so a list that merely kept the given order would
// fail the first test.
beforeEach(() =>
  render(<WorkspaceConfirmOverlay workspaces={[QUAY, OWN, ZOO]} activeWorkspaceId={ZOO.id} {...host} />),
);
// `host` and the run-log mock are shared by all the tests. Without clearing their calls, a
// confirmation from one test would be counted in the next.
afterEach(async () => {
  await cleanup();
  vi.clearAllMocks();
});

test('the open workspace comes first and is chosen; each says whether others are in it', () => {
  const facts = rows().map((one) => [
    one.dataset.wsId,
    one.ariaChecked,
    one.querySelector<HTMLElement>('[data-meta]')!.dataset.meta,
  ]);
  expect(facts).toEqual([
    ['ws-Zoo', 'true', 'Shared'],
    ['ws-Ada', 'false', 'Private · @ada'],
    ['ws-Quay', 'false', 'Shared · @quay'],
  ]);
});

test('a press chooses and a second one on the same row notes nothing; a double press confirms', async () => {
  await userEvent.click(row('Zoo'));
  await userEvent.click(row('Ada'));
  // Pressed as a separate click, not as half of a double one, so it must neither confirm nor note
  // the choice again.
  await userEvent.click(row('Ada'));
  // Three clicks leave one entry: Zoo was chosen from the start, the first press on Ada is noted,
  // the second changes nothing.
  expect(picks()).toEqual([['workspace_select', true]]);
  expect(host.onConfirm).not.toHaveBeenCalled();
  await userEvent.dblClick(row('Quay'));
  expect(host.onConfirm.mock.calls).toEqual([[QUAY]]);
  // Drops Ada's entry from before. The two presses of the double click on Quay add one entry
  // between them.
  expect(picks().slice(1)).toEqual([['workspace_select', false]]);
});

test('the keyboard chooses, confirms and cancels', async () => {
  await expect.element(row('Zoo')).toHaveFocus();
  // Zoo is the first row, so going up wraps round to the last, Quay.
  await userEvent.keyboard('{ArrowUp}');
  await expect.element(row('Quay')).toHaveFocus();
  // Two stops lead from the chosen row to the control that confirms. Another focusable element in
  // between would change the count.
  await userEvent.keyboard('{Tab}{Tab}{Enter}');
  expect(host.onConfirm.mock.calls).toEqual([[QUAY]]);
  // `onConfirm` is a mock that closes nothing, so the overlay is still there to hear Escape.
  await userEvent.keyboard('{Escape}');
  expect(host.onCancel).toHaveBeenCalledOnce();
});

// The dialogs that make a folder, worked with mouse and keyboard.
import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import '../../../core/kit/look.css';
import { ChatSaveDialog } from './chat-save-dialog.tsx';
import { HelpEntry } from './help-entry.tsx';
import { NewFolderDialog } from './new-folder-dialog.tsx';
import { withPending } from './place-name.ts';
import { ReadOnlyBanner } from './read-only-banner.tsx';
import type { AccessScope } from './scope-rows.tsx';

// Each test mounts its own dialog, and test ids repeat between tests, so the old tree has to be
// gone before the next render. Storage is emptied and `vi.unstubAllGlobals` takes back the stubbed
// `veskarune` global, so neither reaches a later test.
afterEach(async () => {
  await cleanup();
  localStorage.clear();
  vi.unstubAllGlobals();
});

/**
 * Two levels below the workspace root `ws`, which is no node itself. The tests share this one
 * constant, so it must not be changed in place.
 */
const tree = [{ path: 'ws/Trips', name: 'Trips', children: [{ path: 'ws/Trips/Rome', name: 'Rome' }] }];

/**
 * `more` is spread last and so overrides any default above it. The result of `render` is handed on
 * without being awaited, so each caller awaits `screen` before using it.
 */
const dialog = (more: object) => {
  const onSubmit = vi.fn();
  const props = {
    targetFolder: 'ws',
    workspaceKind: 'STANDARD',
    workspaceRootLabel: 'Team',
    workspaceSlug: 'ws',
    availableFolderTree: tree,
    onClose() {},
    onSubmit,
    ...more,
  };
  return { onSubmit, screen: render(<NewFolderDialog {...props} />) };
};

// Each row gives the workspace kind, the scope of the parent and the scope expected. A parent's
// scope is taken over in a STANDARD workspace, while PERSONAL gives PRIVATE even below an OPEN
// parent.
test.each<[string, AccessScope | null, AccessScope]>([
  ['STANDARD', null, 'OPEN'],
  ['STANDARD', 'PRIVATE', 'PRIVATE'],
  ['STANDARD', 'OPEN', 'OPEN'],
  ['PERSONAL', 'OPEN', 'PRIVATE'],
])(
  'in a %s workspace, inside a folder of scope %s, a new folder is %s',
  async (workspaceKind, parent, scope) => {
    const { onSubmit, screen } = dialog({ workspaceKind, parentAccessScope: parent });
    const page = await screen;
    await page.getByLabelText('Name').fill('  Plans ');
    // Only the first row gets here, as it has no parent scope to take over. The click puts the
    // focus on the PRIVATE option, and the arrow key then moves the choice to OPEN.
    if (workspaceKind === 'STANDARD' && !parent) {
      await page.getByTestId('scope-PRIVATE').click();
      await userEvent.keyboard('{ArrowDown}');
    }
    await page.getByRole('button', { name: 'Create folder' }).click();
    // The typed `  Plans ` arrives trimmed. The last argument is the place, undefined as long as
    // the person keeps the one the dialog began with.
    expect(onSubmit).toHaveBeenCalledExactlyOnceWith('Plans', undefined, 'blank', scope, undefined);
  },
);

test('Enter makes the folder also from the choice of who sees it', async () => {
  const { onSubmit, screen } = dialog({ initialName: 'Plans' });
  await (await screen).getByTestId('scope-PRIVATE').click();
  // Any arrow goes to the other of the two options, so up from PRIVATE ends on OPEN. The focus
  // moves along, which is why the following Enter lands on the option that is chosen by then.
  await userEvent.keyboard('{ArrowUp}');
  expect(onSubmit).not.toHaveBeenCalled();
  await userEvent.keyboard('{Enter}');
  expect(onSubmit).toHaveBeenCalledExactlyOnceWith('Plans', undefined, 'blank', 'OPEN', undefined);
});

test('a folder can go to another place than the one that the dialog began with', async () => {
  const { onSubmit, screen } = dialog({ initialName: 'Plans' });
  const page = await screen;
  await page.getByTestId('new-folder-place').click();
  // Keys go to whatever has the focus, so the test waits until the search field has it before it
  // types.
  await expect.poll(() => document.activeElement?.getAttribute('data-testid')).toBe('folder-search');
  // `{Control>}` holds the key down until `{/Control}`, so the first Enter arrives plain and the
  // second with Control.
  await userEvent.keyboard('{Enter}{Control>}{Enter}{/Control}');
  await expect.element(page.getByTestId('new-folder-place')).toHaveTextContent('Trips');
  await page.getByRole('button', { name: 'Create folder' }).click();
  // The scope was not touched and stays PRIVATE, and the fifth argument now carries the chosen
  // path.
  expect(onSubmit.mock.calls[0]).toEqual(['Plans', undefined, 'blank', 'PRIVATE', 'ws/Trips']);
});

test('a folder named while saving is made when the person confirms, and stays offered when it could not be', async () => {
  // The first attempt fails and every later one succeeds. The path in the answer ends in a slash,
  // while `onSave` is expected to get `ws/New` without it.
  const createFolder = vi
    .fn()
    .mockResolvedValueOnce({ success: false, error: 'no' })
    .mockResolvedValue({ success: true, folderPath: 'ws/New/' });
  vi.stubGlobal('veskarune', { createFolder });
  const onSave = vi.fn();
  const page = await render(
    <ChatSaveDialog root="ws" rootLabel="Team" tree={tree} asksScope onClose={() => {}} onSave={onSave} />,
  );
  await page.getByTestId('folder-search').fill('New');
  await page.getByTestId('make-folder').click();
  // Naming the folder makes nothing yet; the call comes only after `pick-folder` is pressed.
  expect(createFolder).not.toHaveBeenCalled();
  await page.getByTestId('scope-OPEN').click();
  await page.getByTestId('pick-folder').click();
  await vi.waitFor(() => expect(createFolder).toHaveBeenCalledOnce());
  expect(onSave).not.toHaveBeenCalled();
  // The same button is pressed again without typing the name anew, which works only if the pending
  // folder and its OPEN scope outlived the failure.
  await page.getByTestId('pick-folder').click();
  await vi.waitFor(() => expect(onSave).toHaveBeenCalledExactlyOnceWith('ws/New'));
  expect(createFolder).toHaveBeenLastCalledWith('ws', 'New', { accessScope: 'OPEN' });
});

test('a pending folder stands first in its parent, and nowhere without one', () => {
  const pending = (parent: string) => ({ path: `${parent}/New`, name: 'New', parent });
  expect(withPending(tree, 'ws', pending('ws'))[0]).toEqual({ path: 'ws/New', name: 'New', pending: true });
  // Rome has no children of its own, so the pending folder is the only one there.
  expect(withPending(tree, 'ws', pending('ws/Trips/Rome'))[0]!.children![0]!.children).toHaveLength(1);
  // A parent that is not in the tree leaves the content equal, but the nodes are rebuilt on the
  // way, hence `toEqual`. With nothing pending, the very same array comes back, hence `toBe`
  // below.
  expect(withPending(tree, 'ws', pending('ws/Gone'))).toEqual(tree);
  expect(withPending(tree, 'ws', null)).toBe(tree);
});

test('only who may look and not write is told so; help opens in the application unless a key is held', async () => {
  const onOpenHelp = vi.fn();
  const page = await render(
    <>
      <ReadOnlyBanner artifact={{ permissions: { write: false }, effectiveRole: null }} />
      <ReadOnlyBanner artifact={{ permissions: { write: true }, effectiveRole: 'VIEWER' }} />
      <ReadOnlyBanner artifact={{ permissions: {}, effectiveRole: 'VIEWER' }} reason="archived" />
      <HelpEntry onOpenHelp={onOpenHelp} />
    </>,
  );
  // Of the three banners, the first has no role and the second may write, so both render nothing.
  // The third shows because a missing `write` does not count as permission.
  expect(
    page
      .getByRole('status')
      .elements()
      .map((element) => element.textContent),
  ).toEqual(['View-only access — archived']);
  const help = page.getByRole('link').element() as HTMLAnchorElement;
  const press = (ctrlKey: boolean) => {
    const click = new MouseEvent('click', { bubbles: true, cancelable: true, ctrlKey });
    // Keeps the link from leading the test page away. A bubbling click reaches `window` after the
    // handlers of the component, so these still see the event as it was sent, and `once` removes
    // the listener after that click.
    window.addEventListener('click', (event) => event.preventDefault(), { once: true });
    help.dispatchEvent(click);
  };
  press(true);
  expect(onOpenHelp).not.toHaveBeenCalled();
  press(false);
  expect(onOpenHelp).toHaveBeenCalledOnce();
});

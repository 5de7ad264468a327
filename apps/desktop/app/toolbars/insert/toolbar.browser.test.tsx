import { afterEach, expect, test, vi } from 'vitest';
import { cleanup, render } from 'vitest-browser-react';
import type { MenuDoors } from '../../editor/menus/document-menus.ts';
import { openMenus } from '../../editor/menus/open-menus.ts';
import { DatasetMenu } from './dataset-menu.tsx';
import { Toolbar } from './toolbar.tsx';

afterEach(async () => {
  await cleanup();
  openMenus.set(null);
});

test('keys pressed before the palette has its field are the field’s, Enter, too', async () => {
  const onToolbarAction = vi.fn();
  const act = (command: string, value?: string) => onToolbarAction({ command, value });
  openMenus.set({
    doors: { kind: 'doc', dialogs: [] as readonly string[] } as MenuDoors,
    canEdit: true,
    deps: { act, setup: () => {}, openTools: () => {} },
  });
  const screen = await render(
    <Toolbar
      canEdit
      isDocShell
      insertEnabled
      editActive
      isTouchDevice={false}
      mobileEditingEngaged={false}
      previewMode={false}
      onToolbarAction={onToolbarAction}
      onTogglePreview={() => {}}
    />,
  );
  const button = screen.getByTestId('toolbar-insert').element() as HTMLElement;
  const press = (key: string, repeat = false) => {
    const event = new KeyboardEvent('keydown', { key, repeat, bubbles: true, cancelable: true });
    // What a browser does with Enter on a button.
    if (button.dispatchEvent(event) && key === 'Enter') button.click();
  };
  const palette = () => document.querySelector('[data-testid="toolbar-live-insert-palette"]');
  press('Enter');
  await expect.poll(() => button.getAttribute('aria-expanded')).toBe('true');
  press('Enter', true);
  for (const key of 'bullet') press(key);
  press('Enter');
  await expect.poll(() => onToolbarAction.mock.calls.at(-1)).toEqual([{ command: 'insertUnorderedList' }]);
  await expect.poll(palette).toBeNull();
});

test('who is offline isn’t told that nothing has been collected', async () => {
  const fetching = vi.spyOn(window, 'fetch').mockRejectedValue(new TypeError('offline'));
  const screen = await render(<DatasetMenu t={(key) => key} workspaceId="w" onPick={() => {}} />);
  await expect.element(screen.getByText('toolbar.datasetsUnread')).toBeVisible();
  fetching.mockRestore();
});

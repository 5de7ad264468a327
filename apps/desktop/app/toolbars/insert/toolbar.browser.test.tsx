/*
 * Mounts the real toolbar and checks what reaches the shell through a spy on `onToolbarAction`.
 * The first test types before the palette has loaded, the second follows a toolbar insert out to
 * the menus and back, and the third renders the dataset menu alone with a failing network. The
 * open menus and the installed screens are shared module state, so they are set before rendering
 * and reset afterwards. Most results are polled, since panels load lazily and calls are deferred.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { cleanup, render } from 'vitest-browser-react';
import { installOverlayScreens } from '../../core/overlays/known-screens.ts';
import type { MenuDoors } from '../../editor/menus/document-menus.ts';
import { type MenuItem, runMenuItem, searchMenus } from '../../editor/menus/menu-item.ts';
import { openMenus } from '../../editor/menus/open-menus.ts';
import { useMenuItems } from '../../editor/menus/use-menu-items.ts';
import { DatasetMenu } from './dataset-menu.tsx';
import { Toolbar } from './toolbar.tsx';

// Components unmount first, so none is still subscribed when the store is emptied.
afterEach(async () => {
  await cleanup();
  openMenus.set(null);
});

const page = {
  canEdit: true,
  isDocShell: true,
  insertEnabled: true,
  editActive: true,
  isTouchDevice: false,
  mobileEditingEngaged: false,
  previewMode: false,
  onTogglePreview() {},
};

test('keys pressed before the palette has its field are the field’s, Enter, too', async () => {
  const onToolbarAction = vi.fn();
  // Feeds the same spy, so a command is seen whether it goes through the menus or through the
  // toolbar.
  const act = (command: string, value?: string) => onToolbarAction({ command, value });
  openMenus.set({
    doors: { kind: 'doc', dialogs: [] as readonly string[] } as MenuDoors,
    canEdit: true,
    deps: { act, setup: () => {}, openTools: () => {} },
  });
  const screen = await render(<Toolbar {...page} onToolbarAction={onToolbarAction} />);
  const button = screen.getByTestId('toolbar-insert').element() as HTMLElement;
  const press = (key: string, repeat = false) => {
    // Without `cancelable`, the toolbar's preventDefault would have no effect, and the second
    // Enter would click the button and close the palette.
    const event = new KeyboardEvent('keydown', { key, repeat, bubbles: true, cancelable: true });
    // What a browser does with Enter on a button.
    if (button.dispatchEvent(event) && key === 'Enter') button.click();
  };
  const palette = () => document.querySelector('[data-testid="toolbar-live-insert-palette"]');
  press('Enter');
  await expect.poll(() => button.getAttribute('aria-expanded')).toBe('true');
  // The opening key still held down: it must neither close the palette nor choose an entry.
  press('Enter', true);
  for (const key of 'bullet') press(key);
  press('Enter');
  await expect.poll(() => onToolbarAction.mock.calls.at(-1)).toEqual([{ command: 'insertUnorderedList' }]);
  await expect.poll(palette).toBeNull();
});

let inMenus: MenuItem[] = [];
/**
 * Exposes what the hook returns to the test, outside React.
 */
function Menus(): null {
  inMenus = useMenuItems();
  return null;
}

test('what only the toolbar offers is found by the menus, and is done from there', async () => {
  // Bookings are offered only when this screen is installed.
  installOverlayScreens({ bookingDatasetPicker: () => null });
  const onToolbarAction = vi.fn();
  openMenus.set({
    doors: { kind: 'doc', dialogs: [] as readonly string[] } as MenuDoors,
    canEdit: true,
    deps: { act: () => {}, setup: () => {}, openTools: () => {} },
  });
  const screen = await render(
    <>
      <Menus />
      <Toolbar {...page} onToolbarAction={onToolbarAction} />
    </>,
  );
  const found = () => searchMenus(inMenus, 'appointment')[0];
  await expect.poll(() => found()?.label).toBe('Bookings');
  runMenuItem(found()!, openMenus.get()!.deps);
  // The menus' own `act` does nothing here, so this action can only have come through the toolbar.
  await expect.poll(() => onToolbarAction.mock.calls).toEqual([[{ command: 'insertBookingWidget' }]]);
  // Rendering without the toolbar unmounts it, which must withdraw its entries.
  await screen.rerender(<Menus />);
  await expect.poll(found).toBeUndefined();
  installOverlayScreens({});
});

test('who is offline isn’t told that nothing has been collected', async () => {
  const fetching = vi.spyOn(window, 'fetch').mockRejectedValue(new TypeError('offline'));
  // `t` returns the key itself, so the text looked for is the key.
  const screen = await render(<DatasetMenu t={(key) => key} workspaceId="w" onPick={() => {}} />);
  await expect.element(screen.getByText('toolbar.datasetsUnread')).toBeVisible();
  fetching.mockRestore();
});

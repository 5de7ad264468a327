// The menu over a sheet's cells, and bottom sheets that a finger drags away.
import { useRef } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { cleanup, render } from 'vitest-browser-react';
import { currentNotices } from '../../core/kit/notices/notices.ts';
import { useSheetDrag } from './sheet-drag.ts';
import { SheetContextMenu } from './sheet-menu.tsx';

// Unmounting comes first, so no menu or sheet is still on screen when the clipboard spies give way
// to the real methods.
afterEach(async () => {
  await cleanup();
  vi.restoreAllMocks();
});

/**
 * Shared by all the menu tests, so calls from one test could count in the next. Tests that look at
 * these calls clear them first.
 */
const onAction = vi.fn();
const onClose = vi.fn();

/**
 * Puts the fake clipboard in place before the menu is drawn, then clicks Paste. It returns after
 * the click and not after the clipboard was read, so callers wait for the outcome themselves.
 */
async function paste(read: () => Promise<string>) {
  vi.clearAllMocks();
  vi.spyOn(navigator.clipboard, 'readText').mockImplementation(read);
  const screen = await render(
    <SheetContextMenu
      cell={{ cellSelector: 'td.a', spanRows: 1, spanCols: 1 }}
      at={{ x: 20, y: 20 }}
      onAction={onAction}
      onClose={onClose}
    />,
  );
  await screen.getByRole('menuitem', { name: 'Paste' }).click();
}

test('pasting fills the grid from the cell of the menu', async () => {
  await paste(async () => '1\t2');
  await vi.waitFor(() =>
    expect(onAction).toHaveBeenCalledWith({ command: 'gridPasteText', value: '1\t2', target: 'td.a' }),
  );
  expect(onClose).toHaveBeenCalled();
});

test('a clipboard that cannot be read closes the menu and names the keys', async () => {
  await paste(() => Promise.reject(new DOMException('no', 'NotAllowedError')));
  // Either spelling of the shortcut passes, since the browser may run on a Mac or elsewhere.
  await expect.poll(() => currentNotices().toasts[0]?.message).toMatch(/Press (Ctrl\+|⌘)V/);
  expect(onClose).toHaveBeenCalled();
  expect(onAction).not.toHaveBeenCalled();
});

test.each([
  ['Copy', 'gridCopy'],
  ['Cut', 'gridCut'],
])('what was taken in the menu by "%s" is what is pasted next', async (name, command) => {
  vi.clearAllMocks();
  const write = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue();
  const cell = { cellSelector: 'td.a', spanRows: 1, spanCols: 2, gridText: '1\t2' };
  const screen = await render(
    <SheetContextMenu cell={cell} at={{ x: 20, y: 20 }} onAction={onAction} onClose={onClose} />,
  );
  await screen.getByRole('menuitem', { name }).click();
  expect(write).toHaveBeenCalledWith('1\t2');
  // The action carries the command alone: a value or a target beside it would fail here.
  expect(onAction).toHaveBeenCalledWith({ command });
  // Empty cells take nothing off the clipboard.
  await screen.rerender(
    <SheetContextMenu
      cell={{ ...cell, gridText: '\t' }}
      at={{ x: 20, y: 20 }}
      onAction={onAction}
      onClose={onClose}
    />,
  );
  await screen.getByRole('menuitem', { name }).click();
  // Counts both clicks. The first wrote '1\t2'; the second, over two empty cells, must not write a
  // lone tab over it.
  expect(write).toHaveBeenCalledOnce();
});

test('a filter can be taken off a column that holds a single value now', async () => {
  vi.clearAllMocks();
  const cell = { cellSelector: 'td.a', spanRows: 1, spanCols: 1 };
  const filtered = { ...cell, gridColumnChoices: ['x'], gridFilterOnThisCol: ['x'] };
  const screen = await render(
    <SheetContextMenu cell={filtered} at={{ x: 20, y: 20 }} onAction={onAction} onClose={onClose} />,
  );
  await screen.getByRole('menuitemcheckbox', { name: 'x' }).click();
  // Taking 'x' from the kept ['x'] leaves an empty list, which is joined to ''. With one choice in
  // the column the menu must still show the filter, or it could not be ended here.
  expect(onAction).toHaveBeenCalledWith({ command: 'gridFilter', value: '', target: 'td.a' });
});

test('only the kept values of a filter have a tick to be seen', async () => {
  const cell = { cellSelector: 'td.a', spanRows: 1, spanCols: 1 };
  const filtered = { ...cell, gridColumnChoices: ['x', 'y'], gridFilterOnThisCol: ['x'] };
  const screen = await render(
    <SheetContextMenu cell={filtered} at={{ x: 20, y: 20 }} onAction={onAction} onClose={onClose} />,
  );
  // Reads how far the stroke of the tick is shifted along its own path: 0px shows the line, 1px
  // leaves it out.
  const lineLeftOut = (name: string) => {
    const line = screen.getByRole('menuitemcheckbox', { name }).element().querySelector('path')!;
    return getComputedStyle(line).strokeDashoffset;
  };
  await expect.poll(() => [lineLeftOut('x'), lineLeftOut('y')]).toEqual(['0px', '1px']);
});

function Sheet({ onDismiss }: { onDismiss(): void }) {
  const sheet = useRef<HTMLDivElement>(null);
  const drag = useSheetDrag(sheet, true, onDismiss);
  return (
    <div ref={sheet} {...drag} style={{ height: 200 }} data-testid="sheet">
      <button type="button">Inside</button>
    </div>
  );
}

/** Presses on an element and moves the finger to each height in turn, 100 ms apart. */
async function drag(from: string, heights: number[], pointerId = 1) {
  const onDismiss = vi.fn();
  const screen = await render(<Sheet onDismiss={onDismiss} />);
  const sheet = screen.getByTestId('sheet').element() as HTMLElement;
  const target = from === 'sheet' ? sheet : screen.getByText(from).element();
  // Goes up before each event: with two moves the press is at 100, the moves at 200 and 300, the
  // release at 400.
  let time = 0;
  // The press and the release keep pointer 1. Only the moves take the `pointerId` of the caller,
  // which is how a second finger is played.
  const send = (type: string, clientY: number, id = 1) => {
    const event = new PointerEvent(type, { pointerId: id, clientY, bubbles: true });
    // The browser sets `timeStamp` itself and an event cannot be given one, so a property of its
    // own covers it. Otherwise all events would come almost at once and the speed of the drag
    // would depend on the machine.
    Object.defineProperty(event, 'timeStamp', { value: (time += 100) });
    target.dispatchEvent(event);
  };
  send('pointerdown', 0);
  for (const height of heights) send('pointermove', height, pointerId);
  // Read before the release, because letting go may change the transform: a sheet that springs
  // back has none.
  const moved = sheet.style.transform;
  // Lets go at the last height, so the release adds no way of its own. `heights` must not be
  // empty.
  send('pointerup', heights.at(-1)!);
  return { onDismiss, moved, sheet };
}

test('a sheet follows the finger, and leaves when it is let go far down', async () => {
  const { onDismiss, moved } = await drag('sheet', [40, 120]);
  expect(moved).toBe('translateY(120px)');
  await vi.waitFor(() => expect(onDismiss).toHaveBeenCalledOnce());
});

test('let go early it springs back', async () => {
  const { onDismiss, sheet } = await drag('sheet', [20, 30]);
  expect(sheet.style.transform).toBe('');
  expect(sheet).toHaveAttribute('data-springback');
  // Leaving may come some time after the release, as the test above waits for it. A check made at
  // once would pass even if the sheet left later.
  await new Promise((resolve) => setTimeout(resolve, 250));
  expect(onDismiss).not.toHaveBeenCalled();
});

test('a press on a button and a second finger do not move it', async () => {
  expect((await drag('Inside', [90])).moved).toBe('');
  // Without this a second sheet would stand beside the first, and the test id would match both.
  await cleanup();
  expect((await drag('sheet', [90], 2)).moved).toBe('');
});

/*
 * Mounts a PageDesk around a small sheet and checks what passes between the shell, the keyboard
 * and the page's frame. No page runs in that frame: a test that needs one appends an empty iframe
 * and registers it through setEditorFrame with a `send` of its own, and takeFrameReport plays the
 * part of the page that reports back. What the shell asks for is read from `send`, onAction or
 * onExport, and the rest from the rail, the fields and document.activeElement. The registered
 * frame is shared state outside React, so it is reset after each test.
 */
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import type { ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { goBackTo, keyboardPlace } from '../../core/kit/dialogs/keyboard-place.ts';
import { PageSkeleton } from '../frame/document-frame-pane.tsx';
import { type FrameTarget, setEditorFrame } from '../frame/frame-target.ts';
import { openMenus } from '../menus/open-menus.ts';
import { takeFrameReport } from '../reports/frame-reports.ts';
import { ComingPage, PageDesk, type PageDeskProps } from './page-desk.tsx';

afterEach(() => {
  setEditorFrame(null);
  cleanup();
});

/**
 * Two tabs, so index 0 is Rooms and index 1 is Food; the tests press the rail's buttons by these
 * titles.
 */
const SHEET = `<article data-lx-visual="sheet@v1" data-lx-sheet>${['Rooms', 'Food']
  .map((title) => `<section data-lx-sheet-tab data-lx-sheet-tab-title="${title}"><table></table></section>`)
  .join('')}</article>`;

const renderDesk = (onAction: (action: ToolbarAction) => void) => render(desk(onAction));

/**
 * `isRead` turns off canEdit and turns on isPreview together, which leaves the desk without rail,
 * find bar and menus. Without `onExport`, the desk doesn't take Ctrl+P.
 */
function desk(onAction: (action: ToolbarAction) => void, isRead = false, onExport?: PageDeskProps['onExport']) {
  const nothing = () => {};
  return (
    <PageDesk
      readText={() => SHEET}
      readSource={() => SHEET}
      readFolders={async () => []}
      version={0}
      filePath={'Budget.html'}
      canEdit={!isRead}
      onAction={onAction}
      isPreview={isRead}
      isSource={false}
      onSource={nothing}
      onOpenFile={nothing}
      onPreview={nothing}
      onExport={onExport}
      previewBar={() => null}
    >
      <div className="doc-pane">
        <PageSkeleton />
      </div>
    </PageDesk>
  );
}

test('the shell hears what is chosen in the menus', async () => {
  const onAction = vi.fn();
  await renderDesk(onAction);
  // The desk sets openMenus in an effect, so it can be read only after the render was awaited. A
  // command without a value reaches onAction with no `value` beside it.
  openMenus.get()!.deps.act('insertInput');
  expect(onAction).toHaveBeenCalledExactlyOnceWith({ command: 'insertInput' });
});

test('what is typed right after Ctrl+F is looked for, though the bar is still on its way', async () => {
  await renderDesk(() => {});
  await userEvent.keyboard('{Control>}f{/Control}rent');
  await expect.element(page.getByRole('textbox', { name: 'Find in the page' })).toHaveValue('rent');
});

test.each([false, true])(
  'Ctrl+P leads to a PDF of the page, from beside it and from within; read: %s',
  async (isRead) => {
    const onExport = vi.fn();
    await render(desk(() => {}, isRead, onExport));
    await userEvent.keyboard('{Control>}p{/Control}');
    // No deck:state has been reported, so the tab on stage is still 0.
    await expect.poll(() => onExport.mock.calls).toEqual([[0, 'pdf']]);
    // The same wish from inside the page comes as a report. The desk answers it in the same call,
    // so the count of two needs no polling.
    takeFrameReport('doc:ui', { open: 'print' });
    expect(onExport).toHaveBeenCalledTimes(2);
  },
);

test('a tab that is pressed while its page is loading is shown as soon as the page is there', async () => {
  await page.viewport(1200, 700);
  const heard: unknown[] = [];
  await renderDesk(() => {});
  // No frame is registered yet, so this press reaches no page. The desk keeps it as index 1 until
  // the page reports its tabs.
  await page.getByRole('button', { name: 'Food', exact: true }).click();
  const frame = document.body.appendChild(document.createElement('iframe'));
  const send = (...message: unknown[]) => void heard.push(message);
  setEditorFrame(Object.assign(frame, { isReady: true, send }) as FrameTarget);
  // The first report with tabs marks the page as opened, and only then is the kept press sent
  // again. The report itself names tab 0, so index 1 can come only from the press.
  takeFrameReport('deck:state', { navigator: 'tabs', active: 0 });
  await expect
    .poll(() => heard)
    .toContainEqual(['rail:op', expect.objectContaining({ kind: 'goto', index: 1 })]);
});

test('over a narrow page, the tabs are opened by key and left by Escape, back to the text', async () => {
  await page.viewport(960, 540);
  await renderDesk(() => {});
  const frame = document.body.appendChild(document.createElement('iframe'));
  setEditorFrame(Object.assign(frame, { isReady: true, send: () => {} }) as FrameTarget);
  // Focus and Enter instead of a click, because only a rail that was opened by key takes the
  // keyboard.
  (page.getByTestId('doc-rail-show').element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('button', { name: 'Rooms', exact: true })).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.poll(() => page.getByTestId('doc-tabs-rail').query()).toBeNull();
  expect(document.activeElement).toBe(frame);
  frame.remove();
});

test.each([true, false])(
  'whoever hides the tabs goes on in the page, but on a phone no keys come up over it; phone: %s',
  async (isPhone) => {
    await page.viewport(960, 540);
    await renderDesk(() => {});
    const frame = document.body.appendChild(document.createElement('iframe'));
    onTestFinished(() => frame.remove());
    setEditorFrame(Object.assign(frame, { isReady: true, send: () => {} }) as FrameTarget);
    await page.getByTestId('doc-rail-show').click();
    // The real function is taken before the spy replaces it, or the mock would call itself. It is
    // bound because matchMedia needs its window.
    const ask = window.matchMedia.bind(window);
    const media = vi.spyOn(window, 'matchMedia').mockImplementation((query) => {
      const answer = ask(query);
      // Only questions about the pointer get a made-up answer; those about width stay real, so the
      // layout remains narrow. With isPhone true, "coarse" matches and "fine" doesn't; with false
      // it is the other way round.
      return query.includes('pointer')
        ? Object.defineProperty(answer, 'matches', { value: isPhone === query.includes('coarse') })
        : answer;
    });
    onTestFinished(() => media.mockRestore());
    await page.getByRole('button', { name: 'Hide tabs & outline' }).click();
    await expect.poll(() => page.getByTestId('doc-tabs-rail').query()).toBeNull();
    // On a phone the rail is just hidden and the focus falls to the body with the button that went
    // away. Elsewhere the desk hands the keyboard to the frame.
    expect(document.activeElement).toBe(isPhone ? document.body : frame);
  },
);

test('the editor of a chart closes when another tab of its sheet is opened', async () => {
  await page.viewport(1200, 700);
  await renderDesk(() => {});
  takeFrameReport('deck:state', { navigator: 'tabs', active: 0 });
  const spec = {
    type: 'pie',
    range: 'A1:B2',
    x: 0,
    series: [1],
    headers: true,
    title: 'Costs',
    legend: 'none',
  };
  takeFrameReport('sheet-chart:edit', { selector: '#chart-1', spec, columns: [] });
  const title = page.getByRole('textbox', { name: 'Title' });
  await expect.element(title).toHaveValue('Costs');
  // The same tab reported again must leave the editor open; only the change from 0 to 1 closes it.
  takeFrameReport('deck:state', { navigator: 'tabs', active: 0 });
  await expect.element(title).toBeVisible();
  takeFrameReport('deck:state', { navigator: 'tabs', active: 1 });
  await expect.poll(() => title.query()).toBeNull();
});

test('who only reads a page scrolls it by key again, once a dialog over it has closed', async () => {
  await render(desk(() => {}, true));
  const frame = document.body.appendChild(document.createElement('iframe'));
  setEditorFrame(Object.assign(frame, { isReady: true, send: () => {} }) as FrameTarget);
  frame.focus();
  const before = keyboardPlace();
  const dialog = document.body.appendChild(document.createElement('input'));
  dialog.focus();
  // Removing the focused field drops the focus to the body, so only goBackTo can bring it to the
  // frame again.
  dialog.remove();
  goBackTo(before);
  expect(document.activeElement).toBe(frame);
  frame.remove();
});

test.each([1200, 900])(
  'at %s px the shape of a page that comes stays where it is when its tabs come',
  async (width) => {
    await page.viewport(width, 700);
    const shapeAt = () => document.querySelector('.doc-skeleton-page')!.getBoundingClientRect().left;
    const screen = await render(<ComingPage />);
    const before = shapeAt();
    // Drawn into the same root, the desk takes the place of ComingPage, whose empty room is as
    // wide as the kept rail.
    await screen.rerender(desk(() => {}));
    await expect.poll(shapeAt).toBe(before);
    // A shape at 0 both times would pass the comparison without showing that room was kept beside
    // it.
    expect(before).toBeGreaterThan(0);
  },
);

import { afterEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { type FrameTarget, setEditorFrame } from '../editor/frame/frame-target.ts';
import type { DeskPage } from '../editor/shell-frame/desk-page.ts';
import type { ToolbarShell } from './insert/toolbar.tsx';
import { PageBars } from './page-bars.tsx';

afterEach(async () => {
  setEditorFrame(null);
  await cleanup();
});

test('whoever looks at fonts for selected words keeps the keyboard in the list', async () => {
  const sent: string[] = [];
  const send = (_: string, action?: { command?: string }) => sent.push(action?.command ?? '');
  // A plain iframe with `send` and `isReady` put on it is enough of a frame here; the commands
  // that reach it are gathered in `sent`.
  const frame = Object.assign(document.createElement('iframe'), { send, isReady: true });
  document.body.append(frame);
  setEditorFrame(frame as unknown as FrameTarget);
  await page.viewport(1400, 800);
  await render(
    <PageBars
      page={{ kind: 'doc', canEdit: true, filePath: 'a/b.html' } as DeskPage}
      shell={{ isDocShell: true, insertEnabled: true } as ToolbarShell}
    >
      {null}
    </PageBars>,
  );
  await page.getByTestId('font-picker').click();
  await expect.element(page.getByTestId('font-search')).toHaveFocus();
  await userEvent.keyboard('{ArrowDown}');
  await expect.poll(() => sent).toContain('previewFont');
  // By now the preview has gone out, so focus handed to the page on sending would show up here.
  expect(document.activeElement!.closest('[data-eb-pop]')).not.toBeNull();
  frame.remove();
});

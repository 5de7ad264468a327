/*
 * Runs the overlay in a real browser with `fetch` replaced, and follows one person from a pasted
 * list over a half-typed address to a request that carries everybody. The recorded bodies show who
 * would be mailed, and the notices show when sending was stopped.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { currentNotices, dismissToast } from '../../core/kit/notices/notices.ts';
import { SharePublishedOverlay } from './share-published-overlay.tsx';

afterEach(async () => {
  await cleanup();
  vi.restoreAllMocks();
  // Toasts are kept outside the rendered tree, so `cleanup` doesn't remove them, and a leftover
  // would upset the count of one below.
  for (const { id } of currentNotices().toasts) dismissToast(id);
});

test('the address of a site goes to all that stand there, or to nobody yet', async () => {
  const sent: unknown[] = [];
  vi.spyOn(window, 'fetch').mockImplementation(async (_address, { body } = {}) => {
    sent.push(JSON.parse(await new Response(body).text()).emails);
    return Response.json({ sent: 3 });
  });
  const onClose = vi.fn();
  const folder = { workspace: 'w', folder: 'Fair' };
  const more = { folderName: 'Fair', isDirty: false, onPublishNow() {}, onClose };
  await render(<SharePublishedOverlay folder={folder} {...more} />);
  const field = page.getByLabelText('Email addresses', { exact: true });
  await field.click();
  const clipboardData = new DataTransfer();
  clipboardData.setData('text', 'Ada L. <ada@x.test>, Ben <ben@x.test>');
  field
    .element()
    .dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
  // Two chips stand already, but this text is no address, so the click must end in a toast without
  // a request or a closed dialog.
  await userEvent.keyboard('cleo@x');
  const send = page.getByTestId('send-published');
  await send.click();
  await expect.poll(() => currentNotices().toasts.length).toBe(1);
  expect([sent, onClose.mock.calls]).toEqual([[], []]);
  await expect.element(field).toHaveValue('cleo@x');
  await userEvent.fill(field, 'cleo@x.test');
  await send.click();
  await expect.poll(() => sent).toEqual([['ada@x.test', 'ben@x.test', 'cleo@x.test']]);
});

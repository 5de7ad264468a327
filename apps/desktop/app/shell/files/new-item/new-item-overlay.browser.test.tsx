/*
 * Runs the dialog in a real browser with a fake `onSubmit`, because focus, keys and text that
 * outlives an unmount are what is checked. Both tests share one element and its mocks, and nothing
 * here resets the mocks between them. The first test follows a request through four openings of
 * the dialog; the second checks where typing lands after a template is chosen.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { NewItemOverlay, type NewItemOverlayProps } from './new-item-overlay.tsx';

const onClose = vi.fn();
const onSubmit = vi.fn<NewItemOverlayProps['onSubmit']>();
const dialog = (
  <NewItemOverlay
    type="html"
    initialName="Trip"
    targetFolder="ada"
    workspaceKind="PERSONAL"
    workspaceRootLabel="My Drive"
    workspaceSlug="ada"
    availableFolderTree={[]}
    parentAccessScope={null}
    folderOptions={[{ path: 'ada', label: 'My Drive' }]}
    vyr={{}}
    onClose={onClose}
    onSubmit={onSubmit}
  />
);
const request = page.getByRole('textbox', { name: /Vyr/ });

beforeEach(() => {
  sessionStorage.clear();
});
afterEach(cleanup);

test('a request that was typed is offered again after Escape, until it is sent', async () => {
  const first = await render(dialog);
  await request.fill('A plan for three days in Rome');
  await userEvent.keyboard('{Escape}');
  expect(onClose).toHaveBeenCalled();
  await first.unmount();
  const second = await render(dialog);
  // Whoever wants an empty page gets one, and the request stays.
  await page.getByRole('textbox', { name: 'Name' }).click();
  await userEvent.keyboard('{Enter}');
  // The mock answers undefined, which the dialog doesn't take for a refusal; only false is one.
  await expect.poll(() => onSubmit.mock.lastCall?.slice(0, 2)).toEqual(['Trip', undefined]);
  const offer = page.getByRole('button', { name: /A plan for three days/ });
  await offer.click();
  await expect.element(request).toHaveValue('A plan for three days in Rome');
  // Vyr could not begin.
  onSubmit.mockResolvedValueOnce(false);
  await page.getByRole('button', { name: 'Create' }).click();
  await expect.element(page.getByRole('button', { name: 'Create' })).toBeEnabled();
  await second.unmount();
  const third = await render(dialog);
  await offer.click();
  await page.getByRole('button', { name: 'Create' }).click();
  // The three are the empty page, the refused request and this one, which is accepted and so ends
  // the offer.
  await expect.poll(() => onSubmit.mock.calls.length).toBe(3);
  await third.unmount();
  await render(dialog);
  await expect.element(request).toBeVisible();
  expect(offer.elements()).toHaveLength(0);
});

test('whoever chooses a template and goes on to the name at once writes that, and not a request', async () => {
  await render(<NewItemOverlay {...dialog.props} templates={[{ slug: 'budget', name: 'Budget' }]} />);
  (page.getByRole('button', { name: 'Budget', exact: true }).element() as HTMLElement).click();
  // Read without waiting: the focus must have moved within the click itself.
  expect(document.activeElement).toBe(request.element());
  const name = page.getByRole('textbox', { name: 'Name' });
  (name.element() as HTMLInputElement).select();
  // Leaves time for a late change of focus, which would send the next keys into the request.
  await new Promise((resolve) => setTimeout(resolve, 100));
  await userEvent.keyboard('Our year{Enter}');
  // The second value is the topic the template put in the field, the third is its slug.
  await expect.poll(() => onSubmit.mock.lastCall?.slice(0, 3)).toEqual(['Our year', 'Budget', 'budget']);
});

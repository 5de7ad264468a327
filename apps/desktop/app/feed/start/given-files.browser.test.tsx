/*
 * Presses send three times on one prompt box with two files, over a stubbed fetch, and follows
 * where the files are after each press. At first one upload is refused, so the host must not be
 * called; then the uploads succeed but the host rejects; at last all goes through. The steps build
 * on each other: `refused` decides which file fails, and `brought` collects every upload that
 * succeeded across all three.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { NoticeHost } from '../../core/kit/notices/notice-host.tsx';
import { session } from '../../core/session/session.ts';
import { dropHeld, holdFiles } from '../../create/materials/held.ts';
import type { PublicAvailability } from '../public-flags.ts';
import { PromptBox } from './prompt-box.tsx';

const row = (slug: string, role: string, kind?: string) => ({ id: slug, slug, name: slug, role, kind });

test('a request goes with all its files or not at all, into the person’s own workspace, and each file is brought once', async () => {
  const brought: string[] = [];
  let refused = 'prices.txt';
  vi.stubGlobal('fetch', async (address: string, { body }: RequestInit = {}) => {
    // The personal workspace comes last, behind one that can only be read and one that is owned
    // but shared, so taking the first, or the first owned, would be noticed.
    if (address.endsWith('/workspaces'))
      return Response.json([row('read', 'VIEWER'), row('team', 'OWNER'), row('mine', 'OWNER', 'PERSONAL')]);
    if (!address.endsWith('/materials/upload')) return Response.json({});
    const { wsSlug, name } = JSON.parse(String(body));
    if (name === refused) return Response.json({}, { status: 400 });
    brought.push(`${wsSlug}/${name}`);
    return Response.json({ materialId: name });
  });
  // Registered before anything is rendered, so that it also runs when a step fails. Held files
  // live outside the component and would otherwise outlast it.
  onTestFinished(() => {
    vi.unstubAllGlobals();
    dropHeld();
    session.set({ user: null, authChecked: true });
  });
  session.set({ user: { id: 'ada', displayName: 'Ada', email: null }, authChecked: true });
  // With this mark the browser counts as having a session, so no guest is made for the request.
  localStorage.setItem('lx_session', '1');
  const onSpaCreate = vi.fn(async () => {}).mockRejectedValueOnce(new Error('No line'));
  await render(
    <>
      <PromptBox flags={{} as PublicAvailability} onSpaCreate={onSpaCreate} />
      <NoticeHost />
    </>,
  );
  await expect.element(page.getByTestId('materials-open')).toBeVisible();
  // Puts the files straight where the box looks for them, without the browser's file dialog.
  holdFiles(['plan.txt', 'prices.txt'].map((name) => new File(['Words'], name)));
  const chips = page.getByTestId('material-chip');
  await expect.poll(() => chips.elements().length).toBe(2);
  await page.getByTestId('feed-prompt').fill('A page about our fair');
  const send = page.getByTestId('feed-send');
  await send.click();
  await expect.element(page.getByText('This couldn’t be added. Please try again.')).toBeVisible();
  await expect.poll(() => chips.elements().length).toBe(2);
  expect(onSpaCreate).not.toHaveBeenCalled();

  refused = '';
  await send.click();
  await expect.element(page.getByText('No line')).toBeVisible();
  await expect.poll(() => chips.elements().length).toBe(2);
  await send.click();
  // The order of the ids is left open. They come from different attempts, plan.txt from the first
  // and prices.txt from the second.
  const materialIds = expect.arrayContaining(['plan.txt', 'prices.txt']);
  await expect
    .poll(() => onSpaCreate.mock.calls[1])
    .toEqual(['A page about our fair', { kind: null, materialIds }]);
  // Three presses, yet one upload each: what has arrived is not sent again.
  expect(brought).toEqual(['mine/plan.txt', 'mine/prices.txt']);
  // The person comes back to the page as they have left it.
  window.dispatchEvent(new PageTransitionEvent('pageshow', { persisted: true }));
  await expect.poll(() => chips.elements().length).toBe(2);
});

// What becomes of a decision: the service's new view, or why it can't be made.
import { afterEach, expect, test, vi } from 'vitest';
import { cleanup, render } from 'vitest-browser-react';
import type { AccessRequestView } from '#shared/service/access-requests.ts';
import type { FolderDeliveryView } from '#shared/service/folder-delivery.ts';
import { AccessRequestScreen } from './access-request-screen.tsx';
import { FolderDeliveryScreen } from './folder-delivery-screen.tsx';

/**
 * The address the tests start from, kept because one of them replaces the path.
 */
const home = location.pathname;
// Unmounts the screen while fetch is still mocked, so that nothing mounted reaches the real one,
// and then puts the address back for the next test.
afterEach(async () => {
  await cleanup();
  vi.restoreAllMocks();
  history.replaceState(null, '', home);
});

/**
 * With canShare false, the choice that shares the folder is disabled, which leaves the whole
 * workspace to pick.
 */
const request: AccessRequestView = {
  id: 'r',
  status: 'PENDING',
  role: 'EDITOR',
  message: '',
  requester: { name: 'Ben', email: null },
  page: { name: 'Plan' },
  project: { name: 'Fair', canShare: false },
  workspace: { name: 'Studio' },
};
const delivery: FolderDeliveryView = {
  id: 'd',
  status: 'pending',
  sender: { name: 'Ben', avatarUrl: null },
  workspace: { slug: 'studio', name: 'Studio' },
  folders: [{ name: 'Soup' }],
};

/** `view` for each look, `decision` for each answer that is sent; notes what was sent. */
function service(view: () => object, decision: () => Response): string[] {
  // Filled while the screen runs: the caller holds this same array and reads it at the end.
  const sent: string[] = [];
  vi.spyOn(window, 'fetch').mockImplementation(async (address, { method, body } = {}) => {
    if (method !== 'POST') return Response.json(view());
    // Notes the last part of the path and then the body. Without a Blob body the trim removes the
    // space, so a bare decision reads "accept".
    sent.push(`${String(address).split('/').at(-1)} ${body instanceof Blob ? await body.text() : ''}`.trim());
    return decision();
  });
  return sent;
}

test.each([
  [400, 'This folder isn’t yours to share.'],
  [500, 'That didn’t work. Please try again.'],
  [404, 'This request no longer exists.'],
])('sharing that is refused with %i', async (status, text) => {
  // The screen gets no props, so the address has to name the request before it is rendered.
  history.replaceState(null, '', '/access-request/r');
  const sent = service(
    () => request,
    () => Response.json({}, { status }),
  );
  const screen = await render(<AccessRequestScreen />);
  await expect.element(screen.getByRole('radio', { name: 'The folder', exact: false })).toBeDisabled();
  await screen.getByRole('radio', { name: 'The whole workspace', exact: false }).click();
  const button = screen.getByRole('button', { name: 'Share' });
  await expect.element(button).toBeEnabled();
  const share = button.element() as HTMLElement;
  // Two clicks in a row on the element itself, with no waiting between them: the second comes
  // before a disabled button could stop it, and still only one request may be sent.
  share.click();
  share.click();
  await expect.element(screen.getByText(text)).toBeVisible();
  expect(sent).toEqual(['approve {"role":"EDITOR","scope":"workspace"}']);
});

test('a delivery that was decided elsewhere shows how', async () => {
  // A copy that the decision below changes, so that the next look at the delivery gives another
  // status.
  let { status } = delivery;
  const sent = service(
    () => ({ ...delivery, status }),
    () => {
      // The delivery is declined by the time the answer arrives, and the 410 makes the screen load
      // it again.
      status = 'declined';
      return Response.json({}, { status: 410 });
    },
  );
  const screen = await render(<FolderDeliveryScreen about={{ id: 'd' }} onClose={() => {}} />);
  await screen.getByRole('button', { name: 'Accept' }).click();
  await expect.element(screen.getByText('This can’t be decided any more.')).toBeVisible();
  await expect.element(screen.getByText('Declined. It stays with the sender.')).toBeVisible();
  expect(sent).toEqual(['accept']);
});

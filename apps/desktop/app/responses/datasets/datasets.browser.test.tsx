// The datasets' screens against a service that refuses things.
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { DatasetCreator } from './dataset-creator.tsx';
import { DatasetMembersModal } from './dataset-members-modal.tsx';
import { DatasetOverlay } from './dataset-overlay.tsx';

/**
 * Has the form that isResolvedDatasetId accepts, unlike "lds_1" below.
 */
const ID = 'c8e33f0e-8547-5968-8113-c7546d147655';
/**
 * Each request in the order it was made, with its parsed body. Serve starts it afresh, so a test
 * sees its own requests.
 */
let asked: [route: string, body: unknown][];

// The screens are unmounted before the real fetch returns, so a late effect of theirs doesn't
// reach the network.
afterEach(async () => {
  await cleanup();
  vi.restoreAllMocks();
});

/** By "METHOD path", the body of each answer, or its status when it is refused. */
function serve(answers: Record<string, unknown>): void {
  asked = [];
  vi.spyOn(window, 'fetch').mockImplementation(async (address, { method, body } = {}) => {
    // Drops everything up to and including /api/v1, so the answers can be keyed by the short
    // route, such as "GET /datasets".
    const route = `${method} ${String(address).replace(/^.*\/api\/v1/, '')}`;
    // A body is recorded only when it is sent as a Blob; other requests are noted with undefined.
    // This happens before the answer is awaited, so a request that is held back is already
    // visible.
    asked.push([route, body instanceof Blob ? JSON.parse(await body.text()) : undefined]);
    // Awaiting lets a test pass a promise and decide when the answer comes. A route without an
    // answer gets an empty object with status 200.
    const answer = (await answers[route]) ?? {};
    // A bare number is a refusal with that status and an empty body. An object with "refused"
    // becomes a 400 with that text as its message.
    if (typeof answer === 'number') return Response.json({}, { status: answer });
    const { refused, ...told } = answer as { refused?: string };
    return refused ? Response.json({ message: refused }, { status: 400 }) : Response.json(answer ?? told);
  });
}

// Covers the three ways of opening, then renaming with a blank name and with one that the service
// refuses.
test('a dataset opens its page, a booking has it made first, and one without says so', async () => {
  serve({
    'GET /datasets': [
      { id: 'a', name: 'Feedback', kind: 'form', rawViewPageId: 'p1' },
      { id: 'b', name: 'Wishes', kind: 'upload' },
      { id: 'c', name: 'Cuts', kind: 'booking', workspaceId: 'w' },
    ],
    'POST /workspaces/w/booking-datasets/c/ensure-view': { rawViewPageId: 'p3' },
    'PATCH /datasets/a': { refused: 'This name is taken' },
  });
  const onOpenPage = vi.fn(async () => {});
  // With no place the overlay offers no creating, which this test doesn't need.
  await render(<DatasetOverlay place={null} onOpenPage={onOpenPage} onClose={() => {}} />);
  await page.getByText('Feedback').click();
  await page.getByText('Wishes').click();
  await expect.element(page.getByRole('alert').filter({ hasText: 'Wishes' })).toBeVisible();
  await page.getByText('Cuts').click();
  // Two calls for three clicks: "Wishes" has no page and adds none, while "Cuts" opens the p3 that
  // its ensure-view request returned.
  await expect.poll(() => onOpenPage.mock.calls).toEqual([['p1'], ['p3']]);

  await page.getByRole('button', { name: 'Rename Feedback' }).click();
  await userEvent.fill(page.getByLabelText('New name'), '   ');
  await userEvent.keyboard('{Enter}');
  // Three spaces trim to nothing, so Enter must not have sent a request.
  expect(asked.filter(([route]) => route.startsWith('PATCH'))).toEqual([]);
  await userEvent.fill(page.getByLabelText('New name'), ' Praise ');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('alert').filter({ hasText: 'This name is taken' })).toBeVisible();
  // The name goes out without its outer spaces, and no reload follows the refusal, so the PATCH is
  // still the last request.
  expect(asked.at(-1)).toEqual(['PATCH /datasets/a', { name: 'Praise' }]);
});

// Goes through three ids in one mounted dialog: one that isn't loaded, one whose adding fails, and
// one that is forbidden.
test('people are added by the service’s rules, and an id that doesn’t last loads nothing', async () => {
  serve({
    [`GET /datasets/${ID}/members`]: { accessScope: 'MEMBERS', members: [] },
    [`POST /datasets/${ID}/members`]: 500,
  });
  const { rerender } = await render(<DatasetMembersModal datasetId="lds_1" name="X" onClose={() => {}} />);
  // Neither a request nor an alert: such an id is passed over in silence.
  expect([asked, document.querySelector('[role=alert]')]).toEqual([[], null]);
  // Rerendering keeps the component mounted, so this also checks that a changed id starts a load.
  await rerender(<DatasetMembersModal datasetId={ID} name="X" onClose={() => {}} />);
  await userEvent.fill(page.getByLabelText('Email address'), ' mia@x.test ');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('alert').filter({ hasText: '500' })).toBeVisible();
  // READER is sent without a choice having been made, so it is the role that the form starts with.
  expect(asked.at(-1)).toEqual([`POST /datasets/${ID}/members`, { email: 'mia@x.test', role: 'READER' }]);
  // In capitals the id is a different text but still accepted, so the dialog loads again and now
  // meets the 403.
  serve({ [`GET /datasets/${ID.toUpperCase()}/members`]: 403 });
  await rerender(<DatasetMembersModal datasetId={ID.toUpperCase()} name="X" onClose={() => {}} />);
  await expect.element(page.getByRole('alert').filter({ hasText: 'not decide' })).toBeVisible();
});

// Holds the first addition open while a second address is typed, to prove that finishing the first
// leaves the field alone.
test('several people can be added one after another without leaving the keyboard', async () => {
  // Replaced by the promise's resolver below; calling it lets the held POST be answered.
  let goOn = () => {};
  serve({
    [`GET /datasets/${ID}/members`]: { accessScope: 'MEMBERS', members: [] },
    [`POST /datasets/${ID}/members`]: new Promise<void>((resolve) => {
      goOn = resolve;
    }),
  });
  await render(<DatasetMembersModal datasetId={ID} name="X" onClose={() => {}} />);
  const field = page.getByLabelText('Email address');
  await userEvent.fill(field, 'mia@x.test');
  await userEvent.keyboard('{Enter}');
  // Typed while the first request is still waiting, which works because the field isn't disabled
  // during a change.
  await userEvent.fill(field, 'leo@x.test');
  goOn();
  // One load at the opening and one after the addition.
  await expect.poll(() => asked.filter(([route]) => route.startsWith('GET'))).toHaveLength(2);
  // The button opens again when the reload is over and a text is in the field, so the checks after
  // it see the settled state.
  await expect.element(page.getByRole('button', { name: 'Add' })).toBeEnabled();
  await expect.element(field).toHaveFocus();
  await expect.element(field).toHaveValue('leo@x.test');
  const scope = page.getByRole('combobox', { name: 'Open to' });
  // The note about charts is tied to the select as its description, and is shown because the scope
  // is MEMBERS.
  await expect.element(scope).toHaveAccessibleDescription(/charts of these answers stay empty/);
});

// The members come in several shapes: the id directly or inside user, with or without a role or a
// display name.
test('a new dataset goes into the folder’s workspace, with those of its people who are ticked', async () => {
  serve({
    'GET /workspaces/w/folders/f/members': [
      { userId: 'me', role: 'OWNER' },
      { user: { id: 'ada', displayName: 'Ada' }, role: 'OWNER' },
      { userId: 'leo', email: 'leo@x.test' },
      { userId: 'ida', displayName: 'Ida', role: 'EDITOR' },
    ],
    'GET /auth/me': { id: 'me' },
    'POST /datasets': { id: 'new' },
    'POST /datasets/new/members': 500,
  });
  const onCreated = vi.fn();
  const place = { workspaceId: 'w', folderId: 'f', pageId: 'p' };
  await render(<DatasetCreator place={place} onCreated={onCreated} onClose={() => {}} />);
  // The people start ticked, so this click takes Ida out. Waiting for her box also makes sure that
  // the suggestions have arrived before the form is sent.
  await page.getByRole('checkbox', { name: 'Ida' }).click();
  await userEvent.fill(page.getByLabelText('Name', { exact: true }), ' Loans ');
  await userEvent.keyboard('{Enter}');
  // Called once with the new dataset, although both additions were answered with 500.
  await expect.poll(() => onCreated.mock.calls).toEqual([[{ id: 'new' }]]);
  // The first two requests are the reads of the folder's members and of the own id. Of the rest,
  // Ada goes from OWNER to EDITOR, Leo without a role becomes READER, and "me" and Ida are absent.
  expect(asked.slice(2)).toEqual([
    ['POST /datasets', { name: 'Loans', folderId: 'f', workspaceId: 'w', createdFromPageId: 'p' }],
    ['POST /datasets/new/members', { userId: 'ada', role: 'EDITOR' }],
    ['POST /datasets/new/members', { userId: 'leo', role: 'READER' }],
  ]);
});

// The refused request has to leave a form that can be sent again.
test('a dataset that can’t be created keeps what was typed, and says so', async () => {
  serve({ 'POST /datasets': 500 });
  const onCreated = vi.fn();
  const place = { workspaceId: 'w', folderId: 'f', pageId: 'p' };
  await render(<DatasetCreator place={place} onCreated={onCreated} onClose={() => {}} />);
  await userEvent.fill(page.getByLabelText('Name', { exact: true }), 'Loans');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('alert')).toHaveTextContent('The dataset couldn’t be created.');
  // Enabled means two things at once: the busy flag was cleared, and the name is still in the
  // field, since an empty one would disable the button.
  await expect.element(page.getByRole('button', { name: 'Create' })).toBeEnabled();
  expect(onCreated).not.toHaveBeenCalled();
});

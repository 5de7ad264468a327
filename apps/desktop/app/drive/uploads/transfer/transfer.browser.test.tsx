// The transfer overlay with a workspace that the person names, for each thing that the service may say.
import { afterEach, expect, test, vi } from 'vitest';
import { cleanup, render } from 'vitest-browser-react';
import '../../../core/kit/look.css';
import { initialOf, TransferFolderOverlay } from './transfer-folder-overlay.tsx';

afterEach(async () => {
  // Unmounts before the stub goes, so that no overlay still on the page calls the real `fetch`.
  await cleanup();
  vi.unstubAllGlobals();
});

/**
 * What the service knows, by the `q` of a lookup. `here` is a direct match on purpose: the overlay
 * has to refuse it because the folder lies there already.
 */
const KNOWN: Record<string, object> = {
  theirs: { slug: 'theirs', publicId: 'w9', name: 'Their place', match: 'request' },
  joined: { slug: 'joined', publicId: 'w8', name: 'Joined', match: 'direct' },
  here: { slug: 'here', publicId: 'w1', name: 'Here', match: 'direct' },
};

/** `status` answers a delivery; 0 is no connection. */
async function named(typed: string, status = 201) {
  const sent: unknown[] = [];
  vi.stubGlobal('fetch', async (address: string, { body }: RequestInit) => {
    const found = KNOWN[new URL(address, location.href).searchParams.get('q') ?? ''];
    // Only a delivery has a body. Anything without one is a lookup, answered with 404 when the
    // name isn't known.
    if (!body) return Response.json(found ?? {}, { status: found ? 200 : 404 });
    sent.push(await new Response(body).json());
    // `fetch` rejects with a `TypeError` when there is no connection. The body was noted before,
    // so the attempt still counts as sent.
    if (status === 0) throw new TypeError('Failed to fetch');
    return Response.json({}, { status });
  });
  const onConfirm = vi.fn();
  const screen = await render(
    <TransferFolderOverlay
      mode={'move'}
      sourcePath={'here/Trips'}
      name={'Trips'}
      sourcePaths={[]}
      isBusy={false}
      onConfirm={onConfirm}
      workspaces={[{ slug: 'mine', name: 'Mine' }]}
      onClose={() => {}}
    />,
  );
  // `mine` is chosen at first, so the text field isn't there until this radio button is clicked.
  await screen.getByRole('radio', { name: 'Somebody else’s workspace' }).click();
  await screen.getByRole('textbox').fill(typed);
  return { screen, sent, onConfirm };
}

test.each([
  [201, 'Sent to Their place'],
  [429, 'still waiting for an answer'],
  [403, 'You may not send this'],
  [500, 'couldn’t be sent'],
  [0, 'couldn’t be sent'],
])('a delivery that is answered with %i says "%s"', async (status, said) => {
  // A whole address is typed here. The test passes only if it is looked up as `theirs`, for
  // nothing else in `KNOWN` would offer a delivery.
  const { screen, sent, onConfirm } = await named('https://lumivex.test/app/theirs/Plan.html', status);
  // The button is called this only once a `request` match has been found, so the click also waits
  // for the lookup.
  await screen.getByRole('button', { name: 'Send' }).click();
  await expect.element(screen.getByText(said, { exact: false })).toBeVisible();
  // Holds for success and failure alike: one delivery, without a `mode` as it is a move, and no
  // call of `onConfirm`.
  expect([sent, onConfirm.mock.calls]).toEqual([[{ sourcePaths: ['here/Trips'], destWorkspaceId: 'w9' }], []]);
});

test.each([
  ['joined', 'Move', 0],
  ['theirs', 'Send', 1],
])(
  'where the person turns out to belong (%s), the folder goes straight there',
  async (slug, verb, deliveries) => {
    // The 409 matters only to `theirs`, whose delivery is tried once and then confirmed. `joined`
    // is a direct match and sends none.
    const { screen, sent, onConfirm } = await named(slug, 409);
    await screen.getByRole('button', { name: verb }).click();
    await expect.poll(() => onConfirm.mock.calls).toEqual([[slug]]);
    expect(sent).toHaveLength(deliveries);
  },
);

test.each([
  ['nowhere', 'No workspace has this name'],
  ['here', 'where it is now'],
])('nothing goes to "%s", also after another name was found', async (typed, said) => {
  // Begins with a workspace that can be confirmed, so the test would fail if its answer still
  // counted for the next text.
  const { screen } = await named('joined');
  const confirm = screen.getByRole('button', { name: 'Move' });
  await expect.element(confirm).toBeEnabled();
  await screen.getByRole('textbox').fill(typed);
  await expect.element(screen.getByText(said, { exact: false })).toBeVisible();
  await expect.element(confirm).toBeDisabled();
});

test('an initial is a whole character', () => {
  expect([' été', '🌊 Sea', ' '].map(initialOf)).toEqual(['É', '🌊', '?']);
});

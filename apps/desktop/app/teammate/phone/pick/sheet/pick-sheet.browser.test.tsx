/*
 * Drives the pick sheet and its links hook in a real browser against a scripted service that lives
 * in memory and holds one link. The sheet gets its dependencies as props, so a test clicks through
 * to a made link and then compares the recorded calls, the kept jobs and what `onMade` was given.
 * Uploads and the list of links go on after a click, which is why later effects are polled for.
 * Promises held open by a test stop the making halfway. The session and the begun choice are
 * shared by the whole page, so their order within a test matters.
 */
import axe from 'axe-core';
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render, renderHook } from 'vitest-browser-react';
import { openPickCard, sealPickNote } from '#shared/crypto/link/pick-card.ts';
import type { PickLinkView } from '#shared/teammate/records/photo-links.ts';
import '../../../../core/kit/look.css';
import { session } from '../../../../core/session/session.ts';
import { keepBegun } from '../begun-link.ts';
import type { PickJob } from '../jobs.ts';
import type { PickDeps } from '../pick-deps.ts';
import { plainTile } from '../previews.ts';
import type { PickSource } from '../sources.ts';
import { PickLinkSheet } from './pick-sheet.tsx';
import { useLinks } from './use-links.ts';

const ID = 'aBcDeFgH_jKlMnOp-1';
const BASE = `http://pick.localhost/l/${ID}`;
const photo = (id: string): PickSource => ({
  id,
  kind: 'photo',
  preview: plainTile,
  // Nine bytes are enough, as the tests look at which originals are sent and not at what is in
  // them.
  original: async () => ({ name: `${id}.jpg`, type: 'image/jpeg', bytes: new Uint8Array(9) }),
});

afterEach(() => vi.restoreAllMocks());

/** A service with one link at most. */
function scripted(canReadAgain: boolean) {
  const calls: string[] = [];
  // Holds whole paths with the real id in them, unlike `calls`, where the id is shortened to "ID".
  const refused = new Set<string>();
  const kept: PickJob[] = [];
  let link: PickLinkView | null = null;
  const deps: PickDeps = {
    api: {
      async json(method, path, body) {
        // Thrown before the call is noted, so a refused request leaves no trace in `calls`. The
        // path stays refused until the test clears the set.
        if (refused.has(path)) throw Object.assign(new Error('no'), { status: 500 });
        // Reads are left out because the sheet asks for the list again every few seconds, and
        // `calls.at(-1)` has to stay the last write.
        if (method !== 'GET') calls.push(`${method} ${path.replace(ID, 'ID')}`);
        // The copy is shallow: each reading gives a new link object, but the `requests` array in
        // it is the same one.
        if (path === '/teammate/links' && method === 'GET') return { links: link ? [{ ...link }] : [] };
        if (path === '/teammate/links') return { id: ID, base: BASE };
        if (path.endsWith('/pick')) {
          const about = { id: ID, base: BASE, count: 2, originals: [], opens: 0, requests: [] };
          // Mode and card come from the body and are spread last, while `count` stays 2 however
          // many photos were sent.
          link = {
            ...about,
            expiresAt: '2999-01-01T00:00:00Z',
            ...(body as Pick<PickLinkView, 'mode' | 'card'>),
          };
        }
        // Approves the first request whatever id the path names, so a test can have one request at
        // a time.
        if (path.endsWith('/approve')) link!.requests[0]!.status = 'approved';
        if (path.endsWith('/revoke')) link = null;
        return { expiresAt: '2999-01-01T00:00:00Z' };
      },
      put: async (path) => void calls.push(`PUT ${path.replace(ID, 'ID')}`),
    },
    jobs: {
      // All three work on the same array. `drop` empties it in place, whichever link it is asked
      // about, so the `kept` a test took out earlier shows the change.
      put: async (job) => void kept.push(job),
      all: async () => kept,
      drop: async () => void kept.splice(0),
    },
    me: async () => ({ from: 'Ada', team: { id: 'harbour', name: 'Harbour Studio' } }),
    invite: async () => null,
    // Null makes `canResume` false: the link then becomes "open" whatever the sender wished, and
    // no job is kept.
    sourcesOf: ({ ids }) => (canReadAgain ? ids.map(photo) : null),
  };
  // The link is handed out by a function because the variable is replaced on making and revoking;
  // a plain property would stay at the null it began with.
  return { deps, calls, refused, kept, link: () => link! };
}

test('the sender decides about each request, and what they allow is sent; turned off, the sheet closes', async () => {
  const { deps, calls, refused, kept, link } = scripted(true);
  const onClose = vi.fn();
  const onMade = vi.fn();
  await render(
    <PickLinkSheet sources={[photo('a'), photo('b')]} deps={deps} onMade={onMade} onClose={onClose} />,
  );
  await expect.element(page.getByRole('switch', { name: 'Let me decide each time' })).toBeChecked();
  await page.getByRole('switch', { name: /join Harbour Studio/ }).click();
  await page.getByLabelText('Title').fill('Lake');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByTestId('photo-link-copy')).toHaveFocus();
  // The card at the service is sealed, so the test needs the key that `onMade` was given to open
  // it.
  const { key, mode } = onMade.mock.calls[0]![0];
  expect(mode).toBe('approve');
  expect(openPickCard(key, link().card)).toEqual({
    from: 'Ada',
    title: 'Lake',
    join: true,
    team: 'Harbour Studio',
  });
  expect(kept).toMatchObject([{ id: ID, ids: ['a', 'b'], kinds: ['photo', 'photo'] }]);
  // In "approve" mode making the link sends no originals; they wait for a decision.
  expect(calls.some((call) => call.includes('originals'))).toBe(false);

  // Plays the receiver, whose note is sealed with the link's key. Items count from zero, so [1]
  // asks for the second photo, and the upload expected further down is originals/1.
  const note = sealPickNote(key, { name: 'Grandma', contact: 'g@example.org' });
  const createdAt = '2026-12-28T09:00:00Z';
  link().requests = [{ id: 'r1', status: 'pending', items: [1], note, taken: 0, createdAt }];
  await expect.element(page.getByText('Grandma')).toBeVisible();
  const approval = `/teammate/links/${ID}/pick/requests/r1/approve`;
  // A failed approval has to clear its mark, or the second click would be ignored as already
  // running.
  refused.add(approval);
  await page.getByTestId('photo-link-approve').click();
  await expect.element(page.getByRole('alert')).toBeVisible();
  refused.clear();
  await page.getByTestId('photo-link-approve').click();
  await expect.element(page.getByText('Approved')).toBeVisible();
  await expect.poll(() => calls.at(-1)).toBe('PUT /teammate/links/ID/originals/1');
  expect((await axe.run(document.querySelector('[role=dialog]')!)).violations).toEqual([]);

  refused.add(`/teammate/links/${ID}/revoke`);
  await page.getByTestId('photo-link-off').click();
  await page.getByTestId('photo-link-off-sure').click();
  await expect.element(page.getByRole('alert')).toBeVisible();
  // `turnOff` drops the job only after the service has agreed, so a refused attempt must leave it
  // kept.
  expect(kept).toHaveLength(1);
  refused.clear();
  await page.getByTestId('photo-link-off-sure').click();
  await expect.element(page.getByText('The link is off.')).toBeVisible();
  await expect.poll(() => onClose.mock.calls.length).toBe(1);
  expect(kept).toEqual([]);
});

test('an invitation that the sender didn’t hand on lets nobody in, and can be made again', async () => {
  const { deps } = scripted(true);
  const revoke = vi.fn(async () => {});
  deps.invite = async () => ({ url: BASE, revoke });
  const share = vi.fn(async () => {});
  // Laid over the browser's own `share` as a configurable property, so that deleting it at the end
  // uncovers the original again.
  Object.defineProperty(navigator, 'share', { configurable: true, value: share });
  try {
    // `String` stands in as the translator and gives each key back as its own text.
    const { result, act } = await renderHook(() => useLinks(String, deps));
    const add = () =>
      act(() => result.current.add({ id: 'harbour', name: 'Harbour' }, 'r1', '+49 170 1234567'));
    // The first sharing is broken off by the sender, so the invitation is revoked and the mark
    // goes back to undefined. The mark for request r1 is kept under "jr1".
    share.mockRejectedValueOnce(new DOMException('', 'AbortError'));
    await add();
    expect([revoke.mock.calls.length, result.current.marks.jr1]).toEqual([1, undefined]);
    await add();
    // The second sharing succeeds: the mark is "done" and the count of revocations stays at 1.
    expect([revoke.mock.calls.length, result.current.marks.jr1]).toEqual([1, 'done']);
  } finally {
    Reflect.deleteProperty(navigator, 'share');
  }
});

test('a link whose sheet is closed while it is made is taken back', async () => {
  const { deps, calls, kept } = scripted(true);
  const sent = Promise.withResolvers<void>();
  // Uploads hang until the test lets them go, which leaves the link existing at the service but
  // not yet finished.
  deps.api.put = () => sent.promise;
  const onMade = vi.fn();
  const sheet = await render(
    <PickLinkSheet sources={[photo('a')]} deps={deps} onMade={onMade} onClose={() => {}} />,
  );
  await page.getByTestId('photo-link-make').click();
  await expect.poll(() => calls.at(-1)).toBe('POST /teammate/links/ID/pick');
  await sheet.unmount();
  sent.resolve();
  await expect.poll(() => calls.at(-1)).toBe('POST /teammate/links/ID/revoke');
  // The abort ends the making before a job is kept or `onMade` is called.
  expect([onMade.mock.calls, kept]).toEqual([[], []]);
});

test('what was chosen for a link is there again after the sheet was closed, until the link is made', async () => {
  const { deps } = scripted(true);
  const onMade = vi.fn();
  // Empty `sources` make the sheet start from the begun choice instead of from its props.
  const open = () => render(<PickLinkSheet sources={[]} deps={deps} onMade={onMade} onClose={() => {}} />);
  const file = new File([new Uint8Array(9)], 'Lake.jpg', { type: 'image/jpeg' });
  const first = await open();
  await userEvent.upload(page.getByTestId('photo-link-files'), file);
  await page.getByLabelText('Title').fill('Lake');
  await first.unmount();
  const second = await open();
  await expect.element(page.getByLabelText('Title')).toHaveValue('Lake');
  await page.getByTestId('photo-link-make').click();
  await expect.poll(() => onMade.mock.calls.length).toBe(1);
  await second.unmount();
  const third = await open();
  await expect.element(page.getByTestId('photo-link-choose')).toBeVisible();
  await third.unmount();
  // Somebody else sits down at the same page.
  keepBegun({ sources: [photo('f:0')] });
  // The choice was kept before the user changed, so the new user must be shown the file field and
  // not that photo.
  session.set({ user: { id: 'ben', displayName: 'Ben', email: null }, authChecked: true });
  onTestFinished(() => session.set({ user: null, authChecked: true }));
  await open();
  await expect.element(page.getByTestId('photo-link-choose')).toBeVisible();
});

test('while a link is being made, its choices stand still', async () => {
  const { deps } = scripted(true);
  const me = Promise.withResolvers<Awaited<ReturnType<PickDeps['me']>>>();
  // The making waits for the sender's name first, so holding this promise keeps the sheet in its
  // "making" step.
  deps.me = () => me.promise;
  const onMade = vi.fn();
  await render(<PickLinkSheet sources={[photo('a')]} deps={deps} onMade={onMade} onClose={() => {}} />);
  const decides = page.getByRole('switch', { name: 'Let me decide each time' });
  await page.getByTestId('photo-link-make').click();
  await expect.element(decides).toBeDisabled();
  me.resolve({ from: 'Ada', team: null });
  await expect.poll(() => onMade.mock.calls[0]?.[0].mode).toBe('approve');
});

test('files that can’t be read again go at once, and the sheet says why; a link without its key can still be turned off', async () => {
  const { deps, calls, link } = scripted(false);
  const onMade = vi.fn();
  // The size is 62,914,560 bytes as declared, though `original` would still give nine. The sheet
  // must leave the film out by that number, without reading it.
  const big = { ...photo('f:1'), name: 'Wedding.mov', size: 60 * 2 ** 20 };
  await render(<PickLinkSheet sources={[photo('f:0'), big]} deps={deps} onMade={onMade} onClose={() => {}} />);
  await expect.element(page.getByText(/can’t be read again later/)).toBeVisible();
  await expect.element(page.getByTestId('photo-link-left-out')).toMatchTextContent(/Wedding\.mov/);
  expect(page.getByRole('switch', { name: 'Let me decide each time' }).elements()).toHaveLength(0);
  await page.getByTestId('photo-link-make').click();
  // The film was left out, so the remaining photo is number 0, and an open link sends it without
  // any request.
  await expect.poll(() => calls.at(-1)).toBe('PUT /teammate/links/ID/originals/0');
  expect(link().mode).toBe('open');

  const other = scripted(false);
  // Puts a link straight into a second service under an id that ends in 2, so this page has never
  // held its key.
  await other.deps.api.json('POST', `/teammate/links/${ID.replace('1', '2')}/pick`, {
    mode: 'open',
    card: 'x',
  });
  // The script stores its own fixed id, which has to be replaced by the one without a key.
  Object.assign(other.link(), { id: ID.replace('1', '2') });
  // Empties the page so that the test ids below find the second sheet alone.
  document.body.replaceChildren();
  await render(<PickLinkSheet sources={[]} deps={other.deps} onMade={onMade} onClose={() => {}} />);
  await page.getByTestId('photo-link').click();
  await expect.element(page.getByText('The address of this link is only where it was made.')).toBeVisible();
  await expect.element(page.getByTestId('photo-link-off')).toBeVisible();
});

// What the person who asks sees of each ask, and can do with what came.
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../../../core/kit/look.css';
import { saidBriefly } from '../../../../../../../scripts/said-briefly.ts';
import { NoticeHost } from '../../../../core/kit/notices/notice-host.tsx';
import type { TeammateHost } from '../../../hosts/teammate-host.ts';
import { ago, receivedFile, sentAsk, sentTarget, target } from '../../scripted/records.ts';
import { type Script, type ScriptedHost, scriptedHost } from '../../scripted/scripted-host.ts';
import { ScriptedThread } from '../../scripted/scripted-thread.tsx';
import { itemsOf } from '../../view-model/items.ts';
import { ThreadRow } from '../thread-row.tsx';

// A stopped sender is remembered in localStorage, so without this one test's choice could hide the
// line about gifts in a later one.
afterEach(() => localStorage.clear());

/**
 * Renders the thread's items as rows over a scripted host, with the notice host beside them so
 * that notices can be found on the page. `filled` collects the texts that rows hand to `fill`. The
 * host that comes back keeps a list of calls and lets a test change its script after rendering.
 */
async function show(
  script: Partial<Script>,
  members: Partial<TeammateHost> = {},
  filled: string[] = [],
): Promise<ScriptedHost> {
  const host = scriptedHost(script, members);
  await render(
    <>
      <ScriptedThread host={host} env={{ fill: (text) => void filled.push(text) }}>
        {(env) =>
          itemsOf(env.th, { now: Date.now() }).map((item) => <ThreadRow key={item.key} item={item} env={env} />)
        }
      </ScriptedThread>
      <NoticeHost />
    </>,
  );
  return host;
}

/**
 * A finished ask for the lease with one target. `more` goes to that target, not to the ask, for
 * example to give it two delivery ids.
 */
const came = (more = {}) =>
  sentAsk('lease', 'the lease', { status: 'DONE', targets: [sentTarget('lease', more)] });
/**
 * The scripted files are keyed by delivery id, so this has to be the id that belongs to the target
 * 'lease'.
 */
const DELIVERY = 'delivery-lease';

test('an ask says no more than is known, and can be taken back', async () => {
  const host = await show({
    sent: [sentAsk('plan', 'the floor plan', { targets: [target('plan', { delivered: false })] })],
  });
  const asked = page.getByTestId('teammate-asked');
  await expect.element(asked).toMatchTextContent(/Waiting for Ben’s computer/);
  // Changes the people while the row is on the page: the same row has to go from waiting for the
  // computer to saying that it is off, without being rendered anew by the test.
  host.change({ people: host.script.people.map((person) => ({ ...person, online: false })) });
  await expect.element(asked).toMatchTextContent(/Ben’s computer is off/);
  await page.getByRole('button', { name: 'Take back' }).click();
  await expect.element(page.getByTestId('teammate-ended')).toMatchTextContent(/You took this back/);
  expect(host.calls).toEqual([['cancel', 'plan']]);
});

test('a value is copied; whoever couldn’t copy one hears so', async () => {
  const item = { fieldId: 'us.ein', value: '12-3456789', edited: false, validated: true, agreeing: 1 };
  const answer = {
    items: [{ ...item, source: { name: 'W-9.pdf' } }],
    computer: 'Ben’s computer',
    approvedAt: ago(1),
  } as never;
  // Failure comes back as false, not as a rejection. The button must then keep the word 'Copy' and
  // a notice must tell of it.
  const copySecret = vi.fn(async () => false);
  await show({ sent: [came()], files: { [DELIVERY]: receivedFile(DELIVERY, '', { answer }) } }, { copySecret });
  await expect.element(page.getByText('12-3456789')).toBeVisible();
  // Matches 'Copy' as well as 'Copied', so the locator still finds the button after its words have
  // changed.
  const copy = page.getByRole('button', { name: /Cop/ });
  await copy.click();
  await expect.poll(() => copySecret.mock.calls).toEqual([['12-3456789']]);
  await expect.element(page.getByText('It couldn’t be copied. Try again.')).toBeVisible();
  await expect.element(copy).toHaveTextContent('Copy');
  copySecret.mockResolvedValue(true);
  await saidBriefly(expect.element(copy).toHaveTextContent('Copied'), () => copy.click());
});

test('an answer in several deliveries shows all of its files; of alternatives, one is kept', async () => {
  const pickOption = vi.fn(async () => ({ index: 0, removed: true, feedback: 'sent' }));
  const option = (id: string, name: string) => receivedFile(id, name, { isOption: true });
  const files = { first: option('first', 'Lease 2023.txt'), [DELIVERY]: option(DELIVERY, 'Lease 2024.txt') };
  // Both deliveries belong to one target, so both files stand in one answer. Keeping the second,
  // nth(1), has to take the first off the page.
  await show({ sent: [came({ deliveryIds: ['first', DELIVERY] })], files }, { pickOption });
  await expect.element(page.getByText('Lease 2023.txt', { exact: true })).toBeVisible();
  await page.getByRole('button', { name: 'Keep this one' }).nth(1).click();
  await expect.element(page.getByText('Lease 2023.txt', { exact: true })).not.toBeInTheDocument();
  // The second button was pressed, yet the index handed over is 0: it is the delivery id that
  // tells the two alternatives apart.
  expect(pickOption.mock.calls).toEqual([['lease', DELIVERY, 0]]);
});

// In the last row the failure carries no size. The 39.1 KB come from the delivery of the scripted
// target, which the card uses while there is no file.
test.each([
  [{ code: 'OTHER_DEVICE' }, /another device of yours/],
  [{ code: 'KEY_CHANGED' }, /isn’t certain that this comes from Ben/],
  [{ code: 'hash-mismatch' }, /arrived damaged. Ask Ben/],
  [{ code: 'OFFLINE' }, /Check your connection.*Try again/],
  [{ code: 'ENOSPC' }, /enough room on this device. The file needs 39.1 KB/],
])('a file that can’t be had here says why: %o', async (failure, words) => {
  // The code is put on a real Error, and the rejection is made only when the row asks for the
  // file, so that none lies unhandled before that.
  const receive = () => Promise.reject(Object.assign(new Error('no'), failure));
  await show({ sent: [came()] }, { receive });
  await expect.element(page.getByTestId('teammate-arrival')).toMatchTextContent(words);
});

test('whoever sends files unasked can be stopped, and the question comes once', async () => {
  const blockGifts = vi.fn(async () => {});
  const gift = sentAsk('gift', '', { origin: 'gift', status: 'DONE', targets: [sentTarget('gift')] });
  await show({ sent: [gift] }, { blockGifts });
  const stop = page.getByRole('button', { name: 'Stop files from Ben' });
  // Only the first press fails. The line has to survive it, or there would be nothing left for the
  // second press.
  blockGifts.mockRejectedValueOnce(new Error('offline'));
  await stop.click();
  await expect.element(page.getByText(/couldn’t be saved/)).toBeVisible();
  await stop.click();
  await expect.element(stop).not.toBeInTheDocument();
  // Both presses reach the host, but the sender is stored once, as the failed press must not store
  // anything.
  expect(blockGifts.mock.calls).toEqual([['ben'], ['ben']]);
  expect(JSON.parse(localStorage.getItem('lx.tm.gifts.quiet')!)).toEqual(['ben']);
});

test('files that were sent together stand in one row, also one that isn’t fetched yet', async () => {
  // Gift a is older than the rest, 9 against 5, so its card should lead the set although b is
  // listed first. A gift without a batch id, like e, stands by itself.
  const gift = (id: string, status: 'DONE' | 'OPEN', batchId?: string) =>
    sentAsk(id, '', {
      origin: 'gift',
      status,
      createdAt: ago(id === 'a' ? 9 : 5),
      ...(batchId && { batchId }),
      targets: [status === 'DONE' ? sentTarget(id) : target(id)],
    });
  await show({
    sent: [
      gift('b', 'DONE', 's'),
      gift('a', 'DONE', 's'),
      gift('c', 'OPEN', 's'),
      gift('d', 'OPEN', 's'),
      gift('e', 'DONE'),
    ],
    files: {
      'delivery-a': receivedFile('delivery-a', 'Lease.pdf'),
      'delivery-e': receivedFile('delivery-e', 'Plan.pdf'),
    },
  });
  const rows = page.getByTestId('teammate-arrival');
  // The two rows are the set of a and b, and e alone. The open ones, c and d, are counted together
  // in a gift row of their own.
  await expect.poll(() => rows.elements().length).toBe(2);
  const together = page.getByText('2 files', { exact: true }).element().closest('.tt-set')!;
  const [first, ...others] = together.querySelectorAll('.tt-card');
  // No file is scripted for b, and still it has its card: one card after the first.
  expect([first?.textContent, others.length]).toEqual([expect.stringContaining('Lease.pdf'), 1]);
  await expect.element(page.getByTestId('teammate-gift')).toMatchTextContent(/Ben is sending you 2 files/);
});

test('when nothing came, the same can be asked in other words, or of the team', async () => {
  const filled: string[] = [];
  const declined = sentAsk('tax', 'the tax return', {
    status: 'DECLINED',
    targets: [target('tax', { status: 'declined' })],
  });
  // The declined ask is the only one in the thread and so the newest. The chips pressed below are
  // offered only under the newest.
  const host = await show({ sent: [declined] }, {}, filled);
  await page.getByRole('button', { name: 'Ask in other words' }).click();
  expect(filled).toEqual(['the tax return']);
  await page.getByRole('button', { name: 'Ask the whole team' }).click();
  // The thread is named by 'team:' and the workspace id, and the text of the ask goes along.
  expect(host.calls).toEqual([['openThread', 'team:ws-harbour', 'the tax return']]);
});

/*
 * Runs the rows of given files in a real browser, on a scripted host. show builds one ask with its
 * offer and sent record, draws them through itemsOf and ThreadRow, and hands back the host's call
 * log and a way to decline. The tests then press what is on the page and check the calls or the
 * words.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { ReceivedTarget } from '#shared/teammate/records/asks.ts';
import '../../../../core/kit/look.css';
import type { SentRecord } from '../../../../core/asks/sent-ledger.ts';
import type { TeammateHost } from '../../../hosts/teammate-host.ts';
import { ago, COMPUTER, candidate, opened, receivedAsk } from '../../scripted/records.ts';
import { scriptedHost } from '../../scripted/scripted-host.ts';
import { ScriptedThread } from '../../scripted/scripted-thread.tsx';
import { itemsOf } from '../../view-model/items.ts';
import { ThreadRow } from '../thread-row.tsx';

async function show(
  target: Partial<ReceivedTarget>,
  rec: Partial<SentRecord>,
  members: Partial<TeammateHost> = {},
) {
  // Spread last, so a test's own fields win over the decidedAt set here.
  const ask = receivedAsk('lease', 'the signed lease', { target: { decidedAt: ago(1), ...target } });
  // There is no ref by default, so a card gets a candidate to open only when the test passes one.
  const record = { targetId: ask.target.id, name: 'Invoice.pdf', at: 0, ...rec };
  const offers = { [ask.target.id]: opened(ask, [candidate('a', 'Lease.pdf')], { held: 'sensitive' }) };
  const host = scriptedHost({ received: [ask], offers }, members);
  const env = {
    sentNote: () => ({ title: record.name, ...(record.number && { number: record.number }) }),
    sentRecord: () => record,
    say: (text: string) => void host.calls.push(['say', text]),
  };
  await render(
    <ScriptedThread host={host} env={env}>
      {(given) =>
        itemsOf(given.th, { now: Date.now() }).map((item) => (
          <ThreadRow key={item.key} item={item} env={given} />
        ))
      }
    </ScriptedThread>,
  );
  return {
    calls: host.calls,
    // Changes the ask on the same host, so the rendered thread has to turn its row by itself.
    decline: () => host.change({ received: [{ ...ask, target: { ...ask.target, status: 'DECLINED' } }] }),
  };
}

const PICTURE = 'data:image/png;base64,iVBORw0KGgo=';

test('of two files with the same name, the card opens the one that was sent', async () => {
  const viewCandidate = vi.fn(async () => {});
  const members = { viewCandidate, candidateThumbnail: async () => PICTURE };
  await show({ status: 'SENT' }, { ref: 'second', agentDeviceId: COMPUTER }, members);
  await page.getByRole('button', { name: /Invoice\.pdf/ }).click();
  // The offer's only candidate was made with 'a', so 'second' can have come only from the sent
  // record.
  expect(viewCandidate).toHaveBeenCalledWith(expect.objectContaining({ ref: 'second' }));
});

// Each case breaks one condition of the view button: the file's device, the absence of a number,
// and the presence of a ref.
test.each([
  ['another computer’s file', { ref: 'a', agentDeviceId: 'device-other' }],
  ['a value', { ref: 'a', agentDeviceId: COMPUTER, number: 'the tax number' }],
  ['a file that isn’t known any more', {}],
])('%s can’t be opened from its card', async (_, record) => {
  await show({ status: 'SENT' }, record, {
    viewCandidate: async () => {},
    candidateThumbnail: async () => PICTURE,
  });
  // The card has to be there first, or the missing button would prove nothing.
  await expect.element(page.getByTestId('teammate-sent')).toBeVisible();
  await expect.element(page.getByTestId('teammate-sent-view')).not.toBeInTheDocument();
});

test('what waits for its time can go now; a failure is told, and it can be tried again', async () => {
  // The first call fails and later ones succeed, which lets one mock cover both the message and
  // the second try.
  const schedule = vi.fn().mockRejectedValueOnce(new Error('away')).mockResolvedValue(undefined);
  // A negative ago lies in the future, so the row still waits.
  const scheduled = { at: ago(-3000), ready: false };
  const { calls } = await show({ status: 'APPROVED', scheduled }, {}, { schedule });
  await expect.element(page.getByText('Your computer has to be on at that time.')).toBeVisible();
  const now = page.getByRole('button', { name: 'Send it now' });
  await now.click();
  // The message comes only after the rejected promise has settled, hence the polling.
  await expect.poll(() => calls).toEqual([['say', 'The time couldn’t be changed. Try again.']]);
  await now.click();
  expect(schedule).toHaveBeenCalledTimes(2);
  // Sending now goes through the same schedule call, with null in place of a time.
  expect(schedule).toHaveBeenLastCalledWith(expect.objectContaining({ id: 'lease' }), null);
});

test('who has sent nothing reads why it hadn’t gone by itself', async () => {
  const { decline } = await show({}, {});
  await expect.element(page.getByText('the signed lease')).toBeVisible();
  decline();
  // The reason comes from held: 'sensitive' in the offer that show sets up.
  await expect.element(page.getByTestId('teammate-declined')).toMatchTextContent(/didn’t send.*looked private/);
});

// Asks of a person who uses a browser: those that they send, and those that reach them.
import type { ReceivedAsk, TeammateAsk } from '#shared/teammate/records/asks.ts';
import { createLogger } from '../../core/log/logger.ts';
import { listAll } from './ask-lists.ts';
import { readAsk, sendAsk } from './asking.ts';
import type { TeammateHost } from './teammate-host.ts';
import type { WebLine } from './web-line.ts';

const log = createLogger('teammate');

type AskCalls = Required<
  Pick<TeammateHost, 'ask' | 'askById' | 'sent' | 'received' | 'cancel' | 'cancelRequest'>
>;

/**
 * Received asks pass through `note` before they are handed out, singly or as a list. That fills
 * the `received` map of the shared line, where `decideMany` and `sendChosenFiles` later find an
 * ask by its target; for a target that was not loaded first, they throw.
 */
export function webAsks({ ask, device, pins, received, searches }: WebLine): AskCalls {
  /** What has come can be read by a browser that can't take part. */
  const deviceId = async () => (await device.get().catch(() => null))?.id;

  // Pins come first: if they can't be stored, the call fails and no ask of this batch is
  // remembered. An ask without a requester adds no pins.
  async function note(asks: readonly ReceivedAsk[]): Promise<void> {
    await pins.notePins(
      asks.flatMap(({ requester }) =>
        (requester?.devices ?? []).map(({ id, publicKey }) => ({ userId: requester.userId, id, publicKey })),
      ),
    );
    for (const one of asks) if (one.target?.id) received.set(one.target.id, one);
  }

  return {
    async ask(input) {
      // Sending needs a device, so a failure of `device.get` rejects here, while reading goes on
      // without an id.
      const sent = await sendAsk(ask, input, (await device.get()).id, log);
      if (input.scope === 'self') searches.add(sent.id);
      // The log gets the length of the text and eight characters of the id, not the words asked.
      const facts = { ask: sent.id.slice(0, 8), scope: input.scope, length: sent.text.length };
      log.info('[teammate-ask] sent', facts);
      return sent;
    },
    async askById(askId, box) {
      // What this person sent holds nobody else's devices to pin, so it skips `note`.
      if (box === 'sent') return readAsk(ask, askId, box);
      const found = await readAsk(ask, askId, box, await deviceId());
      if (found) await note([found]);
      return found;
    },
    sent: async (workspaceId): Promise<TeammateAsk[]> =>
      listAll(ask, 'sent', workspaceId, log, (await device.atHand())?.id),
    async received(workspaceId) {
      const asks = await listAll(ask, 'received', workspaceId, log, await deviceId());
      await note(asks);
      return asks;
    },
    async cancel(askId) {
      await ask('POST /teammate/asks/:ask/cancel', { ask: askId });
    },
    async cancelRequest(clientRequestId) {
      return (await ask('POST /teammate/asks/cancel', {}, { body: { clientRequestId } })).askId;
    },
  };
}

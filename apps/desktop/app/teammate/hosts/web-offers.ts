// What the person's own computers have found for an ask, opened in a browser, and asking them to look again.
import { isPublicKey, sealForDevicesFromKey } from '#shared/crypto/envelope.ts';
import { errCode } from '#shared/crypto/err-code.ts';
import { openOfferStateWithKey } from '#shared/teammate/clean/open-offer-state.ts';
import { keyIsTrusted, pinOf } from '#shared/teammate/devices/pins.ts';
import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import type { OfferOpenState } from '#shared/teammate/records/offers.ts';
import type { TeammateDevice } from '#shared/teammate/records/people.ts';
import { cleanLookWords, lookPlaintext } from '#shared/teammate/sealed/look.ts';
import { createLogger } from '../../core/log/logger.ts';
import { ownSearchRun } from '../model/stores/search-run.ts';
import { KeyChangedError } from './host-errors.ts';
import type { WebLine } from './web-line.ts';

const log = createLogger('teammate');

/** The key by which one of the person's own devices is known: the log of devices decides, the pins where it says nothing. */
export async function ownKeyOf({ userId, chain, pins }: WebLine, deviceId: string): Promise<string | null> {
  const certified = chain.boxKeyOf(deviceId);
  // Any answer but undefined is final, so a pin can't overrule what the log says about a device.
  if (certified !== undefined) return certified;
  const pin = pinOf(await pins.load(), deviceId);
  // A pin that belongs to someone else's device gives null: this key is to be one of the person's
  // own.
  return pin?.userId === userId ? pin.publicKey : null;
}

/** The person's computers, and those of them that can be told something. */
export async function trustedAgents({ userId, mine, pins, chain }: WebLine): Promise<{
  all: TeammateDevice[];
  trusted: TeammateDevice[];
}> {
  // mine() also pins what it fetches, so it has to come before the pins are loaded. Devices that
  // are no computers, or whose key is malformed, are left out of both lists.
  const all = (await mine()).filter(({ kind, publicKey }) => kind === 'agent' && isPublicKey(publicKey));
  const known = await pins.load();
  // Compares the key that the service names now with the one known here. If the log certifies K1
  // and the service lists K2, the computer stays in `all` but is not trusted, whatever the pins
  // say.
  const isTrusted = ({ id, publicKey }: TeammateDevice) => {
    const certified = chain.boxKeyOf(id);
    return certified === undefined ? keyIsTrusted(known, userId, id, publicKey) : certified === publicKey;
  };
  return { all, trusted: all.filter(isTrusted) };
}

export function webOffers(line: WebLine) {
  const { userId, ask, device, pins, chain, mine, received, opened, searches } = line;

  return {
    async openOffer(asked: ReceivedAsk): Promise<OfferOpenState> {
      const { target } = asked;
      if (!target.offers?.length) return { state: 'none' };
      const here = await device.get();
      // A failed refresh is just logged; opening goes on with what is known of the log so far.
      await chain.refresh().catch((error) => log.warn('[my-devices] chain not read', { code: errCode(error) }));
      const known = await pins.load();
      // The list of devices is fetched only if an offer comes from a device that is not pinned as
      // the person's own, such as a computer added since. ownKeyOf() loads the pins again
      // afterwards and so sees the new ones.
      if (target.offers.some(({ agentDeviceId }) => pinOf(known, agentDeviceId)?.userId !== userId)) {
        await mine().catch((error) =>
          log.warn('[teammate-pins] my devices unavailable', { code: errCode(error) }),
        );
      }
      // Looked up for all offers beforehand, because `senderKey` below has to answer at once,
      // without a promise. A device without a known key gives null.
      const keys = new Map(
        await Promise.all(
          target.offers.map(async ({ agentDeviceId: id }) => [id, await ownKeyOf(line, id)] as const),
        ),
      );
      const binding = { askId: asked.id, targetId: target.id };
      const state = await openOfferStateWithKey(target.offers, here.id, here.key, {
        binding,
        senderKey: (deviceId) => keys.get(deviceId) ?? null,
      });
      // The ask is kept even when its offer could not be opened; the list goes into `opened` only
      // on success.
      received.set(target.id, asked);
      const about = { target: target.id.slice(0, 8), offers: target.offers.length };
      if (state.state === 'failed') log.warn('[teammate-offer] envelope did not open', about);
      if (state.state !== 'opened') return state;
      const { offer, computers } = state;
      opened.set(target.id, offer);
      // The person's other devices show it, so that a stolen one gives itself away.
      if (searches.delete(asked.id)) {
        void chain.noteSearched(offer.candidates.length);
        ownSearchRun.searched();
      }
      if (log.isEnabled('debug')) {
        log.debug('[teammate-offer] opened', { ...about, files: offer.candidates.length, computers });
      }
      return state;
    },

    /** Fails with a `KeyChangedError` when there is no computer that could be told the words. */
    async lookAgain(asked: ReceivedAsk, typed?: string | null): Promise<{ at: string }> {
      const here = await device.get();
      const words = cleanLookWords(typed);
      // Without words left after cleaning, no computer has to be trusted: the service is simply
      // asked for another look. With words, the missing of a trusted computer throws before
      // anything is sent.
      const agents = words ? await trustedAgents(line) : null;
      if (agents && !agents.trusted.length) throw new KeyChangedError(agents.all[0]?.id ?? '');
      const head = chain.head();
      // The words travel sealed for the trusted computers, tied to this ask and target by their
      // ids. The plain body adds no more than the id of this device.
      const look =
        agents &&
        (await sealForDevicesFromKey(
          here.key,
          agents.trusted,
          lookPlaintext({
            askId: asked.id,
            targetId: asked.target.id,
            words,
            seq: Date.now(),
            from: here.id,
            ...(head && { head }),
          }),
        ));
      const body = { deviceId: here.id, ...(look && { look }) };
      const { at } = await ask(
        'POST /teammate/targets/:target/look-again',
        { target: asked.target.id },
        { body },
      );
      log.info('[teammate-look-again] asked', {
        target: asked.target.id.slice(0, 8),
        words: Boolean(words),
        computers: agents?.trusted.length ?? 0,
      });
      // If the service names no time, that of this browser is used, so the caller gets a string
      // either way.
      return { at: typeof at === 'string' ? at : new Date().toISOString() };
    },
  };
}

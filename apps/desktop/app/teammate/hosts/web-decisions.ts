// The person answers an ask from a browser: their computer is told, sealed, what it is to send.
import { type SealedEnvelope, sealFromKey } from '#shared/crypto/envelope.ts';
import { keyIsTrusted, pinOf } from '#shared/teammate/devices/pins.ts';
import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import type { ChoiceMode, OfferPlaintext } from '#shared/teammate/records/offers.ts';
import { splitPickRef } from '#shared/teammate/sealed/opening/pick-ref.ts';
import { sealChoiceWithKey } from '#shared/teammate/sealed/opening/seal-choice.ts';
import { pickFeedbackPlaintext } from '#shared/teammate/sealed/pick-feedback.ts';
import { createLogger } from '../../core/log/logger.ts';
import { HostError, KeyChangedError } from './host-errors.ts';
import type { TeammateHost } from './teammate-host.ts';
import { choiceV2Plaintext } from './web-choice.ts';
import type { WebLine } from './web-line.ts';

type Decisions = Required<Pick<TeammateHost, 'decide' | 'decideMany' | 'pickOption' | 'schedule'>>;

const log = createLogger('teammate');

/**
 * A decision to send runs through `choose`, which finds the one computer that holds the files and
 * seals the refs for its key, and then through `send`, which posts the envelope. The offers and
 * asks come from the line's `opened` and `received` maps, which must have been filled before.
 */
export function webDecisions(line: WebLine): Decisions {
  const { userId, ask, device, pins, chain, mine, received, opened } = line;

  /** Nothing is told to a computer whose key has changed, nor to one that the person's log doesn't have any more. */
  async function agentKey(deviceId: string): Promise<string> {
    // Three answers are told apart: a key is used at once, undefined falls back to the pins, and
    // null is refused below even where a pin would be trusted.
    const certified = chain.boxKeyOf(deviceId);
    if (certified) return certified;
    if (!pinOf(await pins.load(), deviceId)) await mine();
    // The pins are loaded again, since `mine` may have brought in the device that was lacking a
    // moment ago.
    const known = await pins.load();
    const pin = pinOf(known, deviceId);
    // The check is made against this person's own id: a key pinned for somebody else's device
    // doesn't pass.
    const isTrusted = pin && keyIsTrusted(known, userId, deviceId, pin.publicKey);
    if (certified === null || !isTrusted) throw new KeyChangedError(deviceId);
    return pin.publicKey;
  }

  async function choose(
    { id: askId, scope, target }: ReceivedAsk,
    offer: OfferPlaintext | undefined,
    picked: readonly string[],
    { mode, rev, whole }: { mode: ChoiceMode; rev: number; whole?: boolean },
  ): Promise<{ agentDeviceId: string; choice: SealedEnvelope }> {
    const here = await device.get();
    // `ref` becomes the name that the computer itself uses, while the row is looked up by the ref
    // as it was picked, because that is how the offer lists it.
    const rows = picked.map((ref) => ({
      ...placeOf(ref, offer, target.offers),
      row: offer?.candidates.find((one) => one.ref === ref),
    }));
    // Refuses a mixed choice before the person is asked to unlock anything.
    const agentDeviceId = oneComputer(rows);
    // A ref that the offer doesn't list goes out with an empty hash.
    const refs = rows.map(({ ref, row }) => ({ ref, sha256: row?.sha256 ?? '' }));
    // A computer may want to know that the person themself sits here before it lets go of such a file.
    const isDelicate = scope === 'self' && rows.some(({ row }) => row?.sensitive?.length);
    const about = { askId, targetId: target.id };
    // The unlocking covers the same ask, target and refs that are sealed below, so the two must be
    // built from one list.
    const uv = isDelicate ? await chain.unlockFor({ ...about, refs: refs.map(({ ref }) => ref) }) : null;
    // Read after the unlocking has been awaited, so it is the head as it stands when the choice is
    // written.
    const head = chain.head();
    // `own` goes with every head, because only the writer that `own` selects is given the head. A
    // choice on an ask of scope `self` takes that form even without one.
    const bytes = choiceV2Plaintext(
      {
        rev,
        refs,
        mode,
        ...(whole && { whole }),
        ...(uv && { uv }),
        ...((head || scope === 'self') && { own: true }),
        ...(head && { head }),
      },
      about,
      here.id,
    );
    // `agentKey` throws when the computer's key can't be relied on, so nothing is sealed or posted
    // in that case.
    return { agentDeviceId, choice: await sealFromKey(here.key, await agentKey(agentDeviceId), bytes) };
  }

  async function send(
    target: string,
    told: { agentDeviceId: string; choice: SealedEnvelope },
    files: number,
  ): Promise<void> {
    const body = { deviceId: (await device.get()).id, decision: 'send', ...told } as const;
    await ask('POST /teammate/targets/:target/decide', { target }, { body });
    log.info('[teammate-decide] answered', { target: target.slice(0, 8), decision: 'send', files });
  }

  return {
    async decide(asked, decision, ref, given, answer) {
      const { id: askId, target } = asked;
      // An offer handed in by the caller wins over the one that was opened earlier for this
      // target.
      const offer = given ?? opened.get(target.id);
      try {
        // Other decisions name no file, so they need neither a computer's key nor an envelope.
        if (decision !== 'send') {
          const body = { deviceId: (await device.get()).id, decision };
          await ask('POST /teammate/targets/:target/decide', { target: target.id }, { body });
          log.info('[teammate-decide] answered', { target: target.id.slice(0, 8), decision });
        } else if (!ref) throw new HostError('[teammate-decide] nothing was chosen', 'NOTHING_CHOSEN');
        else if (answer) {
          // A choice with an answer is sealed by another function, which takes one ref and the
          // text. It goes past `choose`, so the place and the key are found here.
          const { agentDeviceId, ref: own } = placeOf(ref, offer, target.offers);
          const here = await device.get();
          const choice = await sealChoiceWithKey({
            ref: own,
            binding: { askId, targetId: target.id },
            sender: { deviceId: here.id, key: here.key },
            agentPublicKey: await agentKey(agentDeviceId),
            answer,
          });
          await send(target.id, { agentDeviceId, choice }, 1);
        } else
          await send(target.id, await choose(asked, offer, [ref], { mode: 'item', rev: offer?.rev ?? 0 }), 1);
        return 'done';
      } catch (error) {
        // Somebody having decided first is a result, not a failure. Everything else is thrown on,
        // including the `HostError` and `KeyChangedError` raised inside this block.
        if (isStale(error)) return 'stale';
        throw error;
      }
    },

    async decideMany(targetId, refs, mode, rev) {
      const asked = received.get(targetId);
      if (!asked || !refs.length) throw new HostError('[teammate-decide] nothing was chosen', 'NOTHING_CHOSEN');
      // `whole` is no mode of its own in the record: `whole` at rev 3 becomes `{ mode: 'item',
      // whole: true, rev: 3 }`.
      const how = mode === 'whole' ? ({ mode: 'item', whole: true, rev } as const) : { mode, rev };
      // A target that was already decided rejects here; only `decide` turns that into `stale`.
      await send(targetId, await choose(asked, opened.get(targetId), refs, how), refs.length);
    },

    async pickOption(askId, deliveryId, index) {
      const here = await device.get();
      // Null when the sender's key isn't trusted: the option is still picked, and the result says
      // `none` for the feedback.
      const feedback = await feedbackFor(askId, deliveryId, index);
      const { removed } = await ask(
        'POST /teammate/deliveries/:delivery/pick',
        { delivery: deliveryId },
        { body: { deviceId: here.id, index, ...(feedback && { feedback }) } },
      );
      const told = { index, removed: removed > 0, feedback: feedback ? 'sent' : 'none' };
      log.info('[teammate-pick] kept one option', { delivery: deliveryId.slice(0, 8), removed });
      return told;
    },

    async schedule({ target }, at) {
      const body = { deviceId: (await device.get()).id, at };
      await ask('POST /teammate/targets/:target/schedule', { target: target.id }, { body });
    },
  };

  /** The sender's computer learns which one was kept, so that it offers better next time. */
  async function feedbackFor(askId: string, deliveryId: string, chosenIdx: number) {
    const here = await device.get();
    const { ownerId, fromDeviceId, targetId } = await ask(
      'GET /teammate/deliveries/:delivery/parts',
      { delivery: deliveryId },
      { query: { deviceId: here.id } },
    );
    // The sender may be another person, so the key is checked against the owner of the delivery
    // and not against this user.
    const known = await pins.load();
    const pin = pinOf(known, fromDeviceId);
    if (!pin || !keyIsTrusted(known, ownerId, fromDeviceId, pin.publicKey)) return null;
    const bytes = pickFeedbackPlaintext({ askId, chosenIdx, targetId, from: here.id });
    return { [fromDeviceId]: await sealFromKey(here.key, pin.publicKey, bytes) };
  }
}

/** Where a row lies, and what its computer calls it. */
function placeOf(
  key: string,
  offer: OfferPlaintext | undefined,
  offers: readonly { agentDeviceId: string }[],
): { agentDeviceId: string; ref: string } {
  // The computer named in the key itself wins, then the one of the matching row, then the one of
  // the whole offer, then the first that offered for the target. With none of these, `refused`
  // throws.
  const { agentDeviceId: named, ref } = splitPickRef(key);
  const row = offer?.candidates.find((one) => one.ref === key);
  const agentDeviceId =
    named ?? row?.agentDeviceId ?? offer?.agentDeviceId ?? offers[0]?.agentDeviceId ?? refused();
  return { agentDeviceId, ref };
}

/**
 * Returns `never`, so it can end a chain of `??` and leave the type a plain string.
 */
function refused(): never {
  throw new HostError('[teammate-decide] no computer has offered it', 'NoComputers');
}

/** One decision goes to one computer. */
function oneComputer(rows: readonly { agentDeviceId: string }[]): string {
  // The set folds repeats: rows on a, a give a, rows on a, b throw. An empty list leaves `first`
  // undefined and throws the same error.
  const [first, ...others] = new Set(rows.map(({ agentDeviceId }) => agentDeviceId));
  if (!first || others.length) {
    throw new HostError('[teammate-decide] the files lie on several computers', 'SEVERAL_COMPUTERS');
  }
  return first;
}

/**
 * True only for a 409 whose reason is `AlreadyDecided`. `data.error` counts before `code`, so a
 * 409 with another `data.error` is false whatever its code. `Object()` turns null or undefined
 * into an empty object, so any thrown value can be passed in.
 */
export function isStale(error: unknown): boolean {
  const { status, code, data } = Object(error) as { status?: number; code?: unknown; data?: unknown };
  const reason = (Object(data) as { error?: unknown }).error ?? code;
  return status === 409 && reason === 'AlreadyDecided';
}

// The person decides at this computer. What another one of theirs has offered is sealed for that one.
import { sealFrom } from '#shared/crypto/envelope.ts';
import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import type { ChoiceAnswer, SendMode } from '#shared/teammate/records/offers.ts';
import { choicePlaintext } from '#shared/teammate/sealed/choice.ts';
import { choiceV2Plaintext } from '#shared/teammate/sealed/choice-v2.ts';
import { splitPickRef } from '#shared/teammate/sealed/opening/pick-ref.ts';
import type { AgentCore } from '../agent-core.ts';
import { AgentError } from '../agent-error.ts';
import type { AsksLine } from './asks-line.ts';
import { answerOf, wholeSet } from './chosen-files.ts';
import type { ChosenSending } from './chosen-sending.ts';
import type { Turns } from './in-turn.ts';
import type { ChosenFiles, OfferedLists } from './offered-lists.ts';

interface Decision {
  mode: SendMode;
  /** That of the list that they have seen. */
  rev?: number;
  answer?: ChoiceAnswer | undefined;
}

export interface DecidedHereOptions
  extends Pick<AsksLine, 'line' | 'decideAs'>,
    Pick<Turns, 'inTurn'>,
    Pick<ChosenSending, 'carryOut'> {
  lists: OfferedLists;
  askOf(targetId: string): Promise<ReceivedAsk>;
}

/**
 * The refs tell which computer holds the list. For this one, the decision is checked against the
 * list and carried out in the ask's turn; for another, `decideThere` seals it and leaves the list
 * here untouched.
 */
export function decidedHere(
  core: AgentCore,
  { lists, line, askOf, decideAs, inTurn, carryOut }: DecidedHereOptions,
): (targetId: string, refs: readonly string[], decision: Decision) => Promise<void> {
  const { device } = core;

  return async (targetId, refs, { mode, rev = 0, answer }) => {
    const ask = await askOf(targetId);
    const places = refs.map(splitPickRef);
    // A ref that names no device counts as this one's. Refs of "mac" and "pc" leave "pc" in
    // `others` and fail; no refs at all leave `owner` undefined, and the decision is handled here.
    const [owner, ...others] = new Set(places.map(({ agentDeviceId = device.id }) => agentDeviceId));
    // One decision goes to one computer.
    if (others.length > 0) throw new AgentError('SEVERAL_COMPUTERS', 409);
    const other = owner && owner !== device.id ? owner : null;
    const own = places.map(({ ref }) => ref);
    if (other) return decideThere(ask, other, own, { mode, rev, answer });
    // The state is read inside the turn, so a second press waits for the first and fails once that
    // one has set the list to "sending".
    await inTurn(ask.id, async () => {
      const list = await lists.of(targetId, ask.id);
      if (list.value.state !== 'open') throw new AgentError('AlreadyDecided', 409);
      // With an answer, no files are chosen: the value goes, along with the ref that it was read
      // in as `source`.
      const sent = answer && answerOf(core, ask, list.value, answer, device.id);
      // `wholeSet` refuses a `rev` other than the offer's, so a list that changed since it was
      // seen isn't sent whole. The empty `sha256` makes `unchanged` compare size and modification
      // time alone.
      const chosen: ChosenFiles =
        mode === 'whole'
          ? wholeSet(list.value, rev)
          : { files: sent ? [] : own.map((ref) => ({ ref, sha256: '' })), mode };
      await carryOut(await decideAs(ask), list, { ...chosen, ...sent }, device.id);
    });
  };

  async function decideThere(
    { id: askId, target: { id: targetId } }: ReceivedAsk,
    other: string,
    own: readonly string[],
    { mode, rev = 0, answer }: Decision,
  ): Promise<void> {
    const binding = { askId, targetId };
    // Without a key for that device nothing can be sealed, so the decision fails before anything
    // is posted.
    const key = await core.devices.mayDecide(other);
    if (!key) throw new AgentError('DEVICE_UNKNOWN', 409);
    const from = device.id;
    // Version 1 holds a single ref, with or without an answer; several refs or a whole set need
    // version 2. "whole" travels as mode "item" with a flag, and `chosenBy` then takes the files
    // from the list of that `rev`, not from these refs.
    const plain =
      answer || (own.length === 1 && mode !== 'whole')
        ? choicePlaintext({ v: 1, ref: own[0]!, ...binding, from, ...(answer && { answer }) })
        : choiceV2Plaintext({
            refs: own.map((ref) => ({ ref, sha256: '' })),
            rev,
            ...(mode === 'whole' ? { mode: 'item', whole: true } : { mode }),
            ...binding,
            from,
          });
    const choice = sealFrom(device.boxSecretKey, key, plain);
    const body = { deviceId: from, decision: 'send', agentDeviceId: other, choice } as const;
    await line().ask('POST /teammate/targets/:target/decide', { target: targetId }, { body });
  }
}

// A person's decision goes back to the computer that made the offer, and to nobody else.
import type { DeviceKey } from '../../../crypto/device-key.ts';
import { type SealedEnvelope, sealFromKey } from '../../../crypto/envelope.ts';
import type { AskBinding, ChoiceAnswer } from '../../records/offers.ts';
import { choicePlaintext, cleanChoiceAnswer } from '../choice.ts';

/** This device. */
export interface Sealer {
  deviceId: string;
  key: DeviceKey;
}

export async function sealChoiceWithKey({
  ref,
  binding: { askId, targetId },
  sender,
  agentPublicKey,
  answer: given,
}: {
  ref: string;
  binding: AskBinding;
  sender: Sealer;
  agentPublicKey: string;
  answer?: ChoiceAnswer | undefined;
}): Promise<SealedEnvelope> {
  const answer = given === undefined ? undefined : cleanChoiceAnswer(given);
  if (answer === 'bad' || answer === null) throw new Error('teammate-choice: bad answer');
  const from = sender.deviceId;
  const plain = choicePlaintext({ v: 1, ref, askId, targetId, from, ...(answer && { answer }) });
  return sealFromKey(sender.key, agentPublicKey, plain);
}

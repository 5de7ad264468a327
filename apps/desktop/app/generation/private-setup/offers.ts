// Offers a model that a piece of work needs and this computer doesn't have yet.
import { aiCallOffered, showPrivateUnavailable } from '../../core/ai/ai-gate.ts';
import { openPrivateSetup } from '../../core/private-mode/setup-request.ts';
import { packIn, readPrivateSetup } from '../../core/private-mode/setup-state.ts';

/** This computer's own model answers, and only what the call needs besides isn't here. Where that model itself is missing, others say so. */
export function lacksPack(callId: string): boolean {
  return !aiCallOffered(callId) && aiCallOffered('chat.assistant');
}

/** True only when the model is here: the work can be done once more. */
export function offerPictureModel(): Promise<boolean> {
  return offer('pictures', 'image-gen.draw');
}

export function offerSpeechModel(): Promise<boolean> {
  return offer('audio', 'audio.record');
}

async function offer(pack: 'pictures' | 'audio', callId: string): Promise<boolean> {
  const state = async () => packIn(await readPrivateSetup(), pack)?.state ?? 'unsupported';
  const now = await state();
  if (now === 'installed') return true;
  if (now === 'unsupported') {
    showPrivateUnavailable(callId);
    return false;
  }
  return (await openPrivateSetup(pack)) && (await state()) === 'installed';
}

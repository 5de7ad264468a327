// How far an ask is, on the phone's lock screen.
import { isUuid } from '#shared/text/uuid.ts';
import { type LivePhase, nativeBridge, type PhoneBridge } from './capabilities.ts';
import { personHandle } from './person-handle.ts';
import { orElse } from './phone-log.ts';

/**
 * Fixed steps and not a measure of bytes. AskPhase is taken from these keys, so a new phase needs
 * its progress here.
 */
const PROGRESS = { looking: 0.2, sending: 0.7, here: 1, ended: 1 } as const;

export type AskPhase = keyof typeof PROGRESS;

export interface LiveAnswer {
  pushToken: string | null;
  environment: 'sandbox' | 'production';
}

export async function liveContentState(
  phase: AskPhase,
  ownerId: string | null,
): Promise<Omit<LivePhase, 'id'>> {
  return { phase, progress: PROGRESS[phase], p: ownerId ? await personHandle(ownerId) : null };
}

export async function startLive(
  askId: string,
  ownerId: string | null,
  bridge: PhoneBridge = nativeBridge,
): Promise<LiveAnswer | null> {
  // An id that is no UUID is turned away before a handle is made or the phone is called.
  if (!bridge.has('liveActivity.start') || !isUuid(askId)) return null;
  return orElse(null, 'live start failed', async () => {
    const state = await liveContentState('looking', ownerId);
    const answer = await bridge.call('liveActivity.start', { id: askId, ...state });
    if (answer?.ok !== true) return null;
    // Anything but exactly "sandbox" counts as production, a missing value too.
    const environment = answer.environment === 'sandbox' ? 'sandbox' : 'production';
    return { pushToken: answer.pushToken ?? null, environment };
  });
}

export async function updateLive(
  askId: string,
  phase: AskPhase,
  ownerId: string | null,
  bridge: PhoneBridge = nativeBridge,
): Promise<void> {
  if (!isUuid(askId)) return;
  const isOver = phase === 'here' || phase === 'ended';
  // Ending and updating are separate capabilities, so the phone is asked about the one that is
  // about to be called.
  if (!bridge.has(isOver ? 'liveActivity.end' : 'liveActivity.update')) return;
  // Ending takes just the id and the phase, so no handle is made for it. An update makes its
  // handle in here, so that a failure there is met by `orElse` like one of the call.
  const tell = async (): Promise<unknown> =>
    isOver
      ? bridge.call('liveActivity.end', { id: askId, phase })
      : bridge.call('liveActivity.update', { id: askId, ...(await liveContentState(phase, ownerId)) });
  await orElse(undefined, 'live update failed', tell, { phase });
}

// One answer that the person gives from their phone: what is private goes only after a fingerprint.
import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import type { OfferCandidate, OfferPlaintext } from '#shared/teammate/records/offers.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { sendFailureOf } from '../../thread/docks/pieces/send-failure.ts';
import { setSendTime } from '../../thread/docks/pieces/send-time.ts';
import { canBiometric, confirmBiometric } from './biometric.ts';
import { nativeBridge, type PhoneBridge } from './capabilities.ts';
import { briefly, log } from './phone-log.ts';

/** Never changed in place: each step gives a new one. */
export interface PhoneSend {
  ask?: ReceivedAsk;
  offer?: OfferPlaintext;
  /**
   * `computer` is a name for the machine; where it is set, it wins over the name in the host's
   * device list.
   */
  candidate?: OfferCandidate & { computer?: string };
  risk?: 'high';
  /** The phone is to ask for a fingerprint first. */
  bioCheck?: boolean;
  /**
   * "confirm" comes back after a refused fingerprint, when nothing has gone to the host yet.
   */
  step?: 'confirm' | 'sent' | 'failed';
  /** "answered": somebody was faster, on another device. */
  reason?: 'error' | 'unlock-needed' | 'biometric-refused' | 'answered';
  /**
   * Milliseconds by stage. `seal` adds its own figure and keeps those already there.
   */
  ms?: Partial<Record<string, number>>;
  /** Null when nobody can tell. */
  computerOnline?: boolean | null;
  computerName?: string | null;
}

type PresenceHost = Partial<Pick<TeammateHost, 'myDevices'>>;
export type DecidingHost = PresenceHost & Pick<TeammateHost, 'decide' | 'schedule'>;

export interface ConfirmedOptions {
  host: DecidingHost;
  bridge?: PhoneBridge;
  /** "face-id" while the phone asks, then "sending". */
  onStep?(step: 'face-id' | 'sending', send: PhoneSend): void;
}

/**
 * Whatever `seal` throws ends up in `step` and `reason`, so a caller reads the result instead of
 * catching that failure.
 */
export async function sendConfirmed(
  send: PhoneSend,
  { host, bridge = nativeBridge, onStep }: ConfirmedOptions,
): Promise<PhoneSend> {
  const report = (step: 'face-id' | 'sending'): void => {
    try {
      onStep?.(step, send);
    } catch {
      // Whoever only watches stops nothing.
    }
  };
  if (!send.ask || !send.candidate || !send.offer) return { ...send, step: 'failed', reason: 'error' };
  if (send.risk === 'high' && send.bioCheck) {
    report('face-id');
    if (!(await confirmBiometric(bridge))) {
      return { ...send, step: 'confirm', reason: 'biometric-refused', bioCheck: canBiometric(bridge) };
    }
  }
  report('sending');
  try {
    // The `await` matters: without it, a rejection would pass by the `catch` below.
    return await seal(send, host, performance.now());
  } catch (error) {
    if (isUnlockNeeded(error)) return { ...send, step: 'failed', reason: 'unlock-needed' };
    log.error('confirmed send failed', { message: briefly(error, 80) });
    return { ...send, step: 'failed', reason: 'error' };
  }
}

/** Fails as the host does. */
export async function seal(send: PhoneSend, host: DecidingHost, startedAt: number): Promise<PhoneSend> {
  // `reason` and `bioCheck` are taken out so that a refusal from an earlier try doesn't cling to a
  // send that went through. The `!` below rely on the check in `sendConfirmed`; whoever calls this
  // directly must bring ask, candidate and offer.
  const { ask, candidate, offer, reason: _reason, bioCheck: _bioCheck, ...rest } = send;
  // Begun here but awaited after the decision, so the device lookup doesn't delay the send. It
  // turns a failed lookup into null, so a send that went through isn't reported as failed because
  // of it.
  const presence = computerPresence(host, candidate!, offer!);
  // Awaited first: if this fails, `decide` is never called.
  await setSendTime(host, ask!, null);
  const answer = await host.decide(ask!, 'send', candidate!.ref, offer!);
  // Taken before presence is awaited, so a slow device list doesn't count. From 1200.2 to 1550.6
  // gives 350.
  const ms = Math.round(performance.now() - startedAt);
  performance.measure('tm-phone:tap-to-seal', { start: startedAt, duration: ms });
  const now = { ...rest, ask, candidate, offer, ms: { ...send.ms, seal: ms }, ...(await presence) };
  // Any answer but "stale" counts as sent.
  return answer === 'stale' ? { ...now, step: 'failed', reason: 'answered' } : { ...now, step: 'sent' };
}

/** Whether the computer that has the file can send it now. */
export async function computerPresence(
  host: PresenceHost,
  candidate: NonNullable<PhoneSend['candidate']>,
  offer: Pick<OfferPlaintext, 'agentDeviceId'>,
): Promise<{ computerOnline: boolean | null; computerName: string | null }> {
  const computerName = candidate.computer ?? null;
  // The candidate's own device goes before the offer's, since candidates of one offer may name
  // different ones.
  const deviceId = candidate.agentDeviceId ?? offer.agentDeviceId;
  const unknown = { computerOnline: null, computerName };
  if (!host.myDevices || !deviceId) return unknown;
  try {
    const device = (await host.myDevices()).find(({ id }) => id === deviceId);
    // A device that isn't in the list gives null, not false; false is kept for one that the host
    // reports as offline.
    return { computerOnline: device?.online ?? null, computerName: computerName ?? device?.name ?? null };
  } catch (error) {
    log.warn('presence unknown', { message: briefly(error, 40) });
    return unknown;
  }
}

function isUnlockNeeded(error: unknown): boolean {
  return sendFailureOf(error) === 'unlock';
}

// Asked before an AI call is started. When nobody can answer it, the call is refused and the person is told why, once.
import {
  type RouteTarget,
  type RoutingFlags,
  type RoutingManifest,
  resolveRouteTarget,
} from '#shared/device-ai/routing/manifest.ts';
import { showToast } from '../kit/notices/notices.ts';
import { createLogger } from '../log/logger.ts';
import { translateStandalone as t } from '../words/translate.ts';
import { routingState } from './ai-routing.ts';

export interface AiGateDecision {
  target: RouteTarget;
  block: boolean;
  reason: 'private' | 'offline' | null;
}

export interface PrivateBlockedNotice {
  callId: string;
  /** This computer can answer the call once its model is ready. */
  starting: boolean;
  /** Starts the same action again. */
  retry?(): void;
}

const log = createLogger('ai-gate');
let onPrivateBlocked: ((notice: PrivateBlockedNotice) => void) | null = null;

/** True refuses the call: the caller stops, and the person knows why. */
export function guardAiCall(callId: string, retry?: () => void): boolean {
  const state = routingState();
  const { block, reason } = decideAiGate({ ...state, callId });
  if (!block) return false;
  if (reason === 'offline')
    showToast(t('toolDialogs.ai.notAvailableOffline'), { kind: 'info', code: 'offline' });
  else {
    const starting = Boolean(state.manifest.calls[callId]?.device) && !state.deviceModelReady;
    showPrivateUnavailable(callId, { starting, retry });
  }
  log.debug('blocked', { callId, reason });
  return true;
}

/** Tells the person that this computer can't answer the call. */
export function showPrivateUnavailable(
  callId: string,
  { starting = false, retry }: Partial<Omit<PrivateBlockedNotice, 'callId'>> = {},
): void {
  if (onPrivateBlocked) onPrivateBlocked({ callId, starting, retry });
  else showToast(t('privateMode.unavailable'), { kind: 'info' });
}

/** The same check without a word to the person. */
export function aiCallBlocked(callId: string): boolean {
  return decideAiGate({ ...routingState(), callId }).block;
}

/** Whoever draws a door to an AI call asks first. A lost connection or a model that is still starting hides no door. */
export function aiCallOffered(callId: string): boolean {
  return !decideAiGate({ ...routingState(), callId, online: true, deviceModelReady: true }).block;
}

export function decideAiGate(
  input: RoutingFlags & { manifest: RoutingManifest; callId: string },
): AiGateDecision {
  const target = resolveRouteTarget(input.manifest, input.callId, input);
  if (target !== 'unavailable') return { target, block: false, reason: null };
  return { target, block: true, reason: input.privateMode ? 'private' : 'offline' };
}

/** For the screen that explains Private Mode's refusals; null takes it away again. */
export function setPrivateBlockedHandler(handler: typeof onPrivateBlocked): void {
  onPrivateBlocked = handler;
}

import { NativeCallError } from '../../../core/phone/bridge.ts';
import { nativeBridge, type PhoneBridge } from './capabilities.ts';
import { callCode, log } from './phone-log.ts';

/** Whether this phone can ask for a fingerprint or a face, not whether it has just done so. */
export function canBiometric(bridge: PhoneBridge = nativeBridge): boolean {
  return bridge.has('biometric.confirm');
}

/** True only when the person has shown that it is them. */
export async function confirmBiometric(bridge: PhoneBridge = nativeBridge): Promise<boolean> {
  if (!canBiometric(bridge)) return false;
  try {
    const answer = await bridge.call('biometric.confirm', { reason: 'send' });
    log.debug('biometric', { ok: answer?.ok, method: answer?.method });
    return answer?.ok === true;
  } catch (error) {
    const hasDeclined = error instanceof NativeCallError && error.code === 'cancelled';
    if (!hasDeclined) log.warn('biometric failed', { code: callCode(error) });
    return false;
  }
}

import { nativeBridge, type PhoneBridge } from '../native/capabilities.ts';
import { briefly, log } from '../native/phone-log.ts';

/** Where this device gets its notifications: whoever redeems a button's token here has got that notification. */
export async function deviceProof(bridge: PhoneBridge = nativeBridge): Promise<string | null> {
  try {
    if (bridge.has('push.status') && bridge.has('push.register')) {
      if ((await bridge.call('push.status', null))?.permission !== 'granted') return null;
      return (await bridge.call('push.register', null))?.token ?? null;
    }
    const registration = await navigator.serviceWorker?.getRegistration();
    return (await registration?.pushManager?.getSubscription())?.endpoint ?? null;
  } catch (error) {
    log.warn('device proof unavailable', { message: briefly(error, 40) });
    return null;
  }
}

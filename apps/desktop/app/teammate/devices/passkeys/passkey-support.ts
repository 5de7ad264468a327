/*
 * Answers what passkeys can do on this device, as three flags that don't depend on who answers.
 * The phone program is asked first when its bridge can be claimed and knows the status call;
 * otherwise the browser's own interface is asked. Failures and missing methods count as no.
 */
import { claimNativeBridge, hasNativeCap, isNativeShell, nativeCall } from '../../../core/phone/bridge.ts';
import { nativePasskeysOffered } from './native-passkeys.ts';

export interface PasskeySupport {
  /** One can be made or used here. */
  webauthn: boolean;
  /** This device itself recognises the person. */
  platform: boolean;
  /** Fields offer passkeys by themselves. */
  autofill: boolean;
}

const NONE: PasskeySupport = { webauthn: false, platform: false, autofill: false };

/** Never fails. */
export async function passkeySupport(view: Window & typeof globalThis = window): Promise<PasskeySupport> {
  if (nativePasskeysOffered(view) && claimNativeBridge(view) && hasNativeCap('passkey.status')) {
    const status = await nativeCall<{ available?: unknown; autofill?: unknown }>('passkey.status').catch(
      () => null,
    );
    // The program gives a single answer for both `webauthn` and `platform`.
    const isThere = status?.available === true;
    return status ? { webauthn: isThere, platform: isThere, autofill: status.autofill === true } : NONE;
  }
  const credentials = view.PublicKeyCredential;
  // Inside the phone program the browser's interface isn't consulted, even if the page has one.
  if (isNativeShell() || !credentials || !view.isSecureContext || !view.navigator.credentials) return NONE;
  // `answerOf` turns each failure into false, so one failing question can't spoil the other.
  const [platform, autofill] = await Promise.all([
    answerOf(() => credentials.isUserVerifyingPlatformAuthenticatorAvailable()),
    answerOf(() => credentials.isConditionalMediationAvailable()),
  ]);
  return { webauthn: true, platform, autofill };
}

/** No where the question is missing or fails. */
export async function answerOf(question: () => Promise<boolean>): Promise<boolean> {
  try {
    // The question is called inside the `try`, so a method that doesn't exist gives false just as
    // a rejected promise does.
    return (await question()) === true;
  } catch {
    return false;
  }
}

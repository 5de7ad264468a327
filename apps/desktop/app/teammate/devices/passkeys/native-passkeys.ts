// Passkeys inside the phone program, whose page can make none itself: the program does, and hands over JSON texts. Its
// failures get the names that browsers give to theirs.
import type { CredentialJSON } from '#shared/service/passkeys.ts';
import { isRecord } from '#shared/values/is-record.ts';
import { claimNativeBridge, hasNativeCap, NativeCallError, nativeCall } from '../../../core/phone/bridge.ts';

/**
 * Counted in characters of the JSON text; a text of exactly this length is still accepted.
 */
const CREDENTIAL_MAX = 65_536;
const CALLS = ['passkey.get', 'passkey.create'];

/**
 * Asks without claiming the bridge, so it can be called early. If the bridge doesn't report both
 * calls, the capabilities that the program has put on the window decide.
 */
export function nativePasskeysOffered(view: Pick<Window, 'LXNative' | 'top'> = window): boolean {
  if (CALLS.every(hasNativeCap)) return true;
  try {
    // A page inside a frame doesn't get to use the window's own list.
    if (view.top !== view) return false;
    // The two `Object` calls make a missing `LXNative` or `info` read as empty, so `caps` is
    // undefined and the answer is false.
    const { caps } = Object(Object(view.LXNative).info) as { caps?: unknown };
    return Array.isArray(caps) && CALLS.every((call) => caps.includes(call));
  } catch {
    return false;
  }
}

/** Whether the calls can be made now. */
export function hasNativePasskeys(): boolean {
  // The order matters: the bridge is claimed only where passkeys are offered, and the capabilities
  // are asked again afterwards because the offer may have rested on the window's list alone.
  return nativePasskeysOffered() && claimNativeBridge() && CALLS.every(hasNativeCap);
}

export async function nativeCeremony(
  what: 'create' | 'get',
  options: object,
  { immediate = false } = {},
): Promise<CredentialJSON> {
  // The options travel as a JSON text inside the arguments. `immediate` has a meaning only for
  // 'get' and is dropped for 'create'.
  const given = { options: JSON.stringify(options), ...(what === 'get' && immediate && { immediate }) };
  let answer: { credential?: unknown } | null;
  try {
    answer = await nativeCall(`passkey.${what}`, given);
  } catch (error) {
    throw fromNativeError(error);
  }
  const credential = credentialFromNative(answer?.credential);
  if (!credential) throw named('bad credential', 'UnknownError');
  return credential;
}

export function credentialFromNative(text: unknown): CredentialJSON | null {
  // The length is checked before parsing, so an oversized text costs no work.
  if (typeof text !== 'string' || text.length > CREDENTIAL_MAX) return null;
  try {
    const credential = JSON.parse(text);
    // The text 'null' parses to null; `Object` turns it into an empty object, which then fails the
    // check of `id`.
    const { id, rawId, response, clientExtensionResults } = Object(credential);
    if (typeof id !== 'string' || typeof rawId !== 'string' || !isRecord(response)) return null;
    const results = isRecord(clientExtensionResults) ? clientExtensionResults : {};
    // Further fields of the credential pass through; `type` is set here whatever the text said.
    return { ...credential, type: 'public-key', clientExtensionResults: results };
  } catch {
    return null;
  }
}

export function fromNativeError(error: unknown): unknown {
  // The order of the checks decides where several fit. Code 'cancelled' with message 'duplicate'
  // is a cancel, and 'unavailable' with 'none found' is NotFoundError. 'nonesuch' doesn't hold
  // 'none' as a whole word, so with 'unavailable' it falls through to NotSupportedError.
  if (!(error instanceof NativeCallError)) return error;
  const { code, message } = error;
  if (code === 'cancelled') return named('cancelled', 'NotAllowedError');
  if (message.includes('duplicate')) return named('duplicate', 'InvalidStateError');
  if (/\bnone\b/.test(message)) return named('none here', 'NotFoundError');
  if (code === 'unavailable') return named('unavailable', 'NotSupportedError');
  return named(code, 'UnknownError');
}

/**
 * Callers tell these failures apart by `name`, as they do with the browser's own exceptions.
 */
export function named(message: string, name: string): Error {
  return Object.assign(new Error(message), { name });
}

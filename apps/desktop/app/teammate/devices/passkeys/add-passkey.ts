// Adds a passkey to the person's account: the service asks, this device or another one answers, the service checks.
import type { CredentialJSON, PasskeyOptions, PasskeyRow } from '#shared/service/passkeys.ts';
import { deviceStorage } from '../../../core/host/device-storage.ts';
import { apiUrl } from '../../../core/service/api-address.ts';
import { creationOptions, credentialToJSON } from './credential-json.ts';
import { hasNativePasskeys, named, nativeCeremony } from './native-passkeys.ts';

/**
 * Failure of a call to the service, thrown by `post`. Failures of the ceremony keep their own
 * error types, so a caller can tell the two apart by class.
 */
export class PasskeyHttpError extends Error {
  override name = 'PasskeyHttpError';
  /** 0 when the service wasn't reached. */
  readonly status: number;
  /**
   * The service's own `error` text, 'Offline' when the request itself failed, or null when the
   * refusal carried no such text.
   */
  readonly code: string | null;

  constructor(status: number, code: string | null) {
    super(`[passkeys] ${code ?? 'refused'} (${status})`);
    this.status = status;
    this.code = code;
  }
}

/** Of a ceremony: the person has closed it. */
export const isPasskeyCancel = (error: unknown) => nameOf(error) === 'NotAllowedError';
/** The device holds a passkey of this account already. */
export const isPasskeyDuplicate = (error: unknown) => nameOf(error) === 'InvalidStateError';

/** Fails with a `PasskeyHttpError`, or with the ceremony's error. */
export async function addPasskey(
  { on = 'device' }: { on?: string },
  userId: string,
  { onCeremony, signal }: { onCeremony?(): void; signal?: AbortSignal } = {},
): Promise<PasskeyRow & { onDevice: boolean }> {
  // The options come first because they carry the challenge that the ceremony has to answer. If
  // this request fails, `onCeremony` is not called.
  const options = await post<PasskeyOptions>('/passkeys/register/options', { on });
  onCeremony?.();
  const isNative = hasNativePasskeys();
  // `signal` ends only the browser's ceremony. The native one and the two requests run on
  // regardless of it.
  const response = isNative ? await nativeCeremony('create', options) : await browserCeremony(options, signal);
  const row = await post<PasskeyRow>('/passkeys/register', { response });
  // What the authenticator reports wins over what was asked: 'cross-platform' gives false even
  // when `on` is 'device'. Without a report, a native ceremony or a request for this device counts
  // as true.
  const onDevice = response.authenticatorAttachment
    ? response.authenticatorAttachment === 'platform'
    : isNative || on === 'device';
  // Written only after the service has accepted the passkey, so a refused one leaves no mark. One
  // mark stands for the device, the other for this account on it.
  if (onDevice) for (const mark of [HERE, markOf(userId)]) deviceStorage()?.setItem(mark, '1');
  return { ...row, onDevice };
}

/** Their last passkey is gone. */
export function forgetPasskeysHere(userId: string): void {
  // The mark without a user id stays, since it isn't tied to one account.
  deviceStorage()?.removeItem(markOf(userId));
}

async function browserCeremony(options: PasskeyOptions, signal?: AbortSignal): Promise<CredentialJSON> {
  const publicKey = creationOptions(options);
  const credential = await navigator.credentials.create({ publicKey, ...(signal && { signal }) });
  // An empty result gets the name that `isPasskeyCancel` looks for, so callers handle it like a
  // closed prompt.
  if (!credential) throw named('no credential', 'NotAllowedError');
  return credentialToJSON(credential as PublicKeyCredential);
}

async function post<Answer>(path: string, body: object): Promise<Answer> {
  const answer = await fetch(apiUrl(path), {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    credentials: 'same-origin',
    cache: 'no-store',
    body: JSON.stringify(body),
  }).catch(() => {
    throw new PasskeyHttpError(0, 'Offline');
  });
  // A refusal whose body isn't JSON still ends as a `PasskeyHttpError` with its status, not as a
  // parse error.
  const data = await answer.json().catch(() => null);
  if (answer.ok) return data;
  // `Object(null)` is an empty object, so taking `error` from an unreadable body can't throw.
  const { error } = Object(data) as { error?: unknown };
  throw new PasskeyHttpError(answer.status, typeof error === 'string' ? error : null);
}

const HERE = 'lx_passkey_here';
const markOf = (userId: string) => `${HERE}:${userId}`;
/**
 * `Object` lets a thrown null or undefined be asked for its name too.
 */
const nameOf = (error: unknown) => (Object(error) as { name?: unknown }).name;

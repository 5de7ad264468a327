// From the desktop program, people sign in through their own browser, where their passwords and passkeys are.
import { isElectron, shellCapabilities } from '../../core/host/host.ts';
import { NativeCallError } from '../../core/phone/bridge.ts';
import { apiBase } from '../../core/service/api-address.ts';
import {
  type NativeSignInOptions,
  nativeOAuthSignIn,
  type ProviderId,
  type SignInAnswer,
  type WebSession,
} from '../../core/sign-in/native-sign-in.ts';

type Invoke = (channel: 'auth:webSession' | 'auth:webSessionCancel', session?: WebSession) => Promise<unknown>;

export function desktopBrowserSignIn(provider: string): boolean {
  return isElectron() && ['google', 'facebook', 'apple'].includes(provider);
}

/** Rejects with a `NativeCallError`: "cancelled", or "unavailable" outside the desktop program. */
export async function desktopOAuthSignIn(
  provider: ProviderId,
  options: Omit<NativeSignInOptions, 'via'> = {},
): Promise<SignInAnswer> {
  const invoke = wayToMainProcess();
  if (!invoke) throw new NativeCallError('unavailable');
  const run = async (session: WebSession): Promise<{ callbackUrl: string }> => {
    try {
      return (await invoke('auth:webSession', session)) as { callbackUrl: string };
    } catch (error) {
      const words = String((error as Error)?.message ?? error);
      if (words.includes('cancelled')) throw new NativeCallError('cancelled');
      throw words.includes('not_configured') ? new Error('not_configured') : error;
    }
  };
  return nativeOAuthSignIn(provider, { ...options, via: { apiBase: apiBase(), run } });
}

export async function cancelDesktopSignIn(): Promise<void> {
  await wayToMainProcess()?.('auth:webSessionCancel').catch(() => {});
}

/** Null in a browser and in the phone program. */
function wayToMainProcess(): Invoke | null {
  try {
    const auth = shellCapabilities()?.auth;
    if (auth) {
      return async (channel, session) =>
        channel === 'auth:webSession' ? auth.webSession(session as WebSession) : auth.cancel();
    }
    return isElectron()
      ? (channel, session) => window.veskarune.invoke(channel, ...(session ? [session] : []))
      : null;
  } catch {
    return null;
  }
}

// The ways in through an account elsewhere, for a screen that signs people in: a window in a browser, the person's own
// browser from the desktop program, the system's sheet on a phone. Google's chooser comes by itself where it can.
import { useEffect, useRef, useState } from 'react';
import { isElectron } from '../../core/host/host.ts';
import { createLogger } from '../../core/log/logger.ts';
import { isNativeShell, NativeCallError } from '../../core/phone/bridge.ts';
import { apiBase } from '../../core/service/api-address.ts';
import { nativeAppleSignIn, nativeOAuthSignIn, type ProviderId } from '../../core/sign-in/native-sign-in.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import type { AuthAttemptHandle } from '../sign-in/use-auth-attempt.ts';
import { cancelDesktopSignIn, desktopBrowserSignIn, desktopOAuthSignIn } from './desktop-sign-in.ts';
import { signInByWindow } from './oauth-window.ts';
import { startOneTap } from './one-tap.ts';
import { type ProviderAnswer, providerAnswerIn } from './provider-answer.ts';

export interface ProviderSignInOptions {
  attempt: AuthAttemptHandle;
  mode: 'signin' | 'signup';
  /** Offers Google's chooser by itself. */
  oneTap: boolean;
  /** Where to go on, when this tab has to leave for the provider's page. */
  next: string;
  signupIntent?: string;
  /** A guest's. */
  authToken?: string | null;
  saveFirst?(): Promise<unknown>;
  onError(message: string): void;
  /** The attempt is told that they are in, and of a new account. */
  onResult(answer: ProviderAnswer, provider: ProviderId): void;
}

export interface ProviderSignIn {
  busy: ProviderId | null;
  pick(provider: ProviderId): void;
  cancel(): void;
}

const log = createLogger('provider-sign-in');

export function useProviderSignIn(options: ProviderSignInOptions): ProviderSignIn {
  const { t } = useTranslation();
  const latest = useRef(options);
  latest.current = options;
  const [busy, setBusy] = useState<ProviderId | null>(null);
  const stopLast = useRef(() => {});
  useEffect(() => () => stopLast.current(), []);

  const take = (provider: ProviderId, answer: unknown): void => {
    setBusy(null);
    const signedIn = providerAnswerIn(answer);
    if (!signedIn) {
      fail(provider, null);
      return;
    }
    if (signedIn.isNewUser || signedIn.guestConverted)
      latest.current.attempt.step('account_created', { method: provider });
    latest.current.onResult(signedIn, provider);
  };
  const fail = (provider: ProviderId, message: string | null): void => {
    setBusy(null);
    latest.current.attempt.step('error', { method: provider, error: 'oauth_failed' });
    latest.current.onError(message || t('signIn.providerFailed'));
  };
  const begin = (provider: ProviderId): void => {
    latest.current.attempt.step('method', { method: provider });
    latest.current.attempt.step('submitted', { method: provider });
  };

  const { mode, oneTap } = options;
  const calls = useRef({ take, fail, begin });
  calls.current = { take, fail, begin };
  useEffect(() => {
    if (!oneTap) return;
    let isOver = false;
    let stop = () => {
      isOver = true;
    };
    const { attempt, authToken } = latest.current;
    void startOneTap({
      apiBase: apiBase(),
      context: mode,
      terms: mode === 'signup',
      attempt: attempt.current(),
      authToken,
      saveFirst: async () => latest.current.saveFirst?.(),
      onPicked: () => calls.current.begin('google'),
      onError: (message) => calls.current.fail('google', message),
      onResult: (answer) => calls.current.take('google', answer),
    }).then((end) => {
      if (isOver) end();
      else stop = end;
    });
    return () => stop();
  }, [oneTap, mode]);

  const pickByWindow = (provider: ProviderId): void => {
    const { attempt, next, authToken, saveFirst, signupIntent } = latest.current;
    const opened = attempt.current();
    if (!opened) return;
    stopLast.current();
    stopLast.current = signInByWindow({
      apiBase: apiBase(),
      provider,
      attempt: opened,
      terms: mode === 'signup',
      signupIntent,
      next,
      authToken,
      saveFirst,
      onClosed: () => setBusy(null),
      onError: (message) => fail(provider, message),
      onResult: (answer) => take(provider, answer),
    });
  };
  const pickByShell = async (provider: ProviderId): Promise<void> => {
    const { attempt, saveFirst, signupIntent } = latest.current;
    const terms = mode === 'signup';
    const attemptQuery = attempt.current()?.oauthStartQuery;
    try {
      await saveFirst?.().catch(() => {});
      const wishes = { terms, signupIntent, attemptQuery };
      if (desktopBrowserSignIn(provider)) take(provider, await desktopOAuthSignIn(provider, wishes));
      else if (provider === 'apple')
        take(provider, await nativeAppleSignIn({ terms, attempt: attempt.current()?.record.id }));
      else take(provider, await nativeOAuthSignIn(provider, wishes));
    } catch (error) {
      if (error instanceof NativeCallError && error.code === 'cancelled') return setBusy(null);
      log.warn('sign-in failed', provider, error);
      fail(provider, null);
    }
  };

  return {
    busy,
    pick(provider) {
      setBusy(provider);
      begin(provider);
      if (desktopBrowserSignIn(provider) || isNativeShell()) void pickByShell(provider);
      else pickByWindow(provider);
    },
    cancel() {
      stopLast.current();
      setBusy(null);
      if (isElectron()) void cancelDesktopSignIn();
    },
  };
}

// How a guest becomes an account on a public page: the sign-up dialog, then the code for their address, then their name.
import { type ReactNode, useState } from 'react';
import type { ConversionMode, PendingConfirmation } from '../../accounts/guests/conversion-steps.ts';
import type { SignupConvertModalProps } from '../../accounts/guests/signup-convert-modal.tsx';
import type { SlugRename } from '../../core/account/announcements.ts';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { pause } from '../../core/pause.ts';
import { getAuthToken } from '../../core/session/auth-token.ts';
import { type CurrentUser, session } from '../../core/session/session.ts';
import { AUTH_CHANGED_EVENT, sendWindowEvent } from '../../core/window-events.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { siteHost } from './site-host.ts';
import { probeVisitor } from './visitor.ts';

/**
 * These three dialogs are imported dynamically, so their code stays apart from that of the public
 * pages; one is rendered when its step is reached.
 */
const SignupConvertModal = lazyNamed(
  () => import('../../accounts/guests/signup-convert-modal.tsx'),
  'SignupConvertModal',
);
const VerifyCodeOverlay = lazyNamed(
  () => import('../../accounts/confirm/verify-code-overlay.tsx'),
  'VerifyCodeOverlay',
);
const TellUsAboutYouOverlay = lazyNamed(
  () => import('../../accounts/profile/tell-us-about-you-overlay.tsx'),
  'TellUsAboutYouOverlay',
);

/** Time to read what has happened to their pages. */
const RELOAD_AFTER_MS = 1200;

/**
 * One dialog at a time, each with just the data it needs. `reloads` travels with the profile step
 * because the way into it decides whether the page is loaded anew at its end.
 */
type Step =
  | { kind: 'account'; mode: ConversionMode }
  | { kind: 'code'; pending: PendingConfirmation }
  | { kind: 'profile'; reloads: boolean };

export interface AccountSteps {
  begin(mode: ConversionMode): void;
  /** The dialog to draw, or null. */
  node: ReactNode;
}

/** `handle` is the person's own, as far as it is known. */
export function useAccountSteps(handle: string | null): AccountSteps {
  const { t } = useTranslation();
  const [step, setStep] = useState<Step | null>(null);
  const close = () => setStep(null);

  // The page stays as it is on this path. `takeUser` sets the session before it returns, so the
  // next dialog already belongs to the account, while the handover of the guest's work goes on
  // unawaited. A pending confirmation leads to the code first, otherwise straight to the profile.
  const converted: SignupConvertModalProps['onConverted'] = (_token, user, pending, renames) => {
    void takeUser(user, renames ?? []);
    setStep(pending ? { kind: 'code', pending } : { kind: 'profile', reloads: false });
  };
  // Here the page must load anew: after the profile step for a new account, or else once the
  // notice has had its time. A missing `moved` counts as no folders and picks the other message.
  const adopted: SignupConvertModalProps['onAdopted'] = async (_token, user, moved, how) => {
    close();
    const taken = takeUser(user, moved?.renames ?? []);
    if (how === 'new-account') return setStep({ kind: 'profile', reloads: true });
    const count = moved?.foldersMoved ?? 0;
    const news =
      count > 0
        ? t('signupConvert.login.toastTransferred', { count: String(count) })
        : t('signupConvert.login.toastNoContent');
    showToast(news, { kind: 'success' });
    // Waits for both, so a handover of 200 ms still leaves the notice its 1200 ms, and one of 3
    // seconds delays the reload to 3 seconds. `allSettled` lets the reload happen even if the
    // handover fails.
    await Promise.allSettled([taken, pause(RELOAD_AFTER_MS)]);
    location.reload();
  };

  // `drawn` is called as a function, not used as a component: it is a new function on each render,
  // and React would mount the open dialog anew and lose what was typed.
  return { begin: (mode) => setStep({ kind: 'account', mode }), node: step && drawn(step) };

  function drawn(now: Step): ReactNode {
    if (now.kind === 'account')
      return (
        <SignupConvertModal
          mode={now.mode}
          moment="save"
          onConverted={converted}
          onAdopted={adopted}
          onClose={close}
        />
      );
    if (now.kind === 'code')
      return (
        <VerifyCodeOverlay
          {...now.pending}
          bearer={getAuthToken()}
          onVerified={() => setStep({ kind: 'profile', reloads: false })}
          onLater={close}
        />
      );
    // Closes first, then either reloads or asks the service again who is here, so that the session
    // can take up what the profile step changed.
    const done = () => {
      close();
      if (now.reloads) location.reload();
      else void probeVisitor();
    };
    return <TellUsAboutYouOverlay handle={handle} onDone={done} />;
  }
}

/** Settles when what the guest had typed is the account's. */
function takeUser(user: CurrentUser, renames: readonly SlugRename[]): Promise<void> {
  // Must be read before the session is replaced on the next line, or the guest's id would be lost
  // and the handover would name the account as its own source. Empty when there was no user.
  const guest = session.get().user?.id ?? '';
  session.set({ user: { ...user, isGuest: false }, authChecked: true });
  void probeVisitor();
  // Sent after the session is set, so a listener that reads it finds the account and not the
  // guest.
  sendWindowEvent(AUTH_CHANGED_EVENT);
  // Only this handover is what a caller waits for; the visitor's probe above runs on its own.
  return siteHost().takeAccount(guest, user, renames);
}

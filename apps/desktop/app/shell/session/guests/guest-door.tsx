// A guest has come to the sign-in page: they make an account of what they have, or take it along into theirs.
import { type ReactNode, useEffect, useState } from 'react';
import { VerifyCodeOverlay } from '../../../accounts/confirm/verify-code-overlay.tsx';
import { GateShell, GateSubtitle, GateTextLink } from '../../../accounts/gates/gate-shell.tsx';
import type { PendingConfirmation } from '../../../accounts/guests/conversion-steps.ts';
import { SignupConvertModal } from '../../../accounts/guests/signup-convert-modal.tsx';
import { TellUsAboutYouOverlay } from '../../../accounts/profile/tell-us-about-you-overlay.tsx';
import type { SlugRename } from '../../../core/account/announcements.ts';
import { type CurrentUser, session } from '../../../core/session/session.ts';
import { clearSignUpEnd, useSignUpEndOwed } from '../../../core/sign-in/sign-up-end.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { loadDrafts, setDraftOwner } from '../../../drive/files/drafts/page-draft.ts';
import { onAuth } from '../sign-in.ts';
import { logGuestIn } from './log-guest-in.ts';

/**
 * Kept in state until the steps on this page are over: the token is the bearer for the code step,
 * and `end` hands token and user to `onAuth`.
 */
interface NewAccount {
  token: string;
  user: CurrentUser;
  /** Null once the address is confirmed. */
  pending: PendingConfirmation | null;
}

/** `next`: where they go on. */
export function GuestDoor({ next }: { next: string }): ReactNode {
  const { t } = useTranslation();
  const [made, setMade] = useState<NewAccount | null>(null);
  useEffect(() => {
    // Runs once, on mounting, while the session still holds whoever came here. The owner is set
    // before the drafts are loaded.
    setDraftOwner(session.get().user?.id ?? null);
    void loadDrafts();
  }, []);
  useSignUpEndOwed(made?.user.id ?? null);
  // Closing the first dialog, putting off the code and finishing the profile all lead here.
  // Without a new account they simply go on to `next` as they are.
  const end = (): void => {
    clearSignUpEnd();
    // The account still has the language that the guest was made with, and not the one that they read.
    if (made) onAuth(made.token, { ...made.user, locale: null }, undefined, next);
    else location.replace(next);
  };
  const take = (
    token: string,
    user: CurrentUser,
    pending: NewAccount['pending'],
    renames: readonly SlugRename[] = [],
  ): void => {
    // A guest who converts keeps their id, so another id means that they went into a different
    // account. `made` then stays null, and neither the code step nor the profile step opens here.
    // The comparison has to come before `session.set`, after which the ids would be equal in both
    // cases.
    if (user.id !== session.get().user?.id) {
      void logGuestIn(user, renames, next);
      return;
    }
    session.set({ user, authChecked: true });
    // `pending` picks the next step: with a code owed the overlay for it opens, and with null the
    // profile step comes at once.
    setMade({ token, user, pending });
  };
  return (
    <GateShell testId="guest-door">
      <div className="gate-stack">
        <GateSubtitle>{t('signIn.guestBody')}</GateSubtitle>
        <GateTextLink href={next}>{t('signIn.guestBack')}</GateTextLink>
      </div>
      {!made && (
        <SignupConvertModal
          mode={location.pathname === '/login' ? 'login' : 'signup'}
          moment="save"
          onConverted={(token, user, pending, renames) => take(token, user, pending, renames ?? [])}
          onAdopted={(token, user, adopted) => take(token, user, null, adopted?.renames)}
          onClose={end}
        />
      )}
      {made?.pending && (
        <VerifyCodeOverlay
          {...made.pending}
          bearer={made.token}
          onVerified={() => setMade({ ...made, user: { ...made.user, emailVerified: true }, pending: null })}
          onLater={end}
        />
      )}
      {made && !made.pending && <TellUsAboutYouOverlay onDone={end} />}
    </GateShell>
  );
}

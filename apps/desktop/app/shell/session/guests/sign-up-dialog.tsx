// The dialog in which a guest becomes an account, over the page that they are on.
import type { ReactNode } from 'react';
import { SignupConvertModal } from '../../../accounts/guests/signup-convert-modal.tsx';
import { session } from '../../../core/session/session.ts';
import { flushPendingSave } from '../../open-page/saving/flush-save.ts';
import { onConverted } from './became-account.ts';
import { logGuestIn } from './log-guest-in.ts';
import { closeSignUpAsk, type SignUpAsk, signupMoment } from './sign-up-ask.ts';

export function SignUpDialog({ ask }: { ask: SignUpAsk }): ReactNode {
  return (
    <SignupConvertModal
      mode={ask.mode}
      moment={signupMoment(ask.reason)}
      mandatory={ask.mandatory}
      saveFirst={flushPendingSave}
      onConverted={(_token, user, pending, renames) => {
        if (user.id === session.get().user?.id) onConverted(user, pending, renames ?? []);
        else void logGuestIn(user, renames ?? []);
      }}
      onAdopted={(_token, user, adopted) => void logGuestIn(user, adopted?.renames ?? [])}
      onClose={closeSignUpAsk}
    />
  );
}

// The dialog in which a guest becomes an account, over the page that they are on.
import { type ReactNode, useRef } from 'react';
import { SignupConvertModal } from '../../../accounts/guests/signup-convert-modal.tsx';
import type { SlugRename } from '../../../core/account/announcements.ts';
import { type CurrentUser, session } from '../../../core/session/session.ts';
import { useWrittenThrough } from '../../../onboarding/written-through.ts';
import { openFile } from '../../open-page/open-file.ts';
import { flushPendingSave } from '../../open-page/saving/flush-save.ts';
import { onConverted } from './became-account.ts';
import { logGuestIn } from './log-guest-in.ts';
import { closeSignUpAsk, type SignUpAsk, signupMoment } from './sign-up-ask.ts';

/** Offers that no press has led to. */
const UNASKED = ['leaving', 'post-gen'];

export function SignUpDialog({ ask }: { ask: SignUpAsk }): ReactNode {
  const openPage = useRef<string | null>(null);
  const inside = useRef<HTMLDivElement>(null);
  const isUnasked = UNASKED.includes(ask.reason);
  const leavesKeyboard = useWrittenThrough(inside, closeSignUpAsk, isUnasked);
  const saveFirst = async (): Promise<void> => {
    openPage.current = openFile.get()?.filePath ?? null;
    await flushPendingSave();
  };
  const logIn = (user: CurrentUser, renames: SlugRename[] = []): void => {
    // Whoever has become an account here stays in this window, which does what they wanted by itself.
    const next = user.id === session.get().user?.id ? undefined : ask.goOnAt?.();
    void logGuestIn(user, renames, next, next ? null : openPage.current);
  };
  return (
    <SignupConvertModal
      mode={ask.mode}
      moment={signupMoment(ask.reason)}
      mandatory={ask.mandatory}
      isUnasked={isUnasked}
      leavesKeyboard={leavesKeyboard}
      inside={inside}
      saveFirst={saveFirst}
      onConverted={(_token, user, pending, renames) => {
        if (user.id === session.get().user?.id) onConverted(user, pending, renames ?? []);
        else logIn(user, renames ?? []);
      }}
      onAdopted={(_token, user, adopted) => logIn(user, adopted?.renames)}
      onClose={closeSignUpAsk}
    />
  );
}

// The sign-in screen in the app: in its place while nobody is signed in, and over the page of somebody whose session has
// ended while they were at work.
import type { ReactNode } from 'react';
import { AuthScreen } from '../../accounts/sign-in/auth-screen.tsx';
import { sameSitePath } from '../../core/sign-in/same-site-path.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { onAuth } from './sign-in.ts';
import { SignUpPicture } from './sign-up-picture.tsx';

/**
 * `onSignedIn` runs when the app goes on in this window; it doesn't when the window loads afresh, or the address names a page
 * outside the app to go back to.
 */
export function SignInPage({ onSignedIn }: { onSignedIn(): unknown }): ReactNode {
  const { applyUserLocale } = useTranslation();
  return (
    <AuthScreen
      inApp
      showcase={<SignUpPicture />}
      onAuth={(token, user, { next }) =>
        next
          ? onAuth(token, user, undefined, sameSitePath(next))
          : onAuth(token, user, { applyUserLocale }) && onSignedIn()
      }
    />
  );
}

export function SignInAgain({ onClose }: { onClose(): void }): ReactNode {
  const { applyUserLocale } = useTranslation();
  return (
    <AuthScreen
      loginOnly
      onClose={onClose}
      onAuth={(token, user) => onAuth(token, user, { applyUserLocale }) && onClose()}
    />
  );
}

// The session has ended while somebody was at work: they sign in where they are, and their page stays open behind.
import type { ReactNode } from 'react';
import { QuietDialog } from '../../../core/kit/dialogs/quiet-dialog.tsx';
import { useTranslation } from '../../../core/words/provider.tsx';
import { SignInForm } from './sign-in-form.tsx';
import './sign-in.css';

export function SignInAgain({ onClose }: { onClose(): void }): ReactNode {
  const { t } = useTranslation();
  return (
    <QuietDialog
      title={t('account.signInAgainTitle')}
      subtitle={t('account.signInAgainBody')}
      testId="sign-in-again"
      width={400}
      onClose={onClose}
    >
      <SignInForm onSignedIn={onClose} />
    </QuietDialog>
  );
}

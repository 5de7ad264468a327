// Asks a new account for the code that was sent to its address.
import { type ReactNode, useState } from 'react';
import { reportSignupConfirmed } from '../../../core/ads/conversions.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { QuietDialog } from '../../../core/kit/dialogs/quiet-dialog.tsx';
import { useTranslation } from '../../../core/words/provider.tsx';
import { confirmAddress, sendCodeAgain } from '../guests/convert-guest.ts';
import type { CodeStep } from '../guests/guest-save.ts';
import { CodeForm } from './code-form.tsx';

export function VerifyCodeOverlay({ step }: { step: CodeStep }): ReactNode {
  const { t, locale } = useTranslation();
  // Each code that is sent again replaces this token. The one in `step` is read at the first
  // render only, so another `step` doesn't change it while the overlay stays mounted.
  const [verifyToken, setVerifyToken] = useState(step.verifyToken);
  const [note, setNote] = useState('');
  const sendAgain = async (): Promise<void> => {
    // Emptied first, so that the same words after a second try are a change again, which a screen
    // reader can announce.
    setNote('');
    try {
      // If sending fails, the state isn't touched and the former token goes on being used for the
      // code.
      setVerifyToken(await sendCodeAgain(verifyToken, locale));
      setNote(t('signupConvert.codeSent'));
    } catch {
      setNote(t('auth.verifyResendFailed'));
    }
  };
  return (
    <QuietDialog
      title={t('signupConvert.codeTitle')}
      subtitle={t('signupConvert.codeBody', { email: step.email })}
      testId="verify-code"
      width={420}
      onClose={step.onLater}
    >
      <CodeForm
        check={async (code) => {
          // A refused code rejects here, so neither the report nor `onVerified` runs and the
          // overlay stays for another try.
          await confirmAddress(verifyToken, code);
          reportSignupConfirmed();
          step.onVerified();
        }}
      />
      <div className="si-others">
        <Button onClick={() => void sendAgain()}>{t('signupConvert.codeResend')}</Button>
        <Button onClick={step.onLater}>{t('signupConvert.codeLater')}</Button>
      </div>
      <p className="si-small" role="status">
        {note}
      </p>
    </QuietDialog>
  );
}

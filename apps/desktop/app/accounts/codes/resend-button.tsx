// Asks for another code, and counts down until the next may be asked for.
import type { ReactNode } from 'react';
import { Button } from '../../core/kit/controls/button.tsx';
import { useTranslation } from '../../core/words/provider.tsx';

export interface ResendButtonProps {
  /** Seconds left. */
  wait: number;
  disabled?: boolean;
  onResend(): void;
}

export function ResendButton({ wait, disabled, onResend }: ResendButtonProps): ReactNode {
  const { t } = useTranslation();
  return (
    <Button disabled={disabled || wait > 0} testId="code-resend" onClick={onResend}>
      {wait > 0 ? t('auth.resendIn', { seconds: wait }) : t('signupConvert.codeResend')}
    </Button>
  );
}

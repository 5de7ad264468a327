// What somebody can answer who is asked for a file: that it goes, or that it doesn't.
import type { ReactNode } from 'react';
import { Button } from '../../../../core/kit/controls/button.tsx';
import { useTranslation } from '../../../../core/words/provider.tsx';

export interface SendFootProps {
  isBusy: boolean;
  /** Null while there is nothing that could go. */
  send: string | null;
  canSend: boolean;
  /** False while nobody can have read yet what would go: a press does nothing. */
  isArmed?: boolean;
  onSend(): void;
  onDecline(): void;
}

export function SendFoot({
  isBusy,
  send,
  canSend,
  isArmed = true,
  onSend,
  onDecline,
}: SendFootProps): ReactNode {
  const { t } = useTranslation();
  return (
    <>
      <Button disabled={isBusy} onClick={onDecline}>
        {t('teammate.thread.dontSend')}
      </Button>
      {send !== null && (
        <Button
          look="primary"
          busy={isBusy}
          disabled={!canSend}
          aria-disabled={!isArmed || undefined}
          testId="teammate-send"
          onClick={() => isArmed && onSend()}
        >
          {send}
        </Button>
      )}
    </>
  );
}

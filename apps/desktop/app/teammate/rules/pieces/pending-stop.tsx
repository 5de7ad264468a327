// A grant of another computer that hasn't answered yet: until it has, its files go on.
import type { ReactNode } from 'react';
import type { Translate } from '../../../core/words/translate.ts';

export interface PendingStopProps {
  t: Translate;
  folder: string;
  busy: boolean;
  onRetry(): void;
}

export function PendingStop({ t, folder, busy, onRetry }: PendingStopProps): ReactNode {
  return (
    <span className="ru-pending" role="status">
      {t('teammate.remember.stopPending', { folder })}{' '}
      <button type="button" className="ru-link" disabled={busy} onClick={onRetry}>
        {t('teammate.remember.tryAgain')}
      </button>
    </span>
  );
}

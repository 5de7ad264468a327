// What stands in a file's place until it is read, or because it can't be.
import type { ReactNode } from 'react';
import { useTranslation } from '../../../core/words/provider.tsx';

export function PeekWaits({ failure }: { failure: string | null }): ReactNode {
  const { t } = useTranslation();
  if (failure !== null) {
    return (
      <p className="rp-waits" role="alert">
        {failure}
      </p>
    );
  }
  return (
    <span className="rp-waits" role="status">
      <span className="ds-spinner" aria-hidden="true" />
      <span className="ds-hidden-text">{t('teammate.peek.reading')}</span>
    </span>
  );
}

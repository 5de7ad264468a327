// A list of students couldn't be read: no answer isn't the same as no answers.
import type { ReactNode } from 'react';
import { Button } from '../../core/kit/controls/button.tsx';
import { useTranslation } from '../../core/words/provider.tsx';

export function ReadFailed({ onRetry }: { onRetry(): void }): ReactNode {
  const { t } = useTranslation();
  return (
    <p className="gr-failed" role="alert">
      {t('grading.readFailed')}
      <Button look="outline" onClick={onRetry}>
        {t('grading.retry')}
      </Button>
    </p>
  );
}

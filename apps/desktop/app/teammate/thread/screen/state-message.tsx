// What stands in place of the threads while there is nothing to show.
import type { ReactNode } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import { useTranslation } from '../../../core/words/provider.tsx';

export function Loading(): ReactNode {
  const { t } = useTranslation();
  return (
    <div className="tt-state" role="status" aria-busy="true" aria-label={t('teammate.thread.loading')}>
      <span className="tt-shape" data-shape="pill" />
      <span className="tt-shape" data-shape="bar" />
      <span className="tt-shape" data-shape="block" />
    </div>
  );
}

export interface StateMessageProps {
  title: string;
  line: string;
  action?: { label: string; onClick(): void };
  testId?: string;
}

export function StateMessage({ title, line, action, testId }: StateMessageProps): ReactNode {
  return (
    <div className="tt-state" data-state={testId}>
      <h1>{title}</h1>
      <p>{line}</p>
      {action && (
        <Button look="primary" onClick={action.onClick}>
          {action.label}
        </Button>
      )}
    </div>
  );
}

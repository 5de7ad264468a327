// What stands in place of the threads while there is nothing to show.
import type { ReactNode } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import { useTranslation } from '../../../core/words/provider.tsx';
import { ReportLink } from '../../settings/report/report-link.tsx';
import { EmptyArt } from './drawings.tsx';

/**
 * Draws what fills the place of a thread: shapes whose only words are the label of a busy status,
 * or a picture with a title and a line, to which a button and a report link are added when the
 * caller gives them.
 */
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
  /**
   * Ends up as `data-state` on the outer element, not as `data-testid`: a look-up by test id
   * doesn't find it.
   */
  testId?: string;
  /** The place from which a problem can be reported. */
  report?: string;
}

export function StateMessage({ title, line, action, testId, report }: StateMessageProps): ReactNode {
  return (
    <div className="tt-state" data-state={testId}>
      <EmptyArt />
      <h1>{title}</h1>
      <p>{line}</p>
      {action && (
        <Button look="primary" onClick={action.onClick}>
          {action.label}
        </Button>
      )}
      {report && <ReportLink from={report} />}
    </div>
  );
}

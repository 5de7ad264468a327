// A step of the insert palette: it takes the place of the tiles until it is done, or left by its arrow.
import { ArrowLeft } from 'lucide-react';
import type { ReactNode } from 'react';
import type { Translate } from '../../core/words/translate.ts';

export interface InsertSubPanelProps {
  t: Translate;
  title: string;
  onBack(): void;
  testId?: string;
  backTestId?: string;
  children: ReactNode;
}

export function InsertSubPanel(props: InsertSubPanelProps): ReactNode {
  const { t, title, onBack, testId, backTestId = 'insert-back', children } = props;
  return (
    <section className="ip-step" data-testid={testId} aria-label={title}>
      <header>
        <button type="button" className="eb-btn eb-icon" data-testid={backTestId} onClick={onBack}>
          <ArrowLeft size={17} aria-hidden="true" />
          <span className="ip-hidden">{t('toolbar.back')}</span>
        </button>
        <h3>{title}</h3>
      </header>
      {children}
    </section>
  );
}

/** For the first control of a step: it has the keyboard when the step opens. */
export function focusFirst(control: HTMLElement | null): void {
  control?.focus();
}

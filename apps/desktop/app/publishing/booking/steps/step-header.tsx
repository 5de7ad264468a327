// The head of a step of the setup: its number, what it is about, and whether it can't be left out.
import type { ReactNode } from 'react';
import type { Translate } from '../../../core/words/translate.ts';

export interface StepHeaderProps {
  n: number;
  title: string;
  required?: boolean;
  t: Translate;
}

export function StepHeader({ n, title, required, t }: StepHeaderProps): ReactNode {
  return (
    <h3 className="bk-step-title">
      <small>{t('booking.setup.stepLabel', { n })}</small>
      <span>
        {title}
        {required && (
          <span
            className="bk-star"
            role="img"
            aria-label={t('booking.setup.requiredAria')}
            data-testid={`step-${n}-required`}
          >
            *
          </span>
        )}
      </span>
    </h3>
  );
}

// Says that answers have come since the list was read. Nothing in the list moves until the person asks for it.
import type { ReactNode } from 'react';
import { formatNumber } from '../../core/words/figures.ts';
import type { Translate } from '../../core/words/translate.ts';
import './class-strip.css';

export interface ArrivalsPillProps {
  /** How many wait. */
  count: number;
  onShow(): void;
  locale: string;
  t: Translate;
}

export function ArrivalsPill({ count, onShow, locale, t }: ArrivalsPillProps): ReactNode {
  if (!(count > 0)) return null;
  const label = t(`publish.newResponses_${count === 1 ? 'one' : 'other'}`, {
    count: formatNumber(count, locale),
  });
  return (
    <div className="cs-arrivals" aria-live="polite">
      <button type="button" data-testid="responses-arrivals" onClick={onShow}>
        <span className="cs-dot" aria-hidden="true" />
        <span>{label}</span> <b>{t('publish.showNew')}</b>
      </button>
    </div>
  );
}

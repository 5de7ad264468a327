// A page that has just been made, before it is opened: it fills the screen, and a card leads into it.
import type { ReactNode } from 'react';
import { Button } from '../../core/kit/controls/button.tsx';
import { BrandStar } from '../../core/kit/marks/ai-mark.tsx';
import { useTranslation } from '../../core/words/provider.tsx';

export interface Arrival {
  html: string;
}

export function ArrivalView({ arrival, onOpen }: { arrival: Arrival; onOpen(): void }): ReactNode {
  const { t } = useTranslation();
  return (
    <div className="cr-arrival">
      <iframe title={t('arrival.previewTitle')} srcDoc={arrival.html} sandbox="allow-same-origin" />
      <div className="cr-arrival-card">
        <BrandStar />
        <div>
          <strong>{t('arrival.title')}</strong>
          <p>{t('arrival.subtitle')}</p>
        </div>
        <Button look="primary" onClick={onOpen}>
          {t('arrival.open')}
        </Button>
      </div>
    </div>
  );
}

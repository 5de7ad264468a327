// Somebody is about to report a page of their own: most often they want to change it or take it down.
import { type ReactNode, useLayoutEffect, useRef } from 'react';
import { Button } from '../../core/kit/controls/button.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import './tickets.css';

export function OwnPageNotice({ onReportAnyway }: { onReportAnyway(): void }): ReactNode {
  const { t } = useTranslation();
  const panel = useRef<HTMLElement>(null);
  // Newer browsers answer a promise, which is no way to end an effect.
  useLayoutEffect(() => void panel.current?.scrollIntoView({ block: 'start' }), []);
  return (
    <section ref={panel} className="hc-panel" data-testid="own-page-notice">
      <h3>{t('support.report.ownTitle')}</h3>
      <p>{t('support.report.ownBody')}</p>
      <div className="hc-acts">
        <a className="ds-button" data-look="primary" href="/app">
          {t('support.report.ownOpenFiles')}
        </a>
        <Button className="hc-link" onClick={onReportAnyway}>
          {t('support.report.ownReportAnyway')}
        </Button>
      </div>
    </section>
  );
}

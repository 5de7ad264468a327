// The head of a workspace's Data place, where the person changes between its responses and its analytics.
import { ChartColumn, Inbox } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslation } from '../../../core/words/provider.tsx';
import '../drive-browser.css';
import './data-place-header.css';

export interface DataPlaceHeaderProps {
  wsName: string;
  current: 'responses' | 'analytics';
  onResponses(): void;
  onAnalytics(): void;
  /** The workspace on this computer has only one view. */
  local?: boolean;
  /** Stands at the end: the ways to other data. */
  children?: ReactNode;
}

export function DataPlaceHeader({
  wsName,
  current,
  onResponses,
  onAnalytics,
  local,
  children,
}: DataPlaceHeaderProps): ReactNode {
  const { t } = useTranslation();
  const views = [
    { view: 'responses', Icon: Inbox, show: onResponses },
    { view: 'analytics', Icon: ChartColumn, show: onAnalytics },
  ];
  return (
    <header className="dp-head">
      <div>
        <p title={wsName}>{wsName}</p>
        <h1>{t('nav.data')}</h1>
      </div>
      {!local && (
        <nav className="db-chips" aria-label={t('nav.data')}>
          {views.map(({ view, Icon, show }) => (
            <button
              key={view}
              type="button"
              className="db-chip"
              aria-current={view === current ? 'page' : undefined}
              data-active={view === current || undefined}
              onClick={() => show()}
            >
              <Icon size={15} aria-hidden="true" />
              {t(`nav.${view}`)}
            </button>
          ))}
        </nav>
      )}
      {children}
    </header>
  );
}

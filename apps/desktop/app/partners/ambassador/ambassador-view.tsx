// What an ambassador sees: how they stand, and what they have done.
import type { ReactNode } from 'react';
import type { Ambassador, AmbassadorActivity } from '#shared/service/partners/ambassadors.ts';
import { EmptyNote } from '../../core/kit/figures/empty-note.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { normalizeProfileUrl } from '../form/normalize-profile-url.ts';
import { fmtDate } from '../kit/fmt-date.ts';
import { PortalNote } from '../kit/portal-note.tsx';
import { AmbassadorBadge } from './ambassador-badge.tsx';
import { statusBadge } from './ambassador-status.tsx';

export interface AmbassadorViewProps {
  ambassador: Ambassador;
  activities: readonly AmbassadorActivity[];
}

export function AmbassadorView({ ambassador, activities }: AmbassadorViewProps): ReactNode {
  const { t } = useTranslation();
  const { status, since } = ambassador;
  const isOut = status === 'SUSPENDED' || status === 'REVOKED';
  return (
    <>
      <header className="am-self">
        {!isOut && <AmbassadorBadge size={40} />}
        {statusBadge(status, t(`ambassador.statusLabel.${status}`))}
        <span>{t('ambassador.since', { date: (locale: string) => fmtDate(since, locale) })}</span>
      </header>
      {isOut && <PortalNote title={t(status === 'REVOKED' ? 'ambassador.revoked' : 'ambassador.suspended')} />}
      <section>
        <h2>{t('ambassador.activities')}</h2>
        {activities.length === 0 ? (
          <EmptyNote title={t('ambassador.noActivities')} />
        ) : (
          <ul className="am-activities">
            {activities.map((activity) => (
              <li key={activity.id}>
                <Title {...activity} />
                <small>
                  {t(`ambassador.type.${activity.type}`)} · {fmtDate(activity.createdAt)}
                </small>
                {statusBadge(activity.status, t(`ambassador.statusLabel.${activity.status}`))}
              </li>
            ))}
          </ul>
        )}
      </section>
    </>
  );
}

function Title({ title, url }: AmbassadorActivity): ReactNode {
  const address = url && normalizeProfileUrl(url);
  if (!address) return <strong dir="auto">{title}</strong>;
  return (
    <a dir="auto" href={address} target="_blank" rel="noopener noreferrer">
      {title}
    </a>
  );
}

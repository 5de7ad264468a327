// What an accepted partner sees: their code, their figures, the terms, and how they are reached.
import type { ReactNode } from 'react';
import type { AffiliateFigures, AffiliatePartner } from '#shared/service/partners/affiliates.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { countsNote } from '../kit/counts-note.ts';
import { sumLines } from '../kit/money-text.ts';
import { PortalNote } from '../kit/portal-note.tsx';
import { statusBadge } from './affiliate-status.tsx';
import { ProfileEditor } from './profile-editor.tsx';
import { StatCard } from './stat-card.tsx';
import { TermsHistory } from './terms-history.tsx';

export interface PartnerViewProps {
  partner: AffiliatePartner;
  figures: AffiliateFigures;
  onChanged(): Promise<void>;
}

export function PartnerView({ partner, figures, onChanged }: PartnerViewProps): ReactNode {
  const { t } = useTranslation();
  const { status, programKind, referralCode } = partner;
  const isOut = status === 'SUSPENDED' || status === 'REVOKED';
  const note = countsNote(figures.counts);
  return (
    <>
      <header className="af-partner">
        {statusBadge(status, t)}
        <span>
          {t('affiliate.code')} <code>{referralCode}</code>
        </span>
      </header>
      {isOut && (
        <PortalNote title={t(status === 'REVOKED' ? 'affiliate.revoked' : 'affiliate.suspended')}>
          {t('affiliate.readOnly')}
        </PortalNote>
      )}
      <dl className="pk-stats">
        <StatCard label={t('affiliate.figure.signUps')} value={[figures.signUps.toLocaleString()]} />
        <StatCard label={t('affiliate.figure.paying')} value={[figures.paying.toLocaleString()]} />
        <StatCard
          label={t('affiliate.figure.earned')}
          value={sumLines(figures.earned)}
          accent="var(--ds-accent-strong)"
        />
        <StatCard
          label={t('affiliate.figure.paidOut')}
          value={sumLines(figures.paidOut)}
          accent="var(--ds-good)"
        />
      </dl>
      {note && <p className="af-note">{note}</p>}
      <section>
        <h2>{t('affiliate.profile.title')}</h2>
        <ProfileEditor partner={partner} isReadOnly={isOut} onSaved={onChanged} />
      </section>
      <TermsHistory programKind={programKind} />
    </>
  );
}

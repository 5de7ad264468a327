import type { ReactNode } from 'react';
import type { AffiliateApplication } from '#shared/service/partners/affiliates.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { countryName } from '../kit/countries.ts';
import { fmtDate } from '../kit/fmt-date.ts';
import { SentFacts } from '../kit/sent-facts.tsx';
import { statusBadge } from './affiliate-status.tsx';
import { responsibleLabel } from './application-request.ts';

/** What somebody has sent, while staff look at it. */
export function SentApplication({ application }: { application: AffiliateApplication }): ReactNode {
  const { t, locale } = useTranslation();
  const { type, taxIdEnd, signatureName, createdAt, status } = application;
  return (
    <SentFacts
      title={t('affiliate.sent.title')}
      text={t('affiliate.sent.text')}
      facts={[
        [t('affiliate.sent.status'), statusBadge(status, t)],
        [t('affiliate.form.orgName'), application.orgName],
        [responsibleLabel(type, t), application.responsiblePerson],
        [t('affiliate.form.responsibleTitle'), application.responsiblePersonTitle],
        [t('affiliate.form.email'), application.contactEmail],
        [t('affiliate.form.phone'), application.contactPhone && <bdi>{application.contactPhone}</bdi>],
        [t('affiliate.form.country'), countryName(application.country, locale)],
        [t('affiliate.form.address'), application.address],
        [t('affiliate.form.license'), application.businessLicenseName],
        [t('affiliate.form.taxId'), taxIdEnd && `…${taxIdEnd}`],
        [t('affiliate.sent.signed'), `${signatureName}, ${fmtDate(createdAt)}`],
      ]}
    />
  );
}

// What somebody has sent, while staff look at it.
import type { ReactNode } from 'react';
import type { ContractorApplication } from '#shared/service/partners/contractors.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { countryName } from '../../kit/countries.ts';
import { fmtDate } from '../../kit/fmt-date.ts';
import { SentFacts } from '../../kit/sent-facts.tsx';
import { occupationCopy } from './occupation-copy.ts';

export interface SentApplicationProps {
  application: ContractorApplication;
  /** Of the job that it is for. */
  jobTitle: string | undefined;
}

export function SentApplication({ application, jobTitle }: SentApplicationProps): ReactNode {
  const { t, locale } = useTranslation();
  const { type, payoutInfo, taxIdEnd } = application;
  const kept = t('contractor.form.fileKept');
  const payout = Object.values(payoutInfo).filter(Boolean);
  const facts: [label: string, value: ReactNode][] = [
    [t('contractor.sent.job'), jobTitle],
    [t('contractor.form.orgName'), type === 'ORGANIZATION' && application.orgName],
    [occupationCopy(type, t).label, application.occupation],
    [t('contractor.form.email'), application.contactEmail],
    [t('contractor.form.phone'), <bdi key="phone">{application.contactPhone}</bdi>],
    [t('contractor.form.country'), countryName(application.country, locale)],
    [t('contractor.form.address'), application.address],
    [t('contractor.form.taxId'), taxIdEnd && `…${taxIdEnd}`],
    [t('contractor.form.idDocument'), kept],
    [t('contractor.form.social'), application.portfolioUrls.join('\n')],
    [
      t('contractor.form.getPaid'),
      [...payout, application.hasPayoutQr && t('contractor.payout.qr')].filter(Boolean).join('\n'),
    ],
    [t('contractor.sent.signed'), `${application.signatureName}, ${fmtDate(application.createdAt)}`],
  ];
  return <SentFacts title={t('contractor.sent.title')} text={t('contractor.sent.text')} facts={facts} />;
}

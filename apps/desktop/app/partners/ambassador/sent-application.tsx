import type { ReactNode } from 'react';
import type { AmbassadorApplication } from '#shared/service/partners/ambassadors.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { countryName } from '../kit/countries.ts';
import { fmtDate } from '../kit/fmt-date.ts';
import { SentFacts } from '../kit/sent-facts.tsx';
import { statusBadge } from './ambassador-status.tsx';
import { SOCIALS } from './socials.ts';

/** What somebody has sent, while staff look at it. */
export function SentApplication({ application }: { application: AmbassadorApplication }): ReactNode {
  const { t, locale } = useTranslation();
  const { status, plan, country, audienceSizeBand: band, otherLinks, socialHandles } = application;
  return (
    <SentFacts
      title={t('ambassador.sent.title')}
      text={t('ambassador.sent.text')}
      facts={[
        [t('ambassador.sent.status'), statusBadge(status, t(`ambassador.statusLabel.${status}`))],
        [t('ambassador.form.plan'), plan],
        [t('ambassador.form.country'), countryName(country, locale)],
        [t('ambassador.form.audienceSize'), band && t(`ambassador.band.${band}`)],
        ...SOCIALS.map(({ key, name }) => [name, socialHandles[key]] as const),
        [t('ambassador.form.otherLinks'), otherLinks],
        [t('ambassador.sent.signed'), `${application.signatureName}, ${fmtDate(application.createdAt)}`],
      ]}
    />
  );
}

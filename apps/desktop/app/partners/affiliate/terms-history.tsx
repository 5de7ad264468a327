// All versions of a programme's terms, each as a PDF. Where the service doesn't tell them, nothing stands there.
import type { ReactNode } from 'react';
import type { ProgramKind } from '#shared/service/partners/affiliates.ts';
import type { TermsVersion } from '#shared/service/partners/applications.ts';
import { addressOfRoute } from '#shared/service/routes.ts';
import { apiUrl } from '../../core/service/api-address.ts';
import { ask } from '../../core/service/ask.ts';
import { useAnswer } from '../../core/service/use-answer.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { fmtDate } from '../kit/fmt-date.ts';
import { StatusBadge } from '../kit/status-badge.tsx';
import './affiliate.css';

export function TermsHistory({ programKind = 'AFFILIATE' }: { programKind?: ProgramKind }): ReactNode {
  const { t } = useTranslation();
  const { answer: versions = [] } = useAnswer(
    'terms',
    programKind,
    (signal) => versionsOf(programKind, signal),
    '',
  );
  if (versions.length === 0) return null;
  return (
    <div className="af-terms">
      <p>{t('affiliate.terms.versionHistory')}</p>
      <ul>
        {versions.map(({ version, isCurrent, effectiveDate, summary }) => (
          <li key={version}>
            <strong>v{version}</strong>
            {isCurrent && <StatusBadge tone="green">{t('affiliate.terms.current')}</StatusBadge>}
            <span>
              {t('affiliate.terms.effective', { date: (locale: string) => fmtDate(effectiveDate, locale) })}
              {summary && ` · ${summary}`}
            </span>
            <a href={pdfOf(version, programKind)} target="_blank" rel="noreferrer">
              {t('affiliate.terms.pdf')}
            </a>
          </li>
        ))}
      </ul>
    </div>
  );
}

async function versionsOf(programKind: ProgramKind, signal: AbortSignal): Promise<TermsVersion[]> {
  try {
    const options = { silent: true, query: { programKind }, signal };
    return (await ask('GET /affiliate/terms/versions', {}, options)).versions ?? [];
  } catch {
    return [];
  }
}

function pdfOf(version: number, programKind: ProgramKind): string {
  const route = 'GET /affiliate/terms/:version/pdf';
  return apiUrl(addressOfRoute(route, { version: String(version) }, { programKind }).path);
}

// The terms of service and the privacy policy, and the way back to the question about cookies.
import { type ReactNode, useState } from 'react';
import { openCookieChoices } from '../../core/consent/cookie-choices.ts';
import { inLocalWorkspaceView } from '../../core/host/host.ts';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { Segments } from '../../core/kit/controls/segments.tsx';
import { Row, Section, TabHeader } from '../../core/kit/rows/rows.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import type { LegalKind } from '../../marketing/legal/legal-docs.ts';

const LegalDocBody = lazyNamed(
  () => import('../../marketing/legal/legal-screen.tsx'),
  'LegalDocBody',
  LegalShape,
);

export function LegalSection(): ReactNode {
  const { t } = useTranslation();
  const [kind, setKind] = useState<LegalKind>('terms');
  return (
    <>
      <TabHeader title={t('settings.legal')} lede={t('settings.sub.legal')} />
      {/* On this computer nothing is counted, and nobody asks. */}
      {!inLocalWorkspaceView() && (
        <Section>
          <Row
            title={t('settings.cookies')}
            sub={t('settings.cookiesDesc')}
            control={
              <Button look="outline" testId="cookie-choices" onClick={openCookieChoices}>
                {t('settings.cookiesOpen')}
              </Button>
            }
          />
        </Section>
      )}
      <Segments<LegalKind>
        name={t('settings.legal')}
        chosen={kind}
        onChoose={setKind}
        options={[
          { id: 'terms', label: t('auth.termsOfService') },
          { id: 'privacy', label: t('auth.privacyPolicy') },
        ]}
      />
      <div key={kind} className="st-legal">
        <LegalDocBody kind={kind} />
      </div>
    </>
  );
}

function LegalShape(): ReactNode {
  const { t } = useTranslation();
  return <p role="status">{t('common.loading')}</p>;
}

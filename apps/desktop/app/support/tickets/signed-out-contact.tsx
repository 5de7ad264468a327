// Whoever isn't signed in has no tickets: they sign in first, or write a mail.
import type { ReactNode } from 'react';
import { useBranding } from '../../core/account/branding.ts';
import { useTranslation } from '../../core/words/provider.tsx';

/**
 * Links to the app with the current path and query as next, encoded so that they remain one
 * parameter: /support/7?a=1 becomes %2Fsupport%2F7%3Fa%3D1. The mail link is left out while the
 * branding names no support.
 */
export function SignedOutContact(): ReactNode {
  const { t } = useTranslation();
  const { support } = useBranding();
  return (
    <section className="hc-panel" data-testid="support-signed-out">
      <h2>{t('help.signedOut.title')}</h2>
      <p>{t('help.signedOut.body')}</p>
      <div className="hc-acts">
        <a
          className="ds-button"
          data-look="primary"
          href={`/app?next=${encodeURIComponent(location.pathname + location.search)}`}
        >
          {t('help.signedOut.cta')}
        </a>
        {support && <a href={`mailto:${support.email}`}>{support.email}</a>}
      </div>
    </section>
  );
}

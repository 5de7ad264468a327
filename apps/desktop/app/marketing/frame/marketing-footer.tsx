// The foot of every public page.
import type { ReactNode } from 'react';
import { useBranding } from '../../core/account/branding.ts';
import { openCookieChoices } from '../../core/consent/cookie-choices.ts';
import { isLocalContext } from '../../core/host/host.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { footerEntries } from './menus.ts';

/**
 * Draws the brand name and the links that `footerEntries` lets through, so a link whose page
 * doesn't open in this window is absent. The cookie button is left out in the local context. An
 * entry's id is both React key and test id, so ids must differ within the list.
 */
export function MarketingFooter(): ReactNode {
  const { t } = useTranslation();
  const { name } = useBranding();
  return (
    <footer className="mk-footer" data-testid="marketing-footer">
      <span>{name}</span>
      <nav aria-label={t('feed.nav.more')}>
        {footerEntries().map(({ id, href, title }) => (
          <a key={id} href={href} data-testid={id}>
            {t(title)}
          </a>
        ))}
        {!isLocalContext() && (
          <button type="button" data-testid="feed-footer-cookies" onClick={openCookieChoices}>
            {t('settings.cookies')}
          </button>
        )}
      </nav>
    </footer>
  );
}

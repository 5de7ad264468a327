// How to have the program on one's own computer: it is started from its source, by a command.
import { Check, Copy } from 'lucide-react';
import { type ReactNode, useEffect, useState } from 'react';
import { SERVICE_APP_HOST } from '#shared/shell/local-hosts.ts';
import { useBranding } from '../../core/account/branding.ts';
import { copyWords } from '../../core/host/copy-text.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { MarketingShell } from '../frame/marketing-shell.tsx';
import { RiseTitle } from '../frame/reveal.tsx';
import './desktop-page.css';

/**
 * The same address rule feeds the last command shown here: `serviceForPrograms` turns the page's
 * own location into the value of `LX_SERVICE_ORIGIN`, so a visitor copies a command that fits the
 * service they are looking at.
 */
export function DesktopPage(): ReactNode {
  const { t } = useTranslation();
  const { name } = useBranding();
  // Runs again when `t` or the brand name changes, so a title set before the branding arrived is
  // replaced.
  useEffect(() => {
    document.title = `${t('onComputer.title')} · ${name}`;
  }, [t, name]);
  return (
    <MarketingShell testId="desktop">
      <div className="mk-wrap" data-narrow="">
        <RiseTitle text={t('onComputer.title')} />
        <p className="mk-lede">{t('onComputer.lede')}</p>
        <section className="dt-step">
          <h2 className="mk-heading">{t('onComputer.need')}</h2>
          <p className="mk-body">{t('onComputer.needBody')}</p>
        </section>
        <section className="dt-step">
          <h2 className="mk-heading">{t('onComputer.start')}</h2>
          <p className="mk-body">{t('onComputer.startBody')}</p>
          <Command text="npm start" />
        </section>
        <section className="dt-step">
          <h2 className="mk-heading">{t('onComputer.service')}</h2>
          <p className="mk-body">{t('onComputer.serviceBody')}</p>
          <Command text={`LX_SERVICE_ORIGIN=${serviceForPrograms(location)} npm start`} />
        </section>
        <p className="mk-body dt-step">{t('onComputer.tried')}</p>
      </div>
    </MarketingShell>
  );
}

/** Only browsers find the hosts that the service of this computer has for them. */
export function serviceForPrograms({ hostname, port, origin }: Location): string {
  return hostname === SERVICE_APP_HOST ? `http://127.0.0.1:${port}` : origin;
}

/**
 * The same `text` is shown and copied, so the two can't differ. The code element is fixed to
 * left-to-right, which keeps a command in order on a page in a right-to-left language.
 */
function Command({ text }: { text: string }): ReactNode {
  const { t } = useTranslation();
  // Holds what the last `copyWords` answered. No timer resets it, so the check mark stays until a
  // later copy answers false or the page is left.
  const [isCopied, setCopied] = useState(false);
  return (
    <div className="dt-command">
      <code dir="ltr">{text}</code>
      <Button onClick={async () => setCopied(await copyWords(text))}>
        {isCopied ? <Check size={16} aria-hidden="true" /> : <Copy size={16} aria-hidden="true" />}
        <span aria-live="polite">{t(isCopied ? 'onComputer.copied' : 'onComputer.copy')}</span>
      </Button>
    </div>
  );
}

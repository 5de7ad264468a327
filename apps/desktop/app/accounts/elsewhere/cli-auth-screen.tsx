// The page on which somebody lets the command-line tool, or an agent on a computer, work with their account.
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { addressQuery } from '../../core/address/address-bar.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { BrandWordmark } from '../../core/kit/marks/wordmark.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { leaveFor, signInAddress } from '../gates/gate-ways.ts';
import { useIsInFront } from '../gates/in-front.ts';
import { approveCliRequest, type CliStart, cliRequestIn, openCliRequest } from './cli-approval.ts';
import './cli-auth-screen.css';

type Phase = { phase: 'checking' } | { phase: 'approving' } | { phase: 'done' } | CliStart;

export function CliAuthScreen(): ReactNode {
  const { t } = useTranslation();
  const [request] = useState(() => cliRequestIn(addressQuery()));
  const [now, setNow] = useState<Phase>({ phase: 'checking' });
  const isSending = useRef(false);
  const isInFront = useIsInFront();
  const texts = useRef(t);
  texts.current = t;
  useEffect(() => {
    let isShown = true;
    void openCliRequest(request, texts.current).then((start) => {
      if (!isShown) return;
      setNow(start);
      if (start.phase === 'login-redirect') leaveFor(signInAddress());
    });
    return () => {
      isShown = false;
    };
  }, [request]);

  const approve = async (): Promise<void> => {
    if (isSending.current) return;
    isSending.current = true;
    setNow({ phase: 'approving' });
    const error = await approveCliRequest(request, t);
    setNow(error === null ? { phase: 'done' } : { phase: 'error', error });
  };
  return (
    <div className="cli-page" data-testid="cli-auth">
      <main className="cli-card">
        <BrandWordmark />
        {now.phase === 'consent' && (
          <>
            <h1>{t(`cliAuth.${now.client}.title`)}</h1>
            <p>{t(`cliAuth.${now.client}.body`)}</p>
            <p className="cli-code">
              <span>{t('cliAuth.compare')}</span>
              <code>{request.code}</code>
            </p>
            <p className="cli-person">
              {now.displayName && <b>{now.displayName}</b>}
              {now.email}
            </p>
            <Button look="primary" disabled={!isInFront} onClick={() => void approve()}>
              {t('cliAuth.approve')}
            </Button>
            <small>{t('cliAuth.notYou')}</small>
          </>
        )}
        {now.phase === 'done' && (
          <div role="status">
            <h1>{t('cliAuth.doneTitle')}</h1>
            <p>{t('cliAuth.doneBody')}</p>
          </div>
        )}
        {now.phase === 'error' && (
          <div role="alert">
            <h1>{t('cliAuth.errorTitle')}</h1>
            <p>{now.error}</p>
          </div>
        )}
        {(now.phase === 'checking' || now.phase === 'approving' || now.phase === 'login-redirect') && (
          <div className="cli-wait" role="status">
            <span className="ds-spinner" aria-hidden="true" />
            <span>{t(now.phase === 'approving' ? 'cliAuth.approving' : 'common.loading')}</span>
          </div>
        )}
      </main>
    </div>
  );
}

// The page that the phone's own browser opens for somebody who was in another app's: a guest's work comes along, and the
// sign-in goes on where it was.
import { ArrowRight } from 'lucide-react';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import type { SlugRename } from '../../core/account/announcements.ts';
import { createLogger } from '../../core/log/logger.ts';
import { apiBase } from '../../core/service/api-address.ts';
import { AuthAttempt, attemptInQuery, authErrorFromStatus } from '../../core/sign-in/auth-attempt.ts';
import { sameSitePath } from '../../core/sign-in/same-site-path.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { type Adopted, postSignIn } from '../codes/code-requests.ts';
import { AuthPage } from '../frame/auth-page.tsx';
import { GateButton, GateSpinner, GateSubtitle, GateTitle } from '../gates/gate-shell.tsx';
import { useIsInFront } from '../gates/in-front.ts';
import { keepSignIn } from '../sign-in/keep-sign-in.ts';
import { carryAttempt } from '../sign-in/use-auth-attempt.ts';
import '../sign-in/auth-screen.css';

const log = createLogger('ContinueInBrowser');

export interface ContinueInBrowserProps {
  /** Somebody is known here, and has the guest's pages now. Answers where they go on who wanted to go to `next`. */
  onMoved(work: { guest: string; renames: readonly SlugRename[] }, next: string): string;
}

export function ContinueInBrowser({ onMoved }: ContinueInBrowserProps): ReactNode {
  const { t } = useTranslation();
  const [query] = useState(() => new URLSearchParams(location.search));
  const [outcome, setOutcome] = useState<'lost' | { asks: string } | null>(null);
  const next = sameSitePath(query.get('next'));
  const isInFront = useIsInFront();
  const hasBegun = useRef(false);
  const bring = async (isOwn: boolean): Promise<void> => {
    setOutcome(null);
    const brought = await bringAlong(query, isOwn);
    if (!brought || 'asks' in brought) return setOutcome(brought ?? 'lost');
    const { guest, adopted } = brought;
    location.replace(guest && adopted ? onMoved({ guest, renames: adopted.renames ?? [] }, next) : next);
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: begins once
  useEffect(() => {
    if (hasBegun.current) return;
    hasBegun.current = true;
    void bring(false);
  }, []);
  if (!outcome) return <GateSpinner />;
  if (outcome !== 'lost')
    return (
      <AuthPage testId="continue-own">
        <div className="as-head">
          <GateTitle>{t('signIn.continueOwnTitle')}</GateTitle>
          <GateSubtitle>{t('signIn.continueOwnBody', { name: outcome.asks })}</GateSubtitle>
        </div>
        <GateButton disabled={!isInFront} onClick={() => void bring(true)}>
          {t('signIn.continueOwnYes')}
        </GateButton>
        {/* Where the link leads on is the guest's. */}
        <GateButton quiet href="/app">
          {t('signIn.continueOwnNo')}
        </GateButton>
      </AuthPage>
    );
  return (
    <AuthPage testId="continue">
      <div className="as-head">
        <GateTitle>{t('signIn.continueLostTitle')}</GateTitle>
        <GateSubtitle>{t('signIn.continueLostBody')}</GateSubtitle>
      </div>
      <GateButton href={next}>
        {t('common.continue')}
        <ArrowRight size={16} className="au-arrow" aria-hidden="true" />
      </GateButton>
    </AuthPage>
  );
}

type Brought = { guest?: string; adopted?: Adopted } | { asks: string };

/**
 * Null when a guest's work stays behind. Whoever is no guest has nothing to bring. Somebody who is signed in here is asked by their
 * name whether it is theirs, before it comes.
 */
async function bringAlong(query: URLSearchParams, isOwn: boolean): Promise<Brought | null> {
  const record = attemptInQuery(query);
  if (record) carryAttempt(record);
  const code = query.get('h');
  if (!code) return {};
  try {
    const wish = { code, ...(isOwn && { isOwn }) };
    const { ok, status, data } = await postSignIn(apiBase(), 'POST /auth/handoff/redeem', wish, null);
    if (ok && data.asks === true) return { asks: String(data.name) };
    if (ok && typeof data.token === 'string' && data.token) {
      keepSignIn(data.token);
      return data;
    }
    log.warn('refused', status);
    if (record) new AuthAttempt(record).step('error', { error: authErrorFromStatus(status) });
  } catch (error) {
    log.warn('failed', error);
    if (record) new AuthAttempt(record).step('error', { error: 'network' });
  }
  return null;
}

// Whoever opened a link inside another app can go on in the phone's own browser, where their passwords are.
import { ArrowUpRight } from 'lucide-react';
import { type ReactNode, useEffect, useState } from 'react';
import {
  continueInBrowser,
  type HandoffBrowser,
  handoffBrowserFor,
  inAppBrowserHere,
} from '../../core/account/browser-handoff.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { createLogger } from '../../core/log/logger.ts';
import { apiBase } from '../../core/service/api-address.ts';
import { getAuthToken } from '../../core/session/auth-token.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import type { AuthAttemptHandle } from '../sign-in/use-auth-attempt.ts';
import '../frame/frame.css';

const log = createLogger('handoff');
let answer: Promise<boolean> | null = null;

/** Asked once on a page, unless the question got no answer. */
export function handoffEnabled(apiRoot: string): Promise<boolean> {
  answer ??= ask(apiRoot).catch((error) => {
    log.warn('[handoff] config failed', error);
    answer = null;
    return false;
  });
  return answer;
}

/** The browser to offer; null where there is nothing to offer. */
export function useHandoffBrowser(apiRoot: string): HandoffBrowser | null {
  const [browser, setBrowser] = useState<HandoffBrowser | null>(null);
  useEffect(() => {
    const possible = inAppBrowserHere() ? handoffBrowserFor(navigator.userAgent) : null;
    if (!possible) return;
    let isShown = true;
    void handoffEnabled(apiRoot).then((isOn) => {
      if (isOn && isShown) setBrowser(possible);
    });
    return () => {
      isShown = false;
    };
  }, [apiRoot]);
  return browser;
}

export interface HandoffOfferProps {
  attempt: AuthAttemptHandle;
  /** The path at which the other browser goes on. */
  next: string;
  terms?: boolean;
  /** Their work comes along. */
  isGuest?: boolean;
}

export function HandoffOffer({ attempt, next, terms, isGuest = false }: HandoffOfferProps): ReactNode {
  const { t } = useTranslation();
  const browser = useHandoffBrowser(apiBase());
  const [isBusy, setBusy] = useState(false);
  const [hasFailed, setFailed] = useState(false);
  if (!browser) return null;
  const leave = async (): Promise<void> => {
    setBusy(true);
    setFailed(false);
    const attemptQuery = attempt.current()?.oauthStartQuery;
    const request = {
      browser,
      isGuest,
      apiBase: apiBase(),
      authToken: getAuthToken(),
      next,
      terms,
      attemptQuery,
    };
    const result = await continueInBrowser(request);
    setBusy(false);
    if (result === 'left') attempt.handOff();
    else setFailed(true);
  };
  return (
    <div className="au-providers">
      <Button look="outline" busy={isBusy} testId="continue-in-browser" onClick={() => void leave()}>
        {t('signIn.continueIn', { browser: browser === 'safari' ? 'Safari' : 'Chrome' })}
        <ArrowUpRight size={16} aria-hidden="true" />
      </Button>
      <p className="au-small" role="status">
        {hasFailed && t('signIn.continueFailed')}
      </p>
    </div>
  );
}

async function ask(apiRoot: string): Promise<boolean> {
  const response = await fetch(`${apiRoot}/auth/handoff/config`, { credentials: 'include' });
  return response.ok && (await response.json())?.enabled === true;
}

// Where a provider's pages lead back to. In a window of its own it hands the code to the tab that waits, and closes; in the
// tab that left, it signs the person in and goes on.
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { markRealAuth } from '../../core/account/prior-session.ts';
import { apiBase } from '../../core/service/api-address.ts';
import { getAuthToken } from '../../core/session/auth-token.ts';
import { LEAVING, type LeavingRecord } from '../../core/sign-in/auth-attempt.ts';
import { LANDED } from '../../core/sign-in/landed.ts';
import type { LandingRecord } from '../../core/sign-in/oauth-landing.ts';
import { sameSitePath } from '../../core/sign-in/same-site-path.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { AuthPage } from '../frame/auth-page.tsx';
import { GateInfoIcon, GateResult, GateSpinner } from '../gates/gate-shell.tsx';
import { keepSignIn } from '../sign-in/keep-sign-in.ts';
import { OAUTH_CHANNEL, OAUTH_NEXT, type OAuthReturned, redeemOAuthCode } from './oauth-window.ts';
import type { ProviderAnswer } from './provider-answer.ts';

const ANSWER_TAKES_MS = 1500;

/** "handed-over": the other tab goes on, but this window couldn't close itself. */
type Outcome = 'working' | 'handed-over' | 'failed';

/** `goOn` hears who has signed in, and says where they go on who wanted to go to `next`. */
type GoOn = (answer: ProviderAnswer, next: string) => string;

export function OAuthReturn({ goOn }: { goOn: GoOn }): ReactNode {
  const { t } = useTranslation();
  const [outcome, setOutcome] = useState<Outcome>('working');
  const hasBegun = useRef(false);
  useEffect(() => {
    if (hasBegun.current) return;
    hasBegun.current = true;
    const query = new URLSearchParams(location.search);
    void bringBack(query.get('code'), query.get('flowAttempt') ?? '', goOn).then(setOutcome);
  }, [goOn]);
  if (outcome === 'working') return <GateSpinner />;
  const isOver = outcome === 'handed-over';
  return (
    <AuthPage testId="oauth-return">
      <GateResult
        tone={isOver ? 'teal' : 'amber'}
        icon={<GateInfoIcon />}
        title={t(isOver ? 'signIn.returnedTitle' : 'signIn.returnFailedTitle')}
        body={t(isOver ? 'signIn.returnedBody' : 'signIn.returnFailedBody')}
        primary={isOver ? undefined : { label: t('signIn.tryAgain'), href: '/login' }}
      />
    </AuthPage>
  );
}

async function bringBack(code: string | null, attempt: string, goOn: GoOn): Promise<Outcome> {
  const leaving = leavingRecord();
  if (attempt && leaving?.id === attempt) return signInHere(code, attempt, goOn);
  if (!(await handOver(code, attempt))) return 'failed';
  window.close();
  return 'handed-over';
}

async function signInHere(code: string | null, attempt: string, goOn: GoOn): Promise<Outcome> {
  const redeemed = code && (await redeemOAuthCode(apiBase(), code, attempt, getAuthToken()).catch(() => null));
  const answer = redeemed ? redeemed.answer : null;
  const landed: LandingRecord = answer ? { isNewUser: answer.isNewUser === true } : { error: 'oauth_failed' };
  localStorage.setItem(LANDED, JSON.stringify(landed));
  if (!answer) return 'failed';
  keepSignIn(answer.token);
  markRealAuth(answer.user.email);
  location.replace(goOn(answer, sameSitePath(sessionStorage.getItem(OAUTH_NEXT))));
  return 'working';
}

/** False when no tab waits for it any more. */
function handOver(code: string | null, attempt: string): Promise<boolean> {
  const channel = new BroadcastChannel(OAUTH_CHANNEL);
  return new Promise<boolean>((resolve) => {
    channel.onmessage = ({ data }: MessageEvent<OAuthReturned>) => {
      if (data?.taken && data.attempt === attempt) resolve(true);
    };
    setTimeout(() => resolve(false), ANSWER_TAKES_MS);
    channel.postMessage({ attempt, code } satisfies OAuthReturned);
  }).finally(() => channel.close());
}

function leavingRecord(): LeavingRecord | null {
  try {
    return JSON.parse(localStorage.getItem(LEAVING) ?? 'null');
  } catch {
    return null;
  }
}

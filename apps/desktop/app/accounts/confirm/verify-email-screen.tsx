// The page that the link in the confirmation's mail opens, in whatever browser people read their mail.
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { DrawnCheck } from '../../core/kit/marks/drawn-check.tsx';
import { createLogger } from '../../core/log/logger.ts';
import { apiBase } from '../../core/service/api-address.ts';
import { credentialHeaders } from '../../core/service/api-client.ts';
import { getAuthToken, hasSessionHint } from '../../core/session/auth-token.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { CodeForm } from '../codes/code-form.tsx';
import { ResendButton } from '../codes/resend-button.tsx';
import { AuthPage } from '../frame/auth-page.tsx';
import { EmailSentence } from '../frame/with-email.tsx';
import { GateIcon, GateSubtitle, GateTitle } from '../gates/gate-shell.tsx';
import { maskEmail } from './mask-email.ts';
import { useConfirmation } from './use-confirmation.ts';

const log = createLogger('VerifyEmailScreen');

/**
 * Starts from the token and address in the link, then asks whether somebody is signed in here. The
 * answer can send a confirmed account straight to the app, or change the token and address in use
 * and offer a resend. Without a session, the code can still be confirmed with the link's token.
 */
export function VerifyEmailScreen(): ReactNode {
  const { t } = useTranslation();
  const [address] = useState(() => new URLSearchParams(location.search));
  // Held as state because the probe below may put the signed-in account's token in its place.
  const [verifyToken, setVerifyToken] = useState(address.get('token') ?? '');
  const [email, setEmail] = useState(maskEmail(address.get('email') ?? ''));
  // True from the first render if there may be a session. The form stays busy until the probe
  // ends, so that no code goes out before the token is settled.
  const [isProbing, setProbing] = useState(() => mayKnowSomebody());
  const [isSignedIn, setSignedIn] = useState(false);
  const [isConfirmed, setConfirmed] = useState(false);
  const [wasSent, setSent] = useState(false);
  // No onToken is needed: after a resend the hook itself prefers the newer token to the one passed
  // here.
  const step = useConfirmation({
    verifyToken,
    bearer: getAuthToken(),
    log,
    quiet: true,
    onConfirmed(recentToken) {
      // The confirmed view covers the time until the app loads. Replacing the location keeps this
      // page, with its used link, out of the Back button's way.
      setConfirmed(true);
      location.replace(`/app?emailVerified=true${recentToken ? `&v=${encodeURIComponent(recentToken)}` : ''}`);
    },
  });

  // React's strict mode runs effects twice in development; the ref survives that, so the service
  // is asked once.
  const hasAsked = useRef(false);
  useEffect(() => {
    if (hasAsked.current || !mayKnowSomebody()) return;
    hasAsked.current = true;
    void askWhoIsHere()
      .then((account) => {
        // Nobody is signed in: the link's values stay, and no resend button appears.
        if (!account) return;
        setSignedIn(true);
        if (account.email) setEmail(maskEmail(account.email));
        // Only a plain true counts as confirmed. When the field is missing, the account is treated
        // as still waiting for its code.
        if (account.emailVerified === true) location.replace('/app');
        else setVerifyToken((given) => tokenFor(account, given));
      })
      .catch((error) => log.warn('[verify-probe] /auth/me failed', error))
      .finally(() => setProbing(false));
  }, []);

  // Comes after all the hooks, since React needs them to run in the same order on each render.
  if (isConfirmed) {
    return (
      <AuthPage depth={3} testId="verify-email">
        <div className="gate-stack" role="status">
          <GateIcon>
            <DrawnCheck size={28} />
          </GateIcon>
          <GateTitle>{t('verify.confirmed')}</GateTitle>
          <GateSubtitle>{t('verify.opening')}</GateSubtitle>
        </div>
      </AuthPage>
    );
  }
  return (
    <AuthPage depth={2} testId="verify-email">
      <div className="gate-stack">
        <GateTitle>{t('verify.title')}</GateTitle>
        <GateSubtitle>
          {email ? <EmailSentence sentence={t('signupConvert.codeBody')} email={email} /> : t('verify.body')}
        </GateSubtitle>
      </div>
      <CodeForm
        code={step.code}
        onCode={step.setCode}
        onSubmit={() => void step.confirm()}
        busy={step.busy || isProbing}
        problem={step.problem}
        label={t('verify.confirm')}
      />
      {isSignedIn && (
        <div className="cd-others">
          <ResendButton
            wait={step.wait}
            disabled={step.busy}
            onResend={() => void step.resend().then((isSent) => setSent(isSent))}
          />
        </div>
      )}
      <p className="au-small" role="status">
        {wasSent ? t('signupConvert.codeSent') : ''}
      </p>
    </AuthPage>
  );
}

interface Account {
  email?: string | null;
  emailVerified?: boolean;
  emailVerifyToken?: string;
}

/**
 * Where the link is for the account that is signed in here, its own token tells the service that whoever signed up reads the
 * mail, too: they stay signed in, and keep their password.
 */
function tokenFor({ email, emailVerifyToken = '' }: Account, given: string): string {
  // Compares with the full address in the link, not with the masked one kept in state. Case
  // counts.
  const isTheirs = email === new URLSearchParams(location.search).get('email');
  // With L in the link and A from the account: the same address gives A, another address gives L,
  // and a link without a token gives A in either case. With neither, the result is empty and
  // confirm() reports a missing token.
  return (isTheirs && emailVerifyToken) || given || emailVerifyToken;
}

/**
 * A stored token or a mere hint is reason enough to ask. Whether the session still holds is
 * decided by the answer to /auth/me.
 */
function mayKnowSomebody(): boolean {
  return getAuthToken() !== null || hasSessionHint();
}

/** Null for nobody. */
async function askWhoIsHere(): Promise<Account | null> {
  // A refusal or an unreadable body counts as nobody. A lost request rejects instead, and the
  // effect above logs it.
  const answer = await fetch(`${apiBase()}/auth/me`, { credentials: 'include', headers: credentialHeaders() });
  return answer.ok ? answer.json().catch(() => null) : null;
}

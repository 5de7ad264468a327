// The page of a share link: what somebody shares, and the button that opens it.

import { type ReactNode, useRef, useState } from 'react';
import type { ShareLinkView } from '#shared/service/gates.ts';
import { useBranding } from '../../../core/account/branding.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { statusOf } from '../../../core/service/network-error.ts';
import { useAnswer } from '../../../core/service/use-answer.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import {
  GateButton,
  GateIcon,
  GateInfoIcon,
  GateInviteIcon,
  GateResult,
  GateShell,
  GateSpinner,
  GateSubtitle,
  GateTextLink,
  GateTitle,
} from '../gate-shell.tsx';
import { tokenInPath } from '../gate-token.ts';
import { leaveFor, signInAddress } from '../gate-ways.ts';
import { errorPhase, openShareLink, peekShareLink, type SharePhase } from './share-link.ts';

/**
 * Shows what a share link leads to and opens it on a press. The token from the path is first
 * peeked at, which gives the name, the sharer and the role; only the button calls openShareLink
 * and leaves for the address that it answers. Errors from both steps are turned into a phase by
 * errorPhase, and Failure draws each phase with its own words.
 */
const log = createLogger('ShareLinkScreen');

export function ShareLinkScreen(): ReactNode {
  const token = tokenInPath(location.pathname);
  return <>{token ? <Link token={token} /> : <Failure phase="invalid" />}</>;
}

function Link({ token }: { token: string }): ReactNode {
  // The handler only logs and throws again, so useAnswer still sees the failure and its reason.
  const peek = () => peekShareLink(token).catch(failed);
  const { answer, failure, reason, again } = useAnswer('share-link', token, peek, errorPhase);
  // The phase is worked out from the error itself, so a 404 becomes "invalid" and a lost
  // connection "error". Trying again repeats the peek.
  if (failure !== null) return <Failure phase={errorPhase(reason)} onRetry={again} />;
  return answer ? <Offer token={token} view={answer} /> : <GateSpinner />;
}

function Offer({ token, view }: { token: string; view: ShareLinkView }): ReactNode {
  const { t } = useTranslation();
  const { name: brand } = useBranding();
  const [isBusy, setBusy] = useState(false);
  const [phase, setPhase] = useState<SharePhase | null>(null);
  // Set before the request and read at the next press, so a double press opens the link once even
  // if no render came between.
  const isSending = useRef(false);

  const open = async (): Promise<void> => {
    if (isSending.current) return;
    isSending.current = true;
    setBusy(true);
    try {
      leaveFor(await openShareLink(token));
    } catch (error) {
      // Opening needs a session, peeking may not. The lock and the busy mark stay on here, as the
      // browser is already leaving for the sign-in page.
      if (statusOf(error) === 401) return leaveFor(signInAddress());
      isSending.current = false;
      setBusy(false);
      setPhase(errorPhase(error));
      log.warn('open failed', { status: statusOf(error) ?? 0 });
    }
  };
  // Trying again only clears the phase and brings the offer back. Nothing is sent until the button
  // is pressed again.
  if (phase) return <Failure phase={phase} onRetry={async () => setPhase(null)} />;
  return (
    <GateShell testId="share-link">
      <div className="gate-stack">
        <GateIcon>
          <GateInviteIcon />
        </GateIcon>
        <GateTitle>{view.name}</GateTitle>
        <GateSubtitle>
          {t(`shareLink.${view.kind}`, { name: view.sharedBy })} {t(`shareLink.role.${view.role}`)}
        </GateSubtitle>
        <GateButton busy={isBusy} onClick={() => void open()}>
          {t('shareLink.open')}
        </GateButton>
        <GateTextLink href="/app">{t('gate.openApp', { brand })}</GateTextLink>
      </div>
    </GateShell>
  );
}

function Failure({ phase, onRetry }: { phase: SharePhase; onRetry?(): Promise<void> }): ReactNode {
  const { t } = useTranslation();
  const { name } = useBranding();
  // Only a general error may pass with time. For "gone", "off" and "invalid" the same request
  // would get the same answer, so they offer just the way to the app.
  const canRetry = phase === 'error' && onRetry;
  return (
    <GateShell testId="share-link">
      <GateResult
        tone="neutral"
        icon={<GateInfoIcon />}
        title={t(`shareLink.${phase}Title`)}
        body={t(`shareLink.${phase}Body`)}
        primary={canRetry ? { label: t('common.retry'), onClick: () => void onRetry() } : undefined}
        secondary={{ label: t('gate.openApp', { brand: name }), href: '/app' }}
      />
    </GateShell>
  );
}

/**
 * It never returns, so catching with it leaves the type of the peek as it was. A status of 0 in
 * the log stands for an error that has none.
 */
function failed(error: unknown): never {
  log.warn('peek failed', { status: statusOf(error) ?? 0 });
  throw error;
}

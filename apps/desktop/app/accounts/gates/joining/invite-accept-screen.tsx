// The page of an invitation into a workspace that somebody was sent by email.

import { type ReactNode, useRef, useState } from 'react';
import { addressQuery } from '../../../core/address/address-bar.ts';
import { useAnswer } from '../../../core/service/use-answer.ts';
import type { CurrentUser } from '../../../core/session/session.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { problemText } from '../gate-request.ts';
import {
  AccountWays,
  GateButton,
  GateCheckIcon,
  GateIcon,
  GateInviteIcon,
  GateNote,
  GateResult,
  GateShell,
  GateSpinner,
  GateSubtitle,
  GateTitle,
} from '../gate-shell.tsx';
import { gateToken } from '../gate-token.ts';
import { leaveFor, signInAddress } from '../gate-ways.ts';
import { InviteProblem } from '../invite-problem.tsx';
import { acceptInvite, type OpenedInvite, openInvite } from './accept-invite.ts';

/** The page says what was done before the workspace takes its place. */
export const DONE_SHOWS_MS = 600;

export interface InviteAcceptProps {
  /** Signs the person out, and settles when somebody else can sign in; false when they would rather stay. */
  onSignOut(person: CurrentUser): Promise<boolean>;
}

export function InviteAcceptScreen(props: InviteAcceptProps): ReactNode {
  const token = gateToken(addressQuery().get('token'));
  return token ? (
    <Invite {...props} token={token} />
  ) : (
    <InviteProblem testId="invite" error={null} otherwise="shareInvite.error.missingToken" />
  );
}

function Invite({ token, onSignOut }: InviteAcceptProps & { token: string }): ReactNode {
  const { t } = useTranslation();
  const otherwise = 'inviteAccept.error.couldNotLoad';
  const { answer, failure, reason } = useAnswer('invite', token, () => openInvite(token), t(otherwise));
  if (failure !== null) return <InviteProblem testId="invite" error={reason} otherwise={otherwise} />;
  return answer ? <Offer token={token} invite={answer} onSignOut={onSignOut} /> : <GateSpinner />;
}

function Offer(props: InviteAcceptProps & { token: string; invite: OpenedInvite }): ReactNode {
  const { token, onSignOut } = props;
  const { context, person } = props.invite;
  const { workspace, role, invitedBy, email } = context;
  const { t } = useTranslation();
  const [step, setStep] = useState<'open' | 'accepting' | 'done'>('open');
  const [problem, setProblem] = useState('');
  const isSending = useRef(false);
  const name = workspace?.name ?? '';

  const accept = async (): Promise<void> => {
    if (isSending.current || !workspace) return;
    isSending.current = true;
    setStep('accepting');
    setProblem('');
    try {
      await acceptInvite(token, workspace, role);
      setStep('done');
      setTimeout(() => leaveFor(`/app/${encodeURIComponent(workspace.slug)}`), DONE_SHOWS_MS);
    } catch (error) {
      isSending.current = false;
      setStep('open');
      setProblem(problemText(error, t, 'shareInvite.error.network'));
    }
  };
  const signInAsOther = async (own: CurrentUser): Promise<void> => {
    const again = signInAddress();
    if (await onSignOut(own)) leaveFor(again);
  };

  if (step === 'done') {
    return (
      <GateShell testId="invite">
        <GateResult
          icon={<GateCheckIcon />}
          title={t('inviteAccept.doneTitle', { name })}
          body={t('inviteAccept.doneBody')}
        />
      </GateShell>
    );
  }
  const isForAnother = Boolean(email && person?.email && email.toLowerCase() !== person.email.toLowerCase());
  return (
    <GateShell testId="invite">
      <div className="gate-stack">
        <GateIcon>
          <GateInviteIcon />
        </GateIcon>
        <GateTitle>{t('inviteAccept.title', { name })}</GateTitle>
        <GateSubtitle>
          {invitedBy && `${t('inviteAccept.by', { name: invitedBy })} `}
          {t(`inviteAccept.role.${role ?? 'VIEWER'}`)}
        </GateSubtitle>
        {problem && (
          <GateNote tone="rose" role="alert">
            {problem}
          </GateNote>
        )}
        {person ? (
          <>
            <GateNote tone={isForAnother ? 'amber' : 'neutral'}>
              {isForAnother
                ? t('inviteAccept.forAnother', { email, own: person.email })
                : t('inviteAccept.signedInAs', { email: person.email ?? person.displayName })}
            </GateNote>
            <GateButton busy={step === 'accepting'} disabled={!workspace} onClick={() => void accept()}>
              {t('inviteAccept.accept')}
            </GateButton>
            <button type="button" className="gate-link" onClick={() => void signInAsOther(person)}>
              {t('gate.signInOther')}
            </button>
          </>
        ) : (
          <AccountWays />
        )}
      </div>
    </GateShell>
  );
}

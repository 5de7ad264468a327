// The page of a join link: the workspace behind it, and the button that joins.

import { type ReactNode, useRef, useState } from 'react';
import type { JoinContext } from '#shared/service/gates.ts';
import { workspaceDestHref } from '../../../core/address/workspace-address.ts';
import { useAnswer } from '../../../core/service/use-answer.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { useShownWorkspaceName } from '../../../core/workspace/workspace-name.ts';
import {
  AccountWays,
  GateButton,
  GateNote,
  GateShell,
  GateSpinner,
  GateSubtitle,
  GateTitle,
} from '../gate-shell.tsx';
import { leaveFor } from '../gate-ways.ts';
import { codeFromInput } from './join-code.ts';
import { hasJoinConfirmation, joinProblemText, readJoinContext } from './join-context.ts';
import { ConfirmationCard, JoinPicture, JoinProblem, JoinResult } from './join-pieces.tsx';
import { type JoinOutcome, joinByCode } from './join-workspace.ts';

export function JoinScreen(): ReactNode {
  const { t } = useTranslation();
  const token = codeFromInput(location.pathname);
  return token ? (
    <Join token={token} />
  ) : (
    <GateShell testId="join">
      <JoinProblem text={t('join.error.missingCode')} />
    </GateShell>
  );
}

function Join({ token }: { token: string }): ReactNode {
  const { t } = useTranslation();
  const { answer, failure, reason } = useAnswer(
    'join',
    token,
    () => readJoinContext(token),
    t('join.error.notFound'),
  );
  if (failure === null && !answer) return <GateSpinner />;
  return (
    <GateShell testId="join">
      {answer ? <Offer token={token} context={answer} /> : <JoinProblem text={joinProblemText(reason, t)} />}
    </GateShell>
  );
}

function Offer({ token, context }: { token: string; context: JoinContext }): ReactNode {
  const { workspace, authed, isMember, needsApproval, role } = context;
  const { t } = useTranslation();
  const name = useShownWorkspaceName(workspace.name);
  const [isBusy, setBusy] = useState(false);
  const [outcome, setOutcome] = useState<JoinOutcome | null>(null);
  const isSending = useRef(false);

  const join = async (): Promise<void> => {
    if (isSending.current) return;
    isSending.current = true;
    setBusy(true);
    setOutcome(null);
    const answer = await joinByCode(token);
    // Who has nothing more to read goes straight to work.
    if (answer.kind === 'joined' && !hasJoinConfirmation(context))
      return leaveFor(workspaceDestHref(answer.workspace));
    isSending.current = false;
    setBusy(false);
    setOutcome(answer);
  };

  const canTryAgain = outcome?.kind === 'error' && outcome.status !== 403 && outcome.status !== 410;
  if (outcome && !canTryAgain) return <JoinResult outcome={outcome} context={context} />;
  return (
    <div className="gate-stack">
      <JoinPicture workspace={workspace} />
      <GateTitle>{t(isMember ? 'join.memberTitle' : 'join.title', { name })}</GateTitle>
      <GateSubtitle>
        {t(isMember ? 'join.memberBody' : needsApproval ? 'join.needsApproval' : `join.role.${role}`)}
      </GateSubtitle>
      <ConfirmationCard {...context} />
      {outcome?.kind === 'error' && (
        <GateNote tone="rose" role="alert">
          {outcome.message || t(outcome.key)}
        </GateNote>
      )}
      {isMember ? (
        <GateButton href={workspaceDestHref(workspace)}>{t('join.open', { name })}</GateButton>
      ) : authed ? (
        <GateButton busy={isBusy} onClick={() => void join()}>
          {t(needsApproval ? 'join.ask' : 'join.action')}
        </GateButton>
      ) : (
        <AccountWays />
      )}
    </div>
  );
}

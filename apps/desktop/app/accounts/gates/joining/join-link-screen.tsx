// A join link that joins at once, and says how that ended. Whoever has no account yet comes back to it with one.

import type { ReactNode } from 'react';
import type { JoinContext } from '#shared/service/gates.ts';
import { useAnswer } from '../../../core/service/use-answer.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { GateShell, GateSpinner } from '../gate-shell.tsx';
import { leaveFor, signInAddress } from '../gate-ways.ts';
import { codeFromInput } from './join-code.ts';
import { joinProblemText, readJoinContext } from './join-context.ts';
import { JoinProblem, JoinResult } from './join-pieces.tsx';
import { type JoinOutcome, joinByCode } from './join-workspace.ts';

export function JoinLinkScreen(): ReactNode {
  const { t } = useTranslation();
  const token = codeFromInput(location.pathname);
  return token ? (
    <Joined token={token} />
  ) : (
    <GateShell testId="join-link">
      <JoinProblem text={t('join.error.missingCode')} />
    </GateShell>
  );
}

function Joined({ token }: { token: string }): ReactNode {
  const { t } = useTranslation();
  const { answer, failure, reason } = useAnswer(
    'join',
    token,
    () => joinAtOnce(token),
    t('join.error.notFound'),
  );
  if (failure === null && !answer) return <GateSpinner />;
  return (
    <GateShell testId="join-link">
      {answer ? <JoinResult {...answer} /> : <JoinProblem text={joinProblemText(reason, t)} />}
    </GateShell>
  );
}

async function joinAtOnce(token: string): Promise<{ outcome: JoinOutcome; context: JoinContext }> {
  const context = await readJoinContext(token);
  if (!context.authed) {
    leaveFor(signInAddress());
    return new Promise(() => {});
  }
  return { context, outcome: await joinByCode(token) };
}

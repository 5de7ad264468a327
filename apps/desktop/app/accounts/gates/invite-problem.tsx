// The page of an invitation that can't be opened.
import type { ReactNode } from 'react';
import { useBranding } from '../../core/account/branding.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { problemText } from './gate-request.ts';
import { GateInfoIcon, GateResult, GateShell } from './gate-shell.tsx';

export interface InviteProblemProps {
  error: unknown;
  /** What is said of a failure that has no words of its own. */
  otherwise: string;
  testId: string;
}

export function InviteProblem({ error, otherwise, testId }: InviteProblemProps): ReactNode {
  const { t } = useTranslation();
  const { name } = useBranding();
  return (
    <GateShell testId={testId}>
      <GateResult
        tone="neutral"
        icon={<GateInfoIcon />}
        title={t('inviteAccept.problemTitle')}
        body={problemText(error, t, otherwise)}
        secondary={{ label: t('gate.openApp', { brand: name }), href: '/app' }}
      />
    </GateShell>
  );
}

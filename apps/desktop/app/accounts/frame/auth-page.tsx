// The frame of every page about an account: the sheet of the gates, into which each step comes from its side, and the
// visitor's language below.
import type { ReactNode } from 'react';
import { LanguageList } from '../../core/kit/controls/language-list.tsx';
import { GateShell } from '../gates/gate-shell.tsx';
import { AuthShowcaseContext, useRoomBeside } from './auth-showcase.ts';
import { useStepEntrance } from './step-entrance.ts';
import './frame.css';

export interface AuthPageProps {
  /** How far into the sign-in this step is. */
  depth?: number;
  /** Names the step: the next one enters, and all around it stays. */
  step?: string;
  testId?: string;
  /** Stands beside the sheet in wide windows. */
  showcase?: ReactNode;
  children: ReactNode;
}

export function AuthPage({ depth = 1, step, testId, showcase, children }: AuthPageProps): ReactNode {
  const hasShowcase = useRoomBeside() && Boolean(showcase);
  return (
    <AuthShowcaseContext value={hasShowcase}>
      <GateShell testId={testId} foot={<LanguageList />} beside={hasShowcase && showcase}>
        <AuthStep key={`${depth} ${step}`} depth={depth}>
          {children}
        </AuthStep>
      </GateShell>
    </AuthShowcaseContext>
  );
}

/** A step by itself, for the dialogs. */
export function AuthStep(props: { depth: number; children: ReactNode }): ReactNode {
  const { depth, children } = props;
  const { from, firstTop } = useStepEntrance(depth);
  return (
    <div className="au-step" data-from={firstTop ? undefined : from}>
      {children}
    </div>
  );
}

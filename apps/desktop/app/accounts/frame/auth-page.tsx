// The frame of every page about an account: the sheet of the gates, into which each step comes from its side, and the
// visitor's language below.
import type { ReactNode } from 'react';
import { LanguageList } from '../../core/kit/controls/language-list.tsx';
import { GateShell } from '../gates/gate-shell.tsx';
import { useStepEntrance } from './step-entrance.ts';
import './frame.css';

export interface AuthPageProps {
  /** How far into the sign-in this step is. A new `key` lets the next one enter. */
  depth?: number;
  testId?: string;
  children: ReactNode;
}

export function AuthPage({ depth = 1, testId, children }: AuthPageProps): ReactNode {
  return (
    <GateShell testId={testId} foot={<LanguageList />}>
      <AuthStep key={depth} depth={depth}>
        {children}
      </AuthStep>
    </GateShell>
  );
}

/** A step by itself, for the dialogs. */
export function AuthStep({ depth, children }: { depth: number; children: ReactNode }): ReactNode {
  const { from, firstTop } = useStepEntrance(depth);
  return (
    <div className="au-step" data-from={firstTop ? undefined : from}>
      {children}
    </div>
  );
}

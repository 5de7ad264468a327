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
  /** Of a step that every language has. */
  lang?: string;
  testId?: string;
  children: ReactNode;
}

export function AuthPage({ depth = 1, lang, testId, children }: AuthPageProps): ReactNode {
  return (
    <GateShell testId={testId} foot={<LanguageList />}>
      <AuthStep key={depth} depth={depth} lang={lang}>
        {children}
      </AuthStep>
    </GateShell>
  );
}

/** A step by itself, for the dialogs. */
export function AuthStep(props: { depth: number; lang?: string; children: ReactNode }): ReactNode {
  const { depth, lang, children } = props;
  const { from, firstTop } = useStepEntrance(depth);
  return (
    <div className="au-step" lang={lang} data-from={firstTop ? undefined : from}>
      {children}
    </div>
  );
}

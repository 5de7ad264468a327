// What every step is made of: a drawing, a headline, a line below it, and the buttons at the foot.
import { createContext, type ReactNode, use } from 'react';
import { Button, type ButtonProps } from '../../../core/kit/controls/button.tsx';
import type { Translate } from '../../../core/words/translate.ts';
import type { SeamEnv } from '../layer/seam-env.ts';
import type { OnboardingAnswer, OnboardingContext } from '../state/context.ts';
import { SheetFoot } from './sheet-foot.tsx';

export interface StepProps {
  env: SeamEnv;
  t: Translate;
  context: OnboardingContext;
  /** Where the sheet was as the step before ended. */
  stoodAt?: DOMRect | null;
  /** To be called once. */
  end(answer?: Omit<OnboardingAnswer, 'step'>): void;
  onLater(): void;
}

/** Of the headline, which names the sheet. */
export const TitleId = createContext('');

export interface StepPageProps {
  picture: ReactNode;
  title: string;
  line?: ReactNode;
  children?: ReactNode;
}

export function StepPage({ picture, title, line, children }: StepPageProps): ReactNode {
  return (
    <>
      <div className="tmo-stage" aria-hidden="true">
        {picture}
      </div>
      <StepTitle>{title}</StepTitle>
      {line && <p className="tmo-line">{line}</p>}
      {children}
    </>
  );
}

/** Names the sheet. */
export function StepTitle({ children }: { children: ReactNode }): ReactNode {
  return (
    <h2 id={use(TitleId)} className="tmo-title">
      {children}
    </h2>
  );
}

export interface StepFootProps {
  /** The way on. */
  go: string;
  onGo(): void;
  busy?: boolean;
  disabled?: boolean;
  /** The way past. */
  skip?: string | undefined;
  onSkip?(): void;
  note?: ReactNode;
}

export function StepFoot({ go, onGo, busy, disabled, skip, onSkip, note }: StepFootProps): ReactNode {
  return (
    <SheetFoot>
      {note && <p className="tmo-note">{note}</p>}
      {skip && (
        <Button testId="onboarding-skip" disabled={busy} onClick={onSkip}>
          {skip}
        </Button>
      )}
      <Go busy={busy} disabled={disabled} onClick={onGo}>
        {go}
      </Go>
    </SheetFoot>
  );
}

/** The main button of a step, which has the keyboard as the step comes. */
export function Go(props: ButtonProps): ReactNode {
  return <Button {...props} look="primary" data-first="" testId="onboarding-go" />;
}

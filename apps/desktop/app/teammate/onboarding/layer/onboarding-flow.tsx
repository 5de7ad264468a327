// The steps of a run, one at a time, in one sheet that stays.
import { type ReactNode, useEffect, useRef } from 'react';
import { loadScreen } from '../../../core/host/lazy-named.ts';
import { useSummonShortcut } from '../../summon/opening/use-in-window-summon.ts';
import { warmGpuHints } from '../box/screen/hints.ts';
import { STEP_VIEWS } from '../steps/step-views.tsx';
import { OnboardingSheet } from './onboarding-sheet.tsx';
import type { OnboardingRun } from './run.ts';
import type { SeamEnv } from './seam-env.ts';
import type { HeldRun } from './use-onboard-run.ts';

export interface OnboardingFlowProps extends Omit<HeldRun, 'run'> {
  env: SeamEnv;
  run: OnboardingRun;
}

export function OnboardingFlow({ env, run, context, back, answer, close }: OnboardingFlowProps): ReactNode {
  const { t } = env;
  const { step } = run;
  // Whoever searches is at work.
  useSummonShortcut(() => (step === 'ready' ? answer({ step }) : close('later')));
  // Found out, and fetched, before the box is there.
  useEffect(() => {
    if (!context.boxOffer) return;
    // What can't be had now is fetched again by the step itself.
    loadScreen(STEP_VIEWS.box!).catch(() => {});
    return warmGpuHints();
  }, [context.boxOffer]);
  const sheet = useRef<HTMLDivElement>(null);
  const stoodAt = useRef<DOMRect>(null);
  const Step = STEP_VIEWS[step];
  const view = Step && (
    <Step
      key={step}
      env={env}
      t={t}
      context={context}
      stoodAt={stoodAt.current}
      end={(given) => {
        stoodAt.current = sheet.current?.getBoundingClientRect() ?? null;
        answer({ ...given, step });
      }}
      onLater={() => close('later')}
    />
  );
  // The box has the whole window to itself.
  if (step === 'box') return view;
  return (
    <OnboardingSheet ref={sheet} t={t} step={step} onBack={back} onLater={() => close('later')}>
      {view}
    </OnboardingSheet>
  );
}

// Shows the top one of the open steps.
import { type ReactNode, useEffect, useLayoutEffect, useMemo, useRef } from 'react';
import { SheetFrame } from '../sheets/sheet-frame.tsx';
import type { StepStack } from './plan-move.ts';
import type { StepContext } from './step-context.ts';
import { readStep, tabOf } from './step-names.ts';
import { stepOf } from './steps.ts';

export function StepSheet({ ctx, stack }: { ctx: StepContext; stack: StepStack }): ReactNode {
  const { t, back, close } = ctx;
  const name = stack.at(-1)!;
  const step = stepOf(name, useStepMoves(ctx, name));
  const depth = useRef(stack.length);
  const dir = stack.length < depth.current ? -1 : 1;
  useEffect(() => {
    depth.current = stack.length;
  }, [stack.length]);
  const missing = step ? null : name;
  useEffect(() => {
    if (missing !== null) back();
  }, [missing, back]);
  if (!step) return null;
  const isSettings = isTabs(name);
  return (
    <SheetFrame
      title={step.title}
      labelledBy={step.labelledBy}
      stepKey={isSettings ? 'settings' : name}
      dir={dir}
      you={isSettings}
      youStep={step.youStep}
      wide={step.wide}
      backLabel={t('teammateStandalone.common.back')}
      closeLabel={t('teammateStandalone.common.close')}
      onBack={stack.length > 1 ? back : undefined}
      onClose={close}
      testId="teammate-sheet"
    >
      {step.body}
    </SheetFrame>
  );
}

/** An action may end after its step was left: it moves the stack no more, which then shows what the person has gone on to. */
function useStepMoves(ctx: StepContext, name: string): StepContext {
  const top = useRef<string | null>(null);
  useLayoutEffect(() => {
    top.current = name;
    return () => {
      top.current = null;
    };
  }, [name]);
  return useMemo(() => {
    const isOnTop = (): boolean => top.current === name;
    return {
      ...ctx,
      back: () => void (isOnTop() && ctx.back()),
      replace: (step) => void (isOnTop() && ctx.replace(step)),
    };
  }, [ctx, name]);
}

/** The tabs take turns in the same step. */
function isTabs(name: string): boolean {
  const { kind, id } = readStep(name);
  return kind === 'settings' && tabOf(id ?? '') !== null;
}

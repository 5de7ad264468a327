// The sheet in which the first run shows its steps. It gives way to whoever was about to write as it came.
import { type ReactNode, type RefObject, useEffect, useRef } from 'react';
import { flushSync } from 'react-dom';
import '../../../core/kit/dialogs/dialogs.css';
import { useSheetFocus } from '../../settings/sheets/sheet-focus.ts';
import { useSheetFit } from '../sheet-room/use-sheet-fit.ts';
import { StepFrame, type StepFrameProps } from '../steps/step-frame.tsx';

export interface OnboardingSheetProps extends StepFrameProps {
  ref?: RefObject<HTMLDivElement | null>;
}

export function OnboardingSheet({ ref, ...props }: OnboardingSheetProps): ReactNode {
  const own = useRef<HTMLDivElement>(null);
  const box = ref ?? own;
  useSheetFocus(box, props.onLater);
  useSheetFit(box);
  useStepFocus(box, props.step);
  useGivesWay(props.onLater);
  return (
    <div className="qd-veil">
      <StepFrame {...props} ref={box} role="dialog" aria-modal="true" tabIndex={-1} />
    </div>
  );
}

/** What was pressed has gone with its step: the next one's main button takes its place. */
function useStepFocus(box: RefObject<HTMLElement | null>, step: string): void {
  const first = useRef(step);
  useEffect(() => {
    if (first.current === step) return;
    first.current = '';
    const { current: sheet } = box;
    (sheet?.querySelector<HTMLElement>('[data-first]:enabled') ?? sheet)?.focus({ preventScroll: true });
    sheet?.querySelector('.tmo-body')?.scrollTo(0, 0);
  }, [box, step]);
}

/** Until then, a letter was meant for the screen below. */
export const NOTICED_MS = 1500;

/** The letter itself lands where the keyboard was. */
function useGivesWay(onGone: () => void): void {
  const go = useRef(onGone);
  go.current = onGone;
  useEffect(() => {
    const press = ({ key, target, altKey, ctrlKey, metaKey }: KeyboardEvent): void => {
      const isLetter = (key.length === 1 && key !== ' ') || key === 'Process';
      if (!isLetter || altKey || ctrlKey || metaKey || target instanceof HTMLInputElement) return;
      flushSync(() => go.current());
    };
    window.addEventListener('keydown', press, true);
    const stop = () => window.removeEventListener('keydown', press, true);
    const timer = setTimeout(stop, NOTICED_MS);
    return () => {
      clearTimeout(timer);
      stop();
    };
  }, []);
}

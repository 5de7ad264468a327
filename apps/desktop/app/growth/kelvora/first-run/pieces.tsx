// What the steps of the first run are made of: the line that shows how far they have come, their words, and the button that
// commits each of them.
import type { ReactNode } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import { isFirstPress } from '../../../core/kit/controls/meant-press.ts';
import { useFocusStays } from '../../../core/kit/dialogs/focus-stays.ts';
import { useHasMore } from '../kit/has-more.ts';
import type { Step } from '../model/next-steps.ts';
import './first-run.css';

/** The entries of the line, each with the steps that fall under it. */
const TRACK: readonly { name: string; steps: readonly Step[] }[] = [
  { name: 'Company', steps: ['ask', 'reading', 'understanding'] },
  { name: 'Beliefs', steps: ['beliefs'] },
  { name: 'Question', steps: ['choose'] },
  { name: 'Experiment', steps: ['experiment', 'yours'] },
  { name: 'Evidence', steps: ['record', 'interpret', 'moved'] },
  { name: 'Decision', steps: ['decide', 'done'] },
];

/** It ends in the middle of the entry that the step falls under. */
export function Track({ step }: { step: Step }): ReactNode {
  const at = TRACK.findIndex(({ steps }) => steps.includes(step));
  return (
    <div className="kl-light-track" role="img" aria-label={`${TRACK[at]!.name}, ${at + 1} of ${TRACK.length}`}>
      <i style={{ width: `${((at + 0.5) / TRACK.length) * 100}%` }} />
    </div>
  );
}

/** Holds one step after the other, and alone can scroll. */
export function Column({ children }: { children: ReactNode }): ReactNode {
  const [column, hasMore] = useHasMore<HTMLElement>(children);
  useFocusStays(column);
  return (
    <main ref={column} className={hasMore ? 'kl-light-hasmore' : undefined} tabIndex={-1}>
      {children}
    </main>
  );
}

export interface PrimaryProps {
  children: ReactNode;
  onClick?(): void;
  disabled?: boolean;
  /** The console can't do it: the button only notes what the person did. */
  off?: boolean;
  submit?: boolean;
  /** Quick presses count one by one. Otherwise the second one does nothing: by then the next step stands there. */
  repeats?: boolean;
}

export function Primary({ children, onClick, disabled, off, submit, repeats }: PrimaryProps): ReactNode {
  return (
    <Button
      look="primary"
      className="kl-light-primary"
      type={submit ? 'submit' : 'button'}
      disabled={disabled}
      onClick={(press) => (repeats || isFirstPress(press)) && onClick?.()}
    >
      <i aria-hidden="true" data-off={off || undefined} />
      {children}
    </Button>
  );
}

export interface StepWordsProps {
  eyebrow: string;
  title: ReactNode;
  /** What the decision is about, in a sentence or two. */
  children?: ReactNode;
}

export function StepWords({ eyebrow, title, children }: StepWordsProps): ReactNode {
  return (
    <header className="kl-light-words">
      <small>{eyebrow}</small>
      <h1>{title}</h1>
      {children && <p>{children}</p>}
    </header>
  );
}

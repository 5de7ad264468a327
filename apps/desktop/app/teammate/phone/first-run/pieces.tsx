// What each step of a phone's first run draws.
import type { ReactNode } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import { SheetFoot } from '../../onboarding/steps/sheet-foot.tsx';

export function Check(): ReactNode {
  return (
    <svg className="pf-check" viewBox="0 0 24 24" width="24" height="24" aria-hidden="true">
      <circle cx="12" cy="12" r="11" />
      <path d="M7 12.5l3.4 3.4L17 9.2" />
    </svg>
  );
}

export interface ActsProps {
  label: string;
  onGo(): void;
  disabled?: boolean;
  busy?: boolean;
  /**
   * Drawn only together with onQuiet; with either one missing, the primary button stands alone.
   */
  quiet?: string | undefined;
  onQuiet?: (() => void) | undefined;
  /** The step's. */
  testId: string;
}

/**
 * While busy, the quiet button is disabled too; `disabled` alone leaves it usable, so a person can
 * still pass over a step whose main action isn't possible yet. Both test ids are built from
 * testId, as in "x-skip" and "x-primary".
 */
export function Acts({ label, onGo, disabled, busy, quiet, onQuiet, testId }: ActsProps): ReactNode {
  return (
    <SheetFoot>
      {quiet && onQuiet && (
        <Button testId={`${testId}-skip`} disabled={busy} onClick={onQuiet}>
          {quiet}
        </Button>
      )}
      <Button look="primary" data-first="" testId={`${testId}-primary`} {...{ disabled, busy }} onClick={onGo}>
        {label}
      </Button>
    </SheetFoot>
  );
}

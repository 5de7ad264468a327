// The button that sends a form. As long as something is missing it can't be pressed, and what is missing stands beside it.
import { type ReactNode, useId } from 'react';
import { Button } from '../../core/kit/controls/button.tsx';
import './form.css';

export interface SendBarProps {
  label: string;
  /** What the list of missing things begins with. */
  missingLabel: string;
  missing: readonly string[];
  isBusy: boolean;
  /** Something else is still under way, such as an upload. */
  isWaiting?: boolean;
}

export function SendBar({ label, missingLabel, missing, isBusy, isWaiting }: SendBarProps): ReactNode {
  const id = useId();
  const isReady = missing.length === 0;
  return (
    <div className="pk-send">
      <Button
        type="submit"
        look="primary"
        busy={isBusy}
        disabled={!isReady || isWaiting}
        aria-describedby={isReady ? undefined : id}
      >
        {label}
      </Button>
      {!isReady && (
        <small id={id}>
          {missingLabel} {missing.join(', ')}
        </small>
      )}
    </div>
  );
}

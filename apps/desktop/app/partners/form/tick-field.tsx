import type { ReactNode } from 'react';
import './form.css';

export interface TickFieldProps {
  isOn: boolean;
  onChange(isOn: boolean): void;
  /** It has to be ticked, and isn't. */
  invalid?: boolean;
  children: ReactNode;
}

/** What somebody agrees to. */
export function TickField({ isOn, onChange, invalid, children }: TickFieldProps): ReactNode {
  return (
    <label className="pk-tick" data-invalid={invalid || undefined}>
      <input
        type="checkbox"
        checked={isOn}
        aria-invalid={invalid || undefined}
        onChange={({ target }) => onChange(target.checked)}
      />
      <span>{children}</span>
    </label>
  );
}

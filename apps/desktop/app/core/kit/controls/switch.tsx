// Something that is on or off, and takes effect at once.
import type { ReactNode } from 'react';
import './switch.css';

export interface SwitchProps {
  isOn: boolean;
  /** What it switches. */
  label: string;
  id?: string;
  disabled?: boolean;
  testId?: string;
  onChange(isOn: boolean): void;
}

export function Switch({ isOn, label, id, disabled, testId, onChange }: SwitchProps): ReactNode {
  return (
    <button
      type="button"
      id={id}
      className="ds-switch"
      role="switch"
      aria-checked={isOn}
      aria-label={label}
      disabled={disabled}
      data-testid={testId}
      onClick={() => onChange(!isOn)}
    />
  );
}

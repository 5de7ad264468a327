// One colour that the person can change: a round swatch that opens the system's colour picker.
import type { ReactNode } from 'react';
import './design.css';

export interface ColorWellProps {
  label: string;
  /** A hexadecimal colour. */
  value: string;
  onChange(value: string): void;
  testId?: string;
}

export function ColorWell({ label, value, onChange, testId }: ColorWellProps): ReactNode {
  return (
    <div className="dp-well" data-testid={testId}>
      <span className="dp-swatch" style={{ background: value }}>
        <input
          type="color"
          aria-label={label}
          value={value}
          onChange={(event) => onChange(event.target.value)}
        />
      </span>
      <span>{label}</span>
      <code>{value.toUpperCase()}</code>
    </div>
  );
}

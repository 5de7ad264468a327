import type { ReactNode } from 'react';
import './portal-parts.css';

export interface MoneyStatProps {
  label: string;
  /** A line for each currency. */
  value: readonly string[];
  tone: 'plain' | 'warn' | 'good' | 'accent';
}

export function MoneyStat({ label, value, tone }: MoneyStatProps): ReactNode {
  return (
    <div className="pk-stat" data-tone={tone}>
      <dt>{label}</dt>
      <dd>
        {value.map((line) => (
          <span key={line}>{line}</span>
        ))}
      </dd>
    </div>
  );
}

import type { ReactNode } from 'react';
import '../kit/portal-parts.css';
import './affiliate.css';

export interface StatCardProps {
  label: string;
  /** A line for each. */
  value: readonly string[];
  /** A colour. */
  accent?: string;
}

export function StatCard({ label, value, accent = 'var(--ds-ink)' }: StatCardProps): ReactNode {
  return (
    <div className="pk-stat af-stat">
      <dt>{label}</dt>
      <dd style={{ color: accent }}>
        {value.map((line) => (
          <span key={line}>{line}</span>
        ))}
      </dd>
    </div>
  );
}

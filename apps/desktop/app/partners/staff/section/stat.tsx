import type { ReactNode } from 'react';
import './section.css';

export interface StatProps {
  label: string;
  value: ReactNode;
  colour?: string;
}

/** A figure of the whole programme, in a `<dl className="pst-stats">`. */
export function Stat({ label, value, colour }: StatProps): ReactNode {
  return (
    <div className="pst-stat">
      <dt>{label}</dt>
      <dd style={{ color: colour }}>{value}</dd>
    </div>
  );
}

// A few figures beside one another, each with its name.
import type { ReactNode } from 'react';
import { LiveNumber } from './live-number.tsx';
import './figure-row.css';

export interface Figure {
  label: ReactNode;
  /** A number counts up to where it stands. */
  value: number | string;
  format?(shown: number): string;
  /** Beside the value, or below it in a grid. */
  note?: ReactNode;
  delayMs?: number;
  testId?: string;
}

export interface FigureRowProps {
  figures: readonly Figure[];
  /** "line": as they come. "grid": larger, over the whole width. "below": the names under their figures. */
  look?: 'line' | 'grid' | 'below';
  testId?: string;
}

export function FigureRow({ figures, look = 'line', testId }: FigureRowProps): ReactNode {
  return (
    <dl className="ds-figures" data-look={look} data-testid={testId}>
      {figures.map(({ label, value, note, ...shown }, at) => (
        <div key={at}>
          <dt>{label}</dt>
          <dd>
            <LiveNumber value={value} {...shown} /> {note && <small>{note}</small>}
          </dd>
        </div>
      ))}
    </dl>
  );
}

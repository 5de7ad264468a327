// Steps one below the other, each with its figure, a bar, and what there is to say of it. What a step's bar and words are follows
// from rules of its own on almost every sheet: this only draws them.
import type { ReactNode } from 'react';
import './sheet.css';
import { Track } from './track.tsx';

export interface StepRow {
  key: string;
  label: ReactNode;
  /** In bold, with its caption after it. */
  value: ReactNode;
  caption?: ReactNode;
  /** In per cent of the bar. */
  filled: number;
  color?: string;
  opacity?: number;
  /** Under the bar; what is missing is left out. */
  lines?: readonly (string | null | undefined | false)[];
  /** Begins a new group. */
  heading?: string | undefined;
}

export function StepRows({ rows }: { rows: readonly StepRow[] }): ReactNode {
  return (
    <ol className="sh-steps">
      {rows.map(({ key, label, value, caption, lines = [], heading, ...track }) => (
        <li key={key}>
          {heading && <h3>{heading}</h3>}
          <span>{label}</span>
          <span>
            <b>{value}</b> {caption && <small>{caption}</small>}
          </span>
          <Track {...track} />
          {lines.map((line) => line && <small key={line}>{line}</small>)}
        </li>
      ))}
    </ol>
  );
}

export function Tag({ isPending = false, children }: { isPending?: boolean; children: ReactNode }): ReactNode {
  return (
    <span className="sh-tag" data-pending={isPending || undefined}>
      {children}
    </span>
  );
}

/** For a figure that the service doesn't record yet. */
export const PendingTag = ({ children = 'not recording yet' }: { children?: string }): ReactNode => (
  <Tag isPending>{children}</Tag>
);

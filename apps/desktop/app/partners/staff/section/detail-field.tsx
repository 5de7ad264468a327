import type { ReactNode } from 'react';
import './section.css';

export interface DetailFieldProps {
  label: string;
  /** Without one, there is no line. */
  value: ReactNode;
  /** For codes and numbers. */
  mono?: boolean;
  /** Over the whole width, for long texts. */
  wide?: boolean;
}

/** One thing that is known of somebody, in a `<dl className="pst-details">`. */
export function DetailField({ label, value, mono, wide }: DetailFieldProps): ReactNode {
  if (!value) return null;
  return (
    <div className="pst-detail" data-mono={mono || undefined} data-wide={wide || undefined}>
      <dt>{label}</dt>
      <dd dir="auto">{value}</dd>
    </div>
  );
}

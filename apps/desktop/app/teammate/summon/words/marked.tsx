import { memo, type ReactNode } from 'react';
import './marked.css';
import { matchRanges, splitMarked } from './match-marks.ts';

interface MarkedProps {
  line: string;
  ask: string;
  date?: string;
}

/** A line in which the words of the ask are marked, but not in its date. */
export const Marked = memo(function Marked({ line, ask, date }: MarkedProps): ReactNode {
  return splitMarked(line, matchRanges(line, ask, date)).map(({ s, on }, at) =>
    on ? (
      <mark key={at} className="sm-mark">
        {s}
      </mark>
    ) : (
      s
    ),
  );
});

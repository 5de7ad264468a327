import { memo, type ReactNode } from 'react';
import './marked.css';
import { matchRanges, splitMarked } from './match-marks.ts';

/** A line in which the words of the ask are marked. */
export const Marked = memo(function Marked({ line, ask }: { line: string; ask: string }): ReactNode {
  return splitMarked(line, matchRanges(line, ask)).map(({ s, on }, at) =>
    on ? (
      <mark key={at} className="sm-mark">
        {s}
      </mark>
    ) : (
      s
    ),
  );
});

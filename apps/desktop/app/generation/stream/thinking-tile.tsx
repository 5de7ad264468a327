// Stands where a page will be while there is nothing of it to see: an empty sheet, the time, and what happens meanwhile.
import { type ReactNode, useState } from 'react';
import { useNow } from '../../core/kit/use-now.ts';
import { formatEtaShort } from '../status/clocks.ts';

const LINE_MS = 2200;
const TICK_MS = 1000;
/**
 * The widths also serve as React keys, so no two may be equal.
 */
const BARS = [62, 94, 88, 54];

export function TileThinking({ title, lines }: { title: string; lines: readonly string[] }): ReactNode {
  const elapsed = useElapsed();
  // One more line every 2200 ms, and the last one stays: after 5000 ms current is 2 and three
  // lines show. With no lines it is -1, the slice is empty, and just the title and the time
  // remain.
  const current = Math.min(lines.length - 1, Math.floor(elapsed / LINE_MS));
  return (
    <div className="gtt">
      <div className="gtt-sheet" aria-hidden="true">
        {BARS.map((width) => (
          <span key={width} style={{ inlineSize: `${width}%` }} />
        ))}
      </div>
      <div className="gtt-words">
        <p className="gtt-title">
          <span className="gss-dot" aria-hidden="true" />
          {title}
          <time>{formatEtaShort(elapsed / 1000)}</time>
        </p>
        <ol>
          {lines.slice(0, current + 1).map((line, at) => (
            <li key={line} data-live={at === current || undefined}>
              {line}
            </li>
          ))}
        </ol>
      </div>
    </div>
  );
}

function useElapsed(): number {
  // The initializer runs on the first render alone, so the ticks of useNow don't move the start.
  const [begun] = useState(() => Date.now());
  const now = useNow(TICK_MS);
  return now - begun;
}

// What stands in the place of the questions until the first one comes: a few words on what happens, and the shape of what comes.
import { type ReactNode, useEffect, useState } from 'react';
import { useTranslation } from '../../core/words/provider.tsx';
import { wordsOf } from './reveal.ts';

/** How long each line stays. */
export const STATUS_HOLD_MS = [1500, 1900, 2600];
export const STATUS_WORD_MS = 60;
export const STATUS_OUT_MS = 320;
export const SLOW_AFTER_MS = 9000;
/** A bar for the question and some for its chips, by their widths in letters. */
export const GHOST_ROWS = [
  [22, 9, 12, 7],
  [16, 11, 8],
  [26, 7, 10, 13, 6],
];

export function IntakeWaiting(): ReactNode {
  return (
    <>
      <StatusLine />
      <div className="iq-ghosts" aria-hidden="true">
        {GHOST_ROWS.map(([label, ...chips]) => (
          <div key={label}>
            <i style={{ width: `${label}ch` }} />
            <p>
              {chips.map((width) => (
                <i key={width} style={{ width: `${width}ch` }} />
              ))}
            </p>
          </div>
        ))}
      </div>
    </>
  );
}

/** The last line stays until it takes too long. */
function StatusLine(): ReactNode {
  const { t } = useTranslation();
  const [at, setAt] = useState(0);
  const [isLeaving, setLeaving] = useState(false);
  const [isSlow, setSlow] = useState(false);
  const line = t(isSlow ? 'intake.status.slow' : `intake.status.${at}`);
  useEffect(() => {
    const timer = setTimeout(() => setSlow(true), SLOW_AFTER_MS);
    return () => clearTimeout(timer);
  }, []);
  useEffect(() => {
    if (at === STATUS_HOLD_MS.length - 1) return;
    const hold = setTimeout(() => setLeaving(true), STATUS_HOLD_MS[at]);
    const next = setTimeout(() => {
      setLeaving(false);
      setAt(at + 1);
    }, STATUS_HOLD_MS[at]! + STATUS_OUT_MS);
    return () => {
      clearTimeout(hold);
      clearTimeout(next);
    };
  }, [at]);
  return (
    <p className="iq-status" role="status" aria-label={line} data-leaving={(isLeaving && !isSlow) || undefined}>
      {wordsOf(line).map((word, place) => (
        <span key={`${line}${place}`} style={{ animationDelay: `${place * STATUS_WORD_MS}ms` }}>
          {word}{' '}
        </span>
      ))}
    </p>
  );
}

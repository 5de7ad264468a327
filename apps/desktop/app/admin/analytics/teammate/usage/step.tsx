// A step on the way from a visit to the right file.
import type { ReactNode } from 'react';
import { fmtInt } from '../../sheet/numbers.ts';
import { StepRows, Tag } from '../../sheet/step-rows.tsx';
import type { PathRow } from './path-rows.ts';

/**
 * Turns path rows into what StepRows draws. Whatever is not named in the destructuring goes on to
 * StepLabel, so a new field of PathRow lands there unless it is taken out here. isNotCounted is
 * taken out because it also decides the value and the caption: a dash, and no share.
 */
export function Steps({ rows }: { rows: readonly PathRow[] }): ReactNode {
  return (
    <div className="tu-steps">
      <StepRows
        rows={rows.map(({ key, value, share, width, drop, outside, isNotCounted, ...row }) => ({
          key,
          label: <StepLabel {...row} isNotCounted={isNotCounted} />,
          value: isNotCounted ? '—' : fmtInt(value),
          caption: isNotCounted ? null : share,
          filled: width,
          lines: [drop, outside],
        }))}
      />
    </div>
  );
}

type StepLabelProps = Pick<PathRow, 'label' | 'note' | 'isBiggest' | 'isNotCounted'>;

export function StepLabel({ label, note, isBiggest, isNotCounted }: StepLabelProps): ReactNode {
  return (
    <>
      {label} {isBiggest && <Tag>Biggest drop</Tag>}
      {isNotCounted && <Tag isPending>Not counted</Tag>}
      {note && <small className="tu-note">{note}</small>}
    </>
  );
}

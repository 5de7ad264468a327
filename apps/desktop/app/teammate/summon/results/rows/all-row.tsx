// One row of everything that was found.
import { Check } from 'lucide-react';
import type { ReactNode } from 'react';
import type { FindRow } from '#shared/asks/records/find-row.ts';
import type { MineHost } from '#shared/teammate/records/mine.ts';
import { useTranslation } from '../../../../core/words/provider.tsx';
import { dayLabel } from '../../words/date-label.ts';
import { sizeWords } from '../../words/send-summary.ts';
import './result-row.css';
import { RowFace } from './row-face.tsx';

export interface AllRowProps {
  row: FindRow;
  host: { mine?: MineHost };
  locale: string;
  /** Whether it is among those that go. Absent where none can be picked. */
  on?: boolean;
  onTick?(): void;
  onOpen(): void;
}

export function AllRow({ row, host, locale, on, onTick, onOpen }: AllRowProps): ReactNode {
  const { t } = useTranslation();
  const { ref, name, folder, sizeBytes } = row;
  const when = dayLabel(row.look?.takenAt ?? row.shotAt ?? row.modifiedAt, locale);
  const facts = [folder, when, sizeBytes === undefined ? '' : sizeWords(sizeBytes, locale)];
  return (
    <div
      className="sm-row"
      role="option"
      tabIndex={-1}
      aria-selected={on === true}
      title={name}
      data-ref={ref}
      onClick={onOpen}
    >
      <RowFace row={row} mine={host.mine} />
      <span className="sm-row-text">
        <strong dir="auto">{name}</strong>
        <small dir="auto">{facts.filter(Boolean).join(' · ')}</small>
      </span>
      {on !== undefined && onTick && (
        // By key, the list itself puts the chosen row in or takes it out.
        <span
          className="sm-row-tick"
          aria-hidden="true"
          data-on={on || undefined}
          title={t(on ? 'teammate.w3.send.takeOut' : 'teammate.w3.send.putIn', { name })}
          onClick={(event) => {
            event.stopPropagation();
            onTick();
          }}
        >
          {on && <Check size={14} />}
        </span>
      )}
    </div>
  );
}

// One row of everything that was found.
import { Check } from 'lucide-react';
import { memo, type ReactNode } from 'react';
import type { FindRow } from '#shared/asks/records/find-row.ts';
import type { MineHost } from '#shared/teammate/records/mine.ts';
import { useTranslation } from '../../../../core/words/provider.tsx';
import { sentDay } from '../../words/date-label.ts';
import { sizeWords } from '../../words/send-summary.ts';
import './result-row.css';
import { RowFace } from './row-face.tsx';

export interface AllRowProps {
  row: FindRow;
  mine: MineHost | undefined;
  id?: string;
  /** The keyboard is there. */
  isChosen?: boolean;
  locale: string;
  /** Whether it is among those that go. Absent where none can be picked. */
  on?: boolean;
  /**
   * The tick is drawn only if this is given and `on` is not undefined. False is a state of its
   * own: an empty tick that can be set. Without `on`, `aria-selected` follows the keyboard
   * instead.
   */
  onTick?(): void;
  onOpen(): void;
}

/**
 * `memo` compares each prop by identity, so a parent that passes a new `onOpen` or `row` at every
 * draw makes every row draw again.
 */
export const AllRow = memo(function AllRow(props: AllRowProps): ReactNode {
  const { row, mine, locale, id, isChosen, on, onTick, onOpen } = props;
  const { t } = useTranslation();
  const { ref, name, folder, sizeBytes } = row;
  // The first date that is there wins: a photo taken in May and changed in June shows the day in
  // May.
  const when = sentDay(row.look?.takenAt ?? row.shotAt ?? row.modifiedAt, locale);
  // What is unknown becomes an empty text and is filtered out below, so a row without a folder
  // begins with its day and not with a dot.
  const facts = [folder, when, sizeBytes === undefined ? '' : sizeWords(sizeBytes, locale)];
  return (
    <div
      id={id}
      className="sm-row"
      role="option"
      tabIndex={-1}
      aria-selected={on ?? isChosen === true}
      data-chosen={isChosen || undefined}
      title={name}
      data-ref={ref}
      onClick={onOpen}
    >
      <RowFace row={row} mine={mine} />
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
            // The tick lies inside the row, whose own click opens the file; without this, ticking
            // would open it too.
            event.stopPropagation();
            onTick();
          }}
        >
          {on && <Check size={14} />}
        </span>
      )}
    </div>
  );
});

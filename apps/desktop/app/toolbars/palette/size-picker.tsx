// How many rows and columns a new table has: pointed at, or chosen with the arrow keys.
import { type KeyboardEvent, type ReactNode, useState } from 'react';
import type { Translate } from '../../core/words/translate.ts';
import { focusFirst, InsertSubPanel } from './sub-panel.tsx';

const MOST = 8;
const FIRST = { rows: 3, columns: 3 };

export interface SizePickerProps {
  t: Translate;
  title: string;
  onPick(rows: number, columns: number): void;
  onBack(): void;
}

/**
 * The whole grid is one button, so the keyboard has a single stop and the arrows change `size`
 * instead of moving the focus. The label and the polite live text both follow that size.
 */
export function SizePicker({ t, title, onPick, onBack }: SizePickerProps): ReactNode {
  const [size, setSize] = useState(FIRST);
  const { rows, columns } = size;
  const onKey = (event: KeyboardEvent) => {
    // From right to left the columns grow to the left, so there ArrowLeft adds a column.
    const isRtl = getComputedStyle(event.currentTarget).direction === 'rtl';
    const side = isRtl ? -1 : 1;
    const [down, across] =
      { ArrowDown: [1, 0], ArrowUp: [-1, 0], ArrowRight: [0, side], ArrowLeft: [0, -side] }[event.key] ?? [];
    // Other keys pass through, so Enter and Space still press the button.
    if (down === undefined || across === undefined) return;
    event.preventDefault();
    event.stopPropagation();
    setSize({ rows: held(rows + down), columns: held(columns + across) });
  };
  return (
    <InsertSubPanel t={t} title={title} onBack={onBack} testId="insert-size-picker">
      <button
        type="button"
        ref={focusFirst}
        className="ip-sizes"
        data-testid="insert-sizes"
        aria-label={t('insert.size', { rows, columns })}
        onKeyDown={onKey}
        onPointerMove={(event) => {
          // Between the cells the target is the button itself, which has no row or column; the
          // size then stays as it was.
          const { row, column } = (event.target as HTMLElement).dataset;
          if (row && column) setSize({ rows: Number(row), columns: Number(column) });
        }}
        onClick={(event) => {
          // A click on a cell takes that cell, even if no pointer move came before it. A press by
          // keyboard has the button as its target and takes the size in state.
          const { row, column } = (event.target as HTMLElement).dataset;
          onPick(Number(row ?? rows), Number(column ?? columns));
        }}
      >
        {Array.from({ length: MOST * MOST }, (_, at) => {
          // Rows and columns count from 1: the cell at 10 is row 2, column 3.
          const [row, column] = [Math.floor(at / MOST) + 1, (at % MOST) + 1];
          return (
            <span
              key={`${row}x${column}`}
              data-row={row}
              data-column={column}
              data-on={(row <= rows && column <= columns) || undefined}
            />
          );
        })}
      </button>
      <p className="ip-size" aria-live="polite">
        {t('insert.size', { rows, columns })}
      </p>
    </InsertSubPanel>
  );
}

function held(count: number): number {
  return Math.min(MOST, Math.max(1, count));
}

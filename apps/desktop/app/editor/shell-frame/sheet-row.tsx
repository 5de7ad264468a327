// One row of a sheet that rises from the bottom edge.
import type { ReactNode } from 'react';
import './rail-parts.css';

export interface SheetRowProps {
  label: string;
  onClick(): void;
  danger?: boolean;
  /** The icon points the other way. */
  flip?: boolean;
  testId?: string;
  /** The paths of an icon that is drawn in lines on a box of 24 units. */
  icon: ReactNode;
}

export function SheetRow({ label, onClick, danger, flip, testId, icon }: SheetRowProps): ReactNode {
  return (
    <button
      type="button"
      className={danger ? 'lx-sheet-row is-danger' : 'lx-sheet-row'}
      data-testid={testId}
      onClick={onClick}
    >
      <svg
        className={flip ? 'lx-flip' : undefined}
        width={20}
        height={20}
        viewBox="0 0 24 24"
        fill="none"
        stroke="currentColor"
        strokeWidth={1.9}
        strokeLinecap="round"
        strokeLinejoin="round"
        aria-hidden="true"
      >
        {icon}
      </svg>
      <span>{label}</span>
    </button>
  );
}

// The small menu beside the designs, for the keyboard as much as for the pointer.
import type { KeyboardEvent, ReactNode } from 'react';
import './design.css';

export interface DesignMenuEntry {
  icon: ReactNode;
  label: string;
  onClick(): void;
}

export interface DesignMenuProps {
  label: string;
  entries: readonly DesignMenuEntry[];
  /** Leaves the menu for the row that it was opened from. */
  backToRow(): void;
  onClose(): void;
}

const FIRST_MS = 40;
const STEP_MS = 35;

export function DesignMenu({ label, entries, backToRow, onClose }: DesignMenuProps): ReactNode {
  const onKeyDown = (event: KeyboardEvent<HTMLElement>) => {
    const { key } = event;
    if (key === 'Tab') {
      onClose();
    } else if (key === 'Escape' || key === 'ArrowLeft') {
      event.preventDefault();
      event.stopPropagation();
      backToRow();
    } else if (key === 'ArrowDown' || key === 'ArrowUp') {
      event.preventDefault();
      const items = [...event.currentTarget.querySelectorAll<HTMLElement>('button[role="menuitem"]')];
      const now = items.indexOf(document.activeElement as HTMLElement);
      items.at(key === 'ArrowDown' ? (now + 1) % items.length : Math.max(now, 0) - 1)?.focus();
    }
  };
  return (
    <div className="ds-menu dp-menu" role="menu" tabIndex={-1} aria-label={label} onKeyDown={onKeyDown}>
      {entries.map((entry, index) => (
        <button
          key={entry.label}
          type="button"
          role="menuitem"
          className="ds-menu-row"
          style={{ animationDelay: `${FIRST_MS + STEP_MS * index}ms` }}
          onClick={entry.onClick}
        >
          {entry.icon}
          <span>{entry.label}</span>
        </button>
      ))}
    </div>
  );
}

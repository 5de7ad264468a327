// The round button that opens the search of a side rail.
import { Search } from 'lucide-react';
import type { ReactNode } from 'react';
import './rail-parts.css';

export interface RailSearchButtonProps {
  open: boolean;
  label: string;
  onToggle(): void;
  testId?: string;
}

/**
 * The button keeps no state of its own: the owner must change open when onToggle is called. The
 * label is both the spoken name and the tooltip, because the icon is hidden from screen readers.
 */
export function RailSearchButton({ open, label, onToggle, testId }: RailSearchButtonProps): ReactNode {
  return (
    <button
      type="button"
      className="lx-rail-round lx-rail-pill-focus"
      aria-label={label}
      aria-expanded={open}
      title={label}
      data-testid={testId}
      onClick={onToggle}
    >
      <Search size={16} aria-hidden="true" />
    </button>
  );
}

// The row at the top of the card: what people do most with an element, as icons.
import { Ellipsis } from 'lucide-react';
import type { ReactNode } from 'react';
import { useArrowRow } from './tools/arrow-row.ts';

export interface QuickAction {
  id: string;
  label: string;
  icon: ReactNode;
  /** It takes something away. */
  danger?: boolean;
  disabled?: boolean;
  /** At the row's far end. */
  end?: boolean;
  onClick(): void;
}

/** Shows or hides the tools that there are beside the quick actions. */
export interface MoreToggle {
  label: string;
  open: boolean;
  onToggle(): void;
}

export function QuickActions({
  actions,
  more,
  label,
}: {
  actions: readonly QuickAction[];
  more?: MoreToggle;
  label?: string;
}): ReactNode {
  const row = useArrowRow();
  return (
    <div {...row} className="lxp-quick" role="toolbar" aria-label={label}>
      {actions.filter((action) => !action.end).map(quickButton)}
      <span className="lxp-space" />
      {actions.filter((action) => action.end).map(quickButton)}
      {more && (
        <button
          type="button"
          className="ds-button"
          data-icon-only=""
          data-tip={more.label}
          aria-label={more.label}
          aria-expanded={more.open}
          data-testid="popup-more"
          onClick={more.onToggle}
        >
          <Ellipsis size={18} aria-hidden="true" />
        </button>
      )}
    </div>
  );
}

function quickButton({ id, label, icon, danger, disabled, onClick }: QuickAction): ReactNode {
  return (
    <button
      key={id}
      type="button"
      className="ds-button"
      data-icon-only=""
      data-tip={label}
      data-danger={danger || undefined}
      data-testid={`popup-${id}`}
      aria-label={label}
      disabled={disabled}
      onClick={onClick}
    >
      {icon}
    </button>
  );
}

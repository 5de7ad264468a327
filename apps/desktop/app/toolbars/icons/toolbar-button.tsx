// The buttons of the toolbar that puts things into the page.
import type { ReactNode } from 'react';
import { styleOnce } from '../../editor/popup/popup-styles.ts';
import { keepInPage } from '../bar/press.ts';
import css from './toolbar-button.css?inline';

export interface ToolbarButtonProps {
  icon: ReactNode;
  label: string;
  /** A longer hint. */
  tooltip?: string;
  onClick?(event: React.MouseEvent<HTMLButtonElement>): void;
  disabled?: boolean;
  /** Its function is on. */
  active?: boolean;
  badge?: number;
  dataGuide?: string;
  dataTestId?: string;
  showLabel?: boolean;
}

const ensureStyles = styleOnce('lx-toolbar-button-css', css);
/** A hint so much longer than the name is a sentence, and takes several lines. */
const LONGER_BY = 8;

export function ToolbarButton(props: ToolbarButtonProps): ReactNode {
  const { icon, label, tooltip, onClick, disabled, active, badge, dataGuide, dataTestId, showLabel } = props;
  ensureStyles();
  const isLong = tooltip !== undefined && tooltip.length > label.length + LONGER_BY;
  return (
    <span className="tb-place">
      <button
        type="button"
        className="tb-button"
        data-on={active || undefined}
        data-wide={showLabel || undefined}
        data-guide={dataGuide}
        data-testid={dataTestId}
        title={tooltip ?? label}
        aria-label={label}
        disabled={disabled}
        onMouseDown={keepInPage}
        onClick={onClick}
      >
        {icon}
        {showLabel && <span>{label}</span>}
      </button>
      {badge !== undefined && badge > 0 && <span className="tb-badge">{badge}</span>}
      <span className="tb-tip" data-long={isLong || undefined} aria-hidden="true">
        {tooltip ?? label}
      </span>
    </span>
  );
}

export interface ToolbarGroupProps {
  children: ReactNode;
  label?: string;
  /** The name stands above the row instead of floating over it. */
  inline?: boolean;
}

export function ToolbarGroup({ children, label, inline }: ToolbarGroupProps): ReactNode {
  ensureStyles();
  return (
    <div className="tb-group" data-inline={inline || undefined}>
      {label !== undefined && <span className="tb-group-name">{label}</span>}
      <div className="tb-row">{children}</div>
    </div>
  );
}

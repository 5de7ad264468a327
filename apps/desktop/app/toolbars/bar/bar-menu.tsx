// The menus of the bar over an open page.
import { Check, GlobeOff } from 'lucide-react';
import type { ComponentProps, ReactNode } from 'react';
import { classes } from './bar-button.tsx';
import { moveInRows } from './menu-keys.ts';

export interface BarMenuProps extends ComponentProps<'div'> {
  align?: 'start' | 'end';
  width?: number | string;
}

/** The arrows move in its rows, unless it is given keys of its own. */
export function BarMenu({ align = 'start', width, className, style, ...more }: BarMenuProps): ReactNode {
  return (
    <div
      onKeyDown={(event) => void moveInRows(event)}
      {...more}
      role="menu"
      className={classes('eb-menu', `eb-menu-${align}`, className)}
      style={width === undefined ? style : { ...style, width }}
    />
  );
}

export interface BarMenuItemProps {
  icon?: ReactNode;
  label: string;
  /** What it is called, where that says more than its label. */
  name?: string;
  onClick?(): void;
  disabled?: boolean;
  active?: boolean;
  /** Of something that is on or off. */
  checked?: boolean;
  /** It destroys something. */
  danger?: boolean;
  testId?: string;
  /** A key chord. */
  hint?: string;
}

export function BarMenuItem(props: BarMenuItemProps): ReactNode {
  const { icon, label, name, onClick, disabled, active, checked, danger, testId, hint } = props;
  return (
    <button
      type="button"
      role={checked === undefined ? 'menuitem' : 'menuitemcheckbox'}
      aria-checked={checked}
      aria-label={name}
      title={name}
      data-testid={testId}
      data-active={active ? '1' : undefined}
      data-danger={danger ? '1' : undefined}
      disabled={disabled}
      onClick={onClick}
    >
      <span className="eb-menu-ic" aria-hidden="true">
        {icon ?? (checked && <Check size={15} />)}
      </span>
      <span className="eb-menu-label">{label}</span>
      {hint && <kbd dir="ltr">{hint}</kbd>}
    </button>
  );
}

/** A line that only says something. */
export function BarMenuNote({ label, testId }: { label: string; testId?: string }): ReactNode {
  return (
    <div className="eb-menu-note" role="note" data-testid={testId}>
      <GlobeOff size={15} aria-hidden="true" />
      <span>{label}</span>
    </div>
  );
}

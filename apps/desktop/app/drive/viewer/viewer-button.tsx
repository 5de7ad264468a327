// One button of the viewer's bar. On a narrow bar it may shrink to its icon and keeps its name.
import type { ComponentProps, ReactNode } from 'react';
import { Button } from '../../core/kit/controls/button.tsx';

export interface ViewerButtonProps {
  label: string;
  ariaLabel?: string;
  variant?: 'outline' | 'primary' | 'ghost' | 'ai';
  collapse?: boolean;
  /** It comes later than the rest of the bar. */
  late?: boolean;
  onClick(): void;
  disabled?: boolean;
  busy?: boolean;
  /** A short tip, in place of the browser's own. */
  hint?: string;
  title?: string;
  attrs?: ComponentProps<'button'>;
  icon?: ReactNode;
}

export function ViewerButton(props: ViewerButtonProps): ReactNode {
  const { label, ariaLabel = label, variant = 'outline', collapse, late, hint, title = label, icon } = props;
  const look = variant === 'primary' || variant === 'outline' ? variant : 'plain';
  return (
    <Button
      {...props.attrs}
      look={look}
      className={`fv-button ${late ? 'ds-enter' : ''}`}
      data-collapse={collapse || undefined}
      aria-label={collapse || hint ? ariaLabel : undefined}
      title={hint ? undefined : title}
      disabled={props.disabled}
      busy={props.busy}
      onClick={props.onClick}
    >
      {variant === 'ai' ? <span className="fv-ai-tile">{icon}</span> : icon}
      <span className="fv-button-label">{label}</span>
      {hint && (
        <span className="fv-hint" aria-hidden="true">
          {hint}
        </span>
      )}
    </Button>
  );
}

// The buttons of the whole program. A busy button keeps its width, says so to assistive technology and takes no click.

import type { ComponentProps, KeyboardEvent, ReactNode } from 'react';
import './controls.css';

export interface ButtonProps extends ComponentProps<'button'> {
  look?: 'plain' | 'primary' | 'outline' | 'danger';
  busy?: boolean;
  testId?: string;
}

export function Button({ look = 'plain', busy, testId, children, onClick, ...more }: ButtonProps): ReactNode {
  return (
    <button
      type="button"
      {...more}
      className={`ds-button ${more.className ?? ''}`.trim()}
      data-look={look}
      data-busy={busy || undefined}
      data-testid={testId}
      aria-busy={busy || undefined}
      aria-disabled={busy || more['aria-disabled']}
      onClick={busy ? undefined : onClick}
      onKeyDown={(event) => {
        pressOnce(event);
        more.onKeyDown?.(event);
      }}
    >
      {busy && <span className="ds-spinner" aria-hidden="true" />}
      {children}
    </button>
  );
}

/** A key that is held down would press again and again: also what has come in its place meanwhile. */
export function pressOnce(event: KeyboardEvent): void {
  if (event.repeat && event.key === 'Enter') event.preventDefault();
}

/** A button that shows only an icon: `label` is its name, also as a tip. */
export function IconButton({ label, ...more }: ButtonProps & { label: string }): ReactNode {
  return <Button {...more} aria-label={label} title={more.title ?? label} data-icon-only="" />;
}

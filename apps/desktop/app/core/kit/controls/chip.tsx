// A small round button: one of a few things to choose from, an option that is on or off, or words to start from.

import type { ComponentProps, ReactNode } from 'react';
import './choices.css';

export interface ChipProps extends ComponentProps<'button'> {
  /** Left out for a chip that does something and holds no choice. */
  isChosen?: boolean;
  /** For crowded places. */
  small?: boolean;
}

export function Chip({ isChosen, small, ...more }: ChipProps): ReactNode {
  return (
    <button
      type="button"
      {...more}
      className="ds-chip"
      data-small={small || undefined}
      aria-pressed={isChosen}
    />
  );
}

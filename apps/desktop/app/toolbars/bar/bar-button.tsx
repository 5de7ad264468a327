// The button of the bar over an open page: a glyph, and a word where there is room.
import { ChevronDown } from 'lucide-react';
import type { ComponentProps, ReactNode } from 'react';

export interface BarButtonProps extends Omit<ComponentProps<'button'>, 'children'> {
  icon: ReactNode;
  word?: string;
  /** Variants of the word and of the glyph's place, for the style sheet. */
  wordKey?: string;
  nudge?: string;
  /** The accessible name. */
  label: string;
  /** The tip; the name when there is none. */
  hint?: string;
  /** Stands after the word. */
  trailing?: ReactNode;
}

export function BarButton(props: BarButtonProps): ReactNode {
  const { icon, word, wordKey, nudge, label, hint, trailing, className, type = 'button', ...more } = props;
  return (
    <button
      {...more}
      type={type}
      aria-label={label}
      title={hint ?? label}
      className={classes('eb-btn', !word && 'eb-icon', className)}
    >
      <span className={classes('eb-ic', nudge && `eb-ic-${nudge}`)} aria-hidden="true">
        {icon}
      </span>
      {word && <span className={classes('eb-w', wordKey && `eb-w-${wordKey}`)}>{word}</span>}
      {trailing}
    </button>
  );
}

export function BarChevron(): ReactNode {
  return (
    <span className="eb-chev" aria-hidden="true">
      <ChevronDown size="1em" />
    </span>
  );
}

export function classes(...names: (string | false | undefined)[]): string {
  return names.filter(Boolean).join(' ');
}

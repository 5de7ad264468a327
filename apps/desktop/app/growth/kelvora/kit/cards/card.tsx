// What all cards on the board have in common: a title, one line below it, and at most one mark.
import type { ReactNode } from 'react';
import './cards.css';

export interface Mark {
  glyph: string;
  /** A class of the kit. */
  tone?: string;
  name: string;
}

interface CardProps {
  title: string;
  mark?: Mark | null;
  meta: ReactNode;
  selected: boolean;
  /** It has reached the top rung. */
  isHard?: boolean;
  onPick(): void;
}

export function Card({ title, mark, meta, selected, isHard, onPick }: CardProps): ReactNode {
  const classes = ['kl-light-card', isHard && 'kl-light-hard', selected && 'kl-light-sel'];
  return (
    <button
      type="button"
      className={classes.filter(Boolean).join(' ')}
      aria-pressed={selected}
      onClick={onPick}
    >
      <span className="kl-light-title">{title}</span>
      <span className="kl-light-meta">
        {mark && <MarkGlyph {...mark} />}
        <span>{meta}</span>
      </span>
    </button>
  );
}

export function MarkGlyph({ glyph, tone, name }: Mark): ReactNode {
  return (
    <i className={`kl-light-mark ${tone ?? ''}`.trim()} role="img" aria-label={name}>
      {glyph}
    </i>
  );
}

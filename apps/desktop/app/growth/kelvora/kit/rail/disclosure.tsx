// What opens where it stands.
import type { ReactNode } from 'react';
import '../rows.css';

export interface DisclosureProps {
  title: string;
  open: boolean;
  onToggle(): void;
  children: ReactNode;
}

export function Disclosure({ title, open, onToggle, children }: DisclosureProps): ReactNode {
  return (
    <div className="kl-light-disclosure">
      <button type="button" aria-expanded={open} onClick={onToggle}>
        <span>{title}</span>
        <i aria-hidden="true">▾</i>
      </button>
      {open && <div>{children}</div>}
    </div>
  );
}

export interface CriterionProps {
  /** "dir-supports", say. */
  tone?: string;
  icon: ReactNode;
  k: string;
  head: string;
  /** What follows the head, piece by piece. */
  rest: readonly string[];
  open: boolean;
  onToggle(): void;
}

/** A threshold that a result is held against. It is never cut off. */
export function Criterion({ tone, icon, k, head, rest, open, onToggle }: CriterionProps): ReactNode {
  return (
    <div className={`kl-light-criterion${tone ? ` kl-light-${tone}` : ''}`}>
      <i aria-hidden="true">{icon}</i>
      <div>
        <b>{k}</b>
        <p>{head}</p>
        {open && rest.map((piece, i) => <p key={i}>{piece}</p>)}
        {rest.length > 0 && (
          <button type="button" aria-expanded={open} onClick={onToggle}>
            {open ? 'Less' : 'In full'} <i aria-hidden="true">▾</i>
          </button>
        )}
      </div>
    </div>
  );
}

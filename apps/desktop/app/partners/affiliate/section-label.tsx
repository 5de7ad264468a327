import type { ReactNode } from 'react';
import './affiliate.css';

/** The title of a part of the form, over its whole width. */
export function SectionLabel({ title, hint }: { title: string; hint?: string }): ReactNode {
  return (
    <header className="af-label">
      <h3>{title}</h3>
      {hint && <p>{hint}</p>}
    </header>
  );
}

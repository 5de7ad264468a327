// What stands in a place that holds nothing: what belongs there, and the way to begin.

import type { ReactNode } from 'react';
import { useTranslation } from '../../core/words/provider.tsx';

/** `about`: a destination, "folder", "filtered" when nothing matches, or "unread" when the place could not be read. */
export function EmptyPlace({ about, children }: { about: string; children?: ReactNode }): ReactNode {
  const { t } = useTranslation();
  return (
    <div className="db-empty" data-about={about} tabIndex={-1}>
      <span className="db-empty-art" aria-hidden="true">
        <i />
        <i />
        <i />
      </span>
      <h2>{t(`drive.empty.${about}`)}</h2>
      <p>{t(`drive.empty.${about}Hint`)}</p>
      {children}
    </div>
  );
}

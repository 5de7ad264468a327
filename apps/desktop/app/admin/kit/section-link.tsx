// A way to another section of the console. For whoever hasn't that section, it is only its words.
import type { ReactNode } from 'react';
import { session } from '../../core/session/session.ts';
import { useStore } from '../../core/store.ts';
import { openByLink } from '../frame/open-section.ts';

export interface SectionLinkProps {
  /** Begins with "/sys-admin/". */
  to: string;
  /** Who has it. */
  needs: 'isAdmin' | 'isSupport';
  children: ReactNode;
}

export function SectionLink({ to, needs, children }: SectionLinkProps): ReactNode {
  const { user } = useStore(session);
  if (!user?.[needs]) return <span>{children}</span>;
  return (
    <a href={to} onClick={openByLink}>
      {children}
    </a>
  );
}

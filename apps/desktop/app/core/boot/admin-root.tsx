// The root of the admin console's addresses. It has screens of its own; the rest of the app starts with a new page.
import { type ComponentType, type ReactNode, Suspense, useEffect, useState } from 'react';

export interface SysAdminRootProps {
  /** Shows one section of the console, by its path. */
  SysAdminShell: ComponentType<{ path: string }>;
}

export function SysAdminRoot({ SysAdminShell }: SysAdminRootProps): ReactNode {
  const [path, setPath] = useState(() => location.pathname);
  useEffect(() => {
    const follow = (): void => {
      if (isSysAdminPath(location.pathname)) setPath(location.pathname);
      else location.reload();
    };
    window.addEventListener('popstate', follow);
    return () => window.removeEventListener('popstate', follow);
  }, []);
  return (
    <Suspense fallback="Loading…">
      <SysAdminShell path={path} />
    </Suspense>
  );
}

export function isSysAdminPath(path: string): boolean {
  return /^\/sys-admin(?:\/|$)/.test(path);
}

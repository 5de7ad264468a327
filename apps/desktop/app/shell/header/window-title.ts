import { useEffect } from 'react';
import { useBranding } from '../../core/account/branding.ts';

/** The window is called after the page or file that it shows. */
export function useWindowTitle(page: string | null): void {
  const { name } = useBranding();
  useEffect(() => {
    document.title = page ? `${page} – ${name}` : name;
    return () => {
      document.title = name;
    };
  }, [page, name]);
}

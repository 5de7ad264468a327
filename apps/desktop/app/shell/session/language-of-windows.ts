// The main window and the view of the workspace on this computer speak one language: what is chosen in one holds in both.
import { useEffect, useRef } from 'react';
import { localWorkspaceBridge } from '../../core/host/host.ts';
import { useTranslation } from '../../core/words/provider.tsx';

export function useLanguageOfWindows(): void {
  const { locale, setLocale } = useTranslation();
  /** Known to both: telling it back would go on forever. */
  const shared = useRef(locale);
  useEffect(
    () =>
      localWorkspaceBridge()?.onProfile((profile) => {
        shared.current = profile.locale;
        setLocale(profile.locale);
      }),
    [setLocale],
  );
  useEffect(() => {
    if (shared.current === locale) return;
    shared.current = locale;
    // The other one may be closed. It starts with the language that it had.
    localWorkspaceBridge()
      ?.profile({ locale })
      .catch(() => {});
  }, [locale]);
}

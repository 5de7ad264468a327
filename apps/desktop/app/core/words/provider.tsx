// Holds the active locale of a tree of screens and gives them their translation function.

import {
  createContext,
  type ReactNode,
  useCallback,
  useContext,
  useEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import { isSupportedLocale } from './locales.ts';
import { announceLanguages, applySeoMeta } from './page-head.ts';
import {
  applyDocumentDirection,
  detectLocale,
  ensureLocaleLoaded,
  localeAtHand,
  noteLocaleOfScreens,
  storeLocale,
  type Translate,
  translate,
  translateStandalone,
} from './translate.ts';

export interface Translation {
  locale: string;
  t: Translate;
  setLocale(code: string): void;
  /** After a sign-in. An account without a language of its own leaves the one of this device. */
  applyUserLocale(code: string | null | undefined): void;
}

const I18N_CONTEXT_KEY = Symbol.for('lumivex.i18n-context');

/** One context for the whole window, also for screens that are loaded in a part of the shell of their own. */
export const I18nContext = sharedContext();

export function useTranslation(): Translation {
  return useContext(I18nContext);
}

export function I18nProvider({ children }: { children: ReactNode }): ReactNode {
  const [locale, setActive] = useState(detectLocale);
  const [, setLoadedCount] = useState(0);
  const chosen = useRef(locale);

  useEffect(announceLanguages, []);
  useEffect(() => {
    let current = true;
    noteLocaleOfScreens(locale);
    applyDocumentDirection(locale);
    void ensureLocaleLoaded(locale).then(() => {
      if (!current) return;
      setLoadedCount((count) => count + 1);
      applySeoMeta();
    });
    return () => {
      current = false;
    };
  }, [locale]);

  const setLocale = useCallback((code: string) => {
    if (!isSupportedLocale(code)) return;
    storeLocale(code);
    chosen.current = code;
    // Until its texts are here, the window stays in the language that it has.
    void localeAtHand(code).then(() => chosen.current === code && setActive(code));
  }, []);
  const applyUserLocale = useCallback(
    (code: string | null | undefined) => {
      if (isSupportedLocale(code)) setLocale(code);
    },
    [setLocale],
  );
  // A new function with each loaded dictionary: screens that keep `t` in a memo read the new texts.
  const t: Translate = (key, parameters) => translate(locale, key, parameters);
  // biome-ignore lint/correctness/useExhaustiveDependencies: `t` is made anew at each render on purpose.
  const value = useMemo(() => ({ locale, t, setLocale, applyUserLocale }), [locale, t]);
  return <I18nContext value={value}>{children}</I18nContext>;
}

function sharedContext(): React.Context<Translation> {
  const home = globalThis as unknown as Record<symbol, React.Context<Translation> | undefined>;
  home[I18N_CONTEXT_KEY] ??= createContext<Translation>({
    locale: 'en',
    t: translateStandalone,
    setLocale: () => {},
    applyUserLocale: () => {},
  });
  return home[I18N_CONTEXT_KEY];
}

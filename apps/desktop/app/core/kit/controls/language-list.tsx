// The list of the languages that the app speaks, each by its own name. A choice holds at once and stays.
import { Globe } from 'lucide-react';
import type { ReactNode } from 'react';
import { SUPPORTED_LANGUAGES } from '../../words/language-names.ts';
import { useTranslation } from '../../words/provider.tsx';
import './controls.css';

export function LanguageList({ testId = 'language-list' }: { testId?: string }): ReactNode {
  const { t, locale, setLocale } = useTranslation();
  const current = SUPPORTED_LANGUAGES.find(({ code }) => code === locale) ?? SUPPORTED_LANGUAGES[0]!;
  return (
    <label className="ds-choice">
      <Globe size={16} aria-hidden="true" />
      <span className="ds-hidden-text">{t('settings.language')}</span>
      <select value={current.code} onChange={(event) => setLocale(event.target.value)} data-testid={testId}>
        {SUPPORTED_LANGUAGES.map(({ code, nativeName }) => (
          <option key={code} value={code} lang={code}>
            {nativeName}
          </option>
        ))}
      </select>
    </label>
  );
}

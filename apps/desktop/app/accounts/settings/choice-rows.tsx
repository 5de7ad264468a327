// Settings of one choice each: the country, the language, the size of texts.
import { type ReactNode, useEffect, useId, useMemo, useRef, useState } from 'react';
import type { TextSize } from '#shared/service/account.ts';
import { applyTextSize } from '../../core/account/text-size.ts';
import { Row } from '../../core/kit/rows/rows.tsx';
import { createLogger } from '../../core/log/logger.ts';
import { ask } from '../../core/service/ask.ts';
import { updateUser } from '../../core/session/session.ts';
import { countriesIn, countryNames } from '../../core/words/countries.ts';
import { SUPPORTED_LANGUAGES } from '../../core/words/language-names.ts';
import { useTranslation } from '../../core/words/provider.tsx';

const log = createLogger('settings');
const QUIETLY = { credentials: 'include', silent: true } as const;

export interface CountryRowProps {
  /** Two capital letters, or empty. */
  country: string;
  /** It follows from something else. */
  locked?: boolean;
  onChange(country: string): void;
}

export function CountryRow({ country, locked, onChange }: CountryRowProps): ReactNode {
  const { t, locale } = useTranslation();
  const id = useId();
  const countries = useMemo(() => countriesIn(locale), [locale]);
  if (locked) {
    return (
      <Row
        title={t('settings.country')}
        sub={t('settings.countryLocked')}
        control={<span>{country && countryNames(locale)(country)}</span>}
      />
    );
  }
  const select = (
    <select id={id} className="ds-field" value={country} onChange={({ target }) => onChange(target.value)}>
      <option value="">{t('settings.countryUnset')}</option>
      {countries.map(({ code, name }) => (
        <option key={code} value={code}>
          {name}
        </option>
      ))}
    </select>
  );
  return <Row title={t('settings.country')} sub={t('settings.countryDesc')} labels={id} control={select} />;
}

/** The app changes at once, and so does it on the person's other devices. */
export function LanguageRow({ hasAccount }: { hasAccount: boolean }): ReactNode {
  const { t, locale, setLocale } = useTranslation();
  const id = useId();
  const choose = async (code: string): Promise<void> => {
    setLocale(code);
    if (!hasAccount) return;
    updateUser((user) => ({ ...user, locale: code }));
    await ask('PATCH /account/profile', {}, { body: { locale: code }, ...QUIETLY }).catch((error) =>
      log.warn('[language] not kept in the account', error),
    );
  };
  const select = (
    <select
      id={id}
      className="ds-field"
      data-testid="settings-language"
      value={locale}
      onChange={({ target }) => void choose(target.value)}
    >
      {SUPPORTED_LANGUAGES.map(({ code, name, nativeName }) => (
        <option key={code} value={code} lang={code}>
          {nativeName} ({name})
        </option>
      ))}
    </select>
  );
  return <Row title={t('settings.language')} sub={t('settings.languageDesc')} labels={id} control={select} />;
}

/** Each is shown at its own size. */
const SIZES: readonly { size: TextSize; px: number }[] = [
  { size: 'small', px: 12.5 },
  { size: 'medium', px: 13.5 },
  { size: 'large', px: 15 },
];

export interface TextSizeRowProps {
  textSize: TextSize;
  /** Keeps it in the account, too. */
  hasAccount: boolean;
  onChange(textSize: TextSize): void;
}

export function TextSizeRow({ textSize, hasAccount, onChange }: TextSizeRowProps): ReactNode {
  const { t } = useTranslation();
  const [isSaving, setSaving] = useState(false);
  const group = useRef<HTMLFieldSetElement>(null);
  const hadFocus = useRef(false);
  // A disabled button loses the keyboard's place.
  useEffect(() => {
    if (isSaving || !hadFocus.current) return;
    hadFocus.current = false;
    group.current?.querySelector<HTMLElement>('[aria-pressed="true"]')?.focus();
  }, [isSaving]);
  const choose = async (size: TextSize): Promise<void> => {
    if (size === textSize) return;
    applyTextSize(size);
    onChange(size);
    if (!hasAccount) return;
    hadFocus.current = group.current?.contains(document.activeElement) ?? false;
    setSaving(true);
    await ask('PATCH /account/profile', {}, { body: { textSize: size }, ...QUIETLY }).catch((error) =>
      log.warn('[text-size] failed to persist server-side; local pref kept', error),
    );
    setSaving(false);
  };
  const name = t('settings.textSize.title');
  return (
    <Row
      title={name}
      sub={t('settings.textSize.desc')}
      control={
        <fieldset ref={group} className="st-sizes" aria-label={name} disabled={isSaving}>
          {SIZES.map(({ size, px }) => (
            <button
              key={size}
              type="button"
              className="ds-chip"
              aria-pressed={size === textSize}
              data-testid={`text-size-${size}`}
              style={{ fontSize: `${px}px` }}
              onClick={() => void choose(size)}
            >
              {t(`settings.textSize.${size}`)}
            </button>
          ))}
        </fieldset>
      }
    />
  );
}

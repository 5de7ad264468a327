// The addresses of pages, one under the other, with a field for the next one.
import { type ReactNode, useState } from 'react';
import type { FieldProps } from '../../core/form/form-field.tsx';
import { Button } from '../../core/kit/controls/button.tsx';
import { isFirstPress } from '../../core/kit/controls/meant-press.ts';
import { normalizeProfileUrl } from './normalize-profile-url.ts';
import './form.css';
import { useTranslation } from '../../core/words/provider.tsx';

export interface UrlListEditorProps extends Partial<FieldProps> {
  urls: readonly string[];
  onChange(urls: string[]): void;
  placeholder: string;
  addLabel: string;
  disabled?: boolean;
  /** What stands in the field, for a form that sends it, too: see `withTyped`. */
  typed?: string;
  onTyped?(text: string): void;
}

/** The list with what was typed and not yet added: whoever sends a form means that, too. */
export function withTyped(urls: readonly string[], typed: string): string[] {
  const url = normalizeProfileUrl(typed);
  return url ? [...urls, url] : [...urls];
}

/** It stands in the field and is no address, so the form would be sent without it. */
export function isNoLink(typed: string): boolean {
  return typed.trim() !== '' && !normalizeProfileUrl(typed);
}

export function UrlListEditor(props: UrlListEditorProps): ReactNode {
  const { t } = useTranslation();
  const [ownTyped, setOwnTyped] = useState('');
  const { urls, onChange, placeholder, addLabel, disabled, ...more } = props;
  const { typed = ownTyped, onTyped: setTyped = setOwnTyped, ...field } = more;
  const add = (): void => {
    const url = normalizeProfileUrl(typed);
    if (!url) return;
    onChange([...urls, url]);
    setTyped('');
  };
  return (
    <div className="pk-urls">
      {urls.map((url, at) => (
        <div key={`${at} ${url}`} className="pk-url">
          <a dir="ltr" href={normalizeProfileUrl(url) || undefined} target="_blank" rel="noopener noreferrer">
            {url}
          </a>
          {!disabled && (
            <Button
              data-icon-only=""
              aria-label={t('forms.removeNamed', { name: url })}
              onClick={(press) =>
                // The next one is under the pointer then.
                isFirstPress(press) && onChange(urls.filter((_, place) => place !== at))
              }
            >
              ✕
            </Button>
          )}
        </div>
      ))}
      {!disabled && (
        <div className="pk-url-new">
          <input
            {...field}
            className="ds-field"
            type="text"
            inputMode="url"
            dir="ltr"
            placeholder={placeholder}
            value={typed}
            onChange={({ target }) => setTyped(target.value)}
            onKeyDown={(event) => {
              if (event.key !== 'Enter' || event.nativeEvent.isComposing) return;
              event.preventDefault();
              add();
            }}
          />
          <Button look="outline" onClick={add}>
            {addLabel}
          </Button>
        </div>
      )}
    </div>
  );
}

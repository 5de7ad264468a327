// The forms in a shared folder: whoever is added may also see what people answered in them.
import type { ReactNode } from 'react';
import { Switch } from '../../core/kit/controls/switch.tsx';
import { useArrival } from '../../core/kit/movement/arrival.ts';
import { useTranslation } from '../../core/words/provider.tsx';

export interface FormOption {
  /** The page that collects the answers. */
  pagePath: string;
  label: string;
}

export interface ShareFormResponsesProps {
  forms: readonly FormOption[];
  /** By the paths of their pages. */
  selected: ReadonlySet<string>;
  onChange(pagePath: string, isOn: boolean): void;
}

const MOST_STAGGERED = 8;

export function ShareFormResponses({ forms, selected, onChange }: ShareFormResponsesProps): ReactNode {
  const { t } = useTranslation();
  const list = useArrival<HTMLUListElement>(forms.length, { cap: MOST_STAGGERED });
  return (
    <section className="shd-forms" data-testid="share-form-responses">
      <h3>{t('shareDialog.responsesTitle')}</h3>
      <p>{t('shareDialog.responsesHint')}</p>
      <ul ref={list}>
        {forms.map(({ pagePath, label }) => {
          const isOn = selected.has(pagePath);
          const state = t(isOn ? 'shareDialog.responsesOn' : 'shareDialog.responsesOff');
          return (
            <li key={pagePath} data-ds-item="">
              <span dir="auto">{label}</span>
              {isOn && <small>{state}</small>}
              <Switch isOn={isOn} label={`${label} — ${state}`} onChange={(next) => onChange(pagePath, next)} />
            </li>
          );
        })}
      </ul>
    </section>
  );
}

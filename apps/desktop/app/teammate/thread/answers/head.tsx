// What kind of value is asked for, and whose.
import type { ReactNode } from 'react';
import { useTranslation } from '../../../core/words/provider.tsx';
import './answers.css';
import { fieldLabelKey } from './field-words.ts';
import { isolated } from './isolated.ts';
import type { OwnerAnswerView } from './owner-answer-view.ts';

/**
 * `party` is a prop of its own and is not read from `view.party`, so the caller decides whether it
 * is named. With null or an empty name, the field's label stands alone.
 */
export function Head({ view, party }: { view: OwnerAnswerView; party: string | null }): ReactNode {
  const { t } = useTranslation();
  const label = t(fieldLabelKey(view.field));
  return (
    <p className="ta-head" dir="auto">
      {party ? `${label} · ${t('teammate.answer.forParty', { party: isolated(party) })}` : label}
    </p>
  );
}

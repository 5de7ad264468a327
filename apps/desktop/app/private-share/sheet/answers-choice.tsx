import type { ReactNode } from 'react';
import { Switch } from '../../core/kit/controls/switch.tsx';
import { useTranslation } from '../../core/words/provider.tsx';

export interface AnswersChoiceProps {
  /** How many the page's forms have. */
  count: number;
  isIncluded: boolean;
  disabled: boolean;
  onChange(isIncluded: boolean): void;
}

/** Whether the answers to a page's forms go along with it. */
export function AnswersChoice({ count, isIncluded, disabled, onChange }: AnswersChoiceProps): ReactNode {
  const { t } = useTranslation();
  return (
    <div className="ps-answers">
      <span>
        {t('privateShare.answers', { count })}
        <small>{t(isIncluded ? 'privateShare.answersGo' : 'privateShare.answersStay')}</small>
      </span>
      <Switch
        isOn={isIncluded}
        label={t('privateShare.includeAnswers')}
        disabled={disabled}
        onChange={onChange}
      />
    </div>
  );
}

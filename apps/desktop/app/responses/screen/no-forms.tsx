// Nothing here takes answers yet: how that is changed. Vyr is named only where somebody can ask her.
import type { ReactNode } from 'react';
import { aiCallOffered } from '../../core/ai/ai-gate.ts';
import { EmptyState } from '../../core/kit/figures/figures.tsx';
import { useTranslation } from '../../core/words/provider.tsx';

export function NoForms(): ReactNode {
  const { t } = useTranslation();
  return (
    <EmptyState art="inbox" title={t('answers.noForm')}>
      {t(aiCallOffered('chat.assistant') ? 'answers.noFormNote' : 'answers.noFormNoteAlone')}
    </EmptyState>
  );
}

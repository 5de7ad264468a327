// Says in the bar over the page that changes to it are only suggestions. Pressing it, one writes in the text itself again.
import { PencilLine } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslation } from '../../core/words/provider.tsx';
import { BarButton } from '../../toolbars/bar/bar-button.tsx';
import { setSuggestMode, useSuggestMode } from './writing-modes.ts';

export function SuggestingSign(): ReactNode {
  const { t } = useTranslation();
  if (!useSuggestMode()) return null;
  return (
    <BarButton
      className="pb-mode"
      icon={<PencilLine size={16} />}
      word={t('editorBar.suggesting')}
      label={t('editorBar.suggesting')}
      hint={`${t('editorBar.suggestingHint')} ${t('editorBar.vyrNotMarked')}`}
      aria-pressed
      data-testid="suggesting"
      onClick={() => setSuggestMode(false)}
    />
  );
}

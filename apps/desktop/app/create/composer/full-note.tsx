// A request that is longer than its field takes: the person is told that its end is missing.
import type { ReactNode } from 'react';
import { formatNumber } from '../../core/words/figures.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { MAX_PROMPT_CHARS } from '../links/prompt-limits.ts';
import './composer.css';

export function FullNote({ text }: { text: string }): ReactNode {
  const { t } = useTranslation();
  const most = (locale: string) => formatNumber(MAX_PROMPT_CHARS, locale);
  return (
    text.length >= MAX_PROMPT_CHARS && (
      <p className="rq-also" role="status">
        {t('welcome.full', { most })}
      </p>
    )
  );
}

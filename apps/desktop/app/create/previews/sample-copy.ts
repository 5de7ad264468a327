// The words that designs are shown with, besides the person's own title: such as fit whatever is made.
import { useMemo } from 'react';
import { useTranslation } from '../../core/words/provider.tsx';
import type { Translate } from '../../core/words/translate.ts';

export interface PreviewCopy {
  title: string;
  lead: string;
  headings: string[];
  sentences: string[];
  items: string[];
  tableHead: string[];
  tableRows: string[][];
  quote: string;
  labels: string[];
  stats: string[];
}

export function previewCopy(t: Translate, title: string): PreviewCopy {
  return {
    title,
    lead: t('templatePreview.lead', { title }),
    headings: listIn(t('templatePreview.headings')),
    sentences: listIn(t('templatePreview.sentences')),
    items: listIn(t('templatePreview.items')),
    tableHead: listIn(t('templatePreview.tableHead')),
    tableRows: t('templatePreview.tableRows')
      .split(/[;；؛]/)
      .map(listIn),
    quote: t('templatePreview.quote'),
    labels: listIn(t('templatePreview.labels')),
    stats: ['87%', '4.8', '12', '2026'],
  };
}

/** In the person's language. */
export function usePreviewCopy(title: string): PreviewCopy {
  const { t } = useTranslation();
  return useMemo(() => previewCopy(t, title), [t, title]);
}

function listIn(text: string): string[] {
  return text
    .split('|')
    .map((item) => item.trim())
    .filter(Boolean);
}

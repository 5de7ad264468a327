// A text as it stands. Of a very long one the beginning is shown.
import { type ReactNode, useMemo } from 'react';
import { useTranslation } from '../../../core/words/provider.tsx';
import { textOf } from '../read-file.ts';
import { DownloadCard, ViewerCard, ViewerSpinner } from '../viewer-cards.tsx';
import type { RendererProps } from './renderer-props.ts';
import { useFile } from './use-file.ts';

const MOST_BYTES = 1_000_000;

export function TextRenderer({ filePath, fileName, spec }: RendererProps): ReactNode {
  const { t } = useTranslation();
  const reading = useFile(filePath, 'text', MOST_BYTES);
  const text = useMemo(() => (reading.is === 'read' ? textOf(reading.file) : ''), [reading]);
  if (reading.is === 'reading') return <ViewerSpinner shape="page" />;
  if (reading.is === 'failed') {
    return (
      <DownloadCard filePath={filePath} fileName={fileName} spec={spec} reason={t('filesViewer.notLoaded')} />
    );
  }
  if (text.trim() === '') return <ViewerCard art="file" title={fileName} lede={t('filesViewer.emptyFile')} />;
  return (
    <section className="fv-text" aria-label={fileName} tabIndex={-1}>
      <pre dir="auto" data-prose={/\.(?:txt|md|markdown)$/i.test(fileName) || undefined}>
        {text}
      </pre>
      {reading.file.isCut && <p className="fv-text-end">{t('filesViewer.beginningOnly')}</p>}
    </section>
  );
}

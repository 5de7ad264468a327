// A page that is only looked at: drawn as its readers see it, in a frame that can't reach the app.
import type { ReactNode } from 'react';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { RunningPage } from '../../../core/foreign/running-page.tsx';
import { readBytes, textOf } from '../read-file.ts';
import { DownloadCard, ViewerSpinner } from '../viewer-cards.tsx';
import type { RendererProps } from './renderer-props.ts';
import { useFile } from './use-file.ts';

const ELEMENT_IDS = new RegExp(`(?<!\\s)\\s+${ELEMENT_ID_ATTR}=(?:"[^"]*"|'[^']*'|[^\\s>]+)`, 'g');

export function HtmlPreviewRenderer({ filePath, fileName }: RendererProps): ReactNode {
  const reading = useFile(filePath, 'html-preview', readPage);
  if (reading.is === 'reading') return <ViewerSpinner shape="sheet" />;
  if (reading.is === 'failed') {
    return <DownloadCard filePath={filePath} fileName={fileName} spec={{ source: 'bytes' }} />;
  }
  return (
    <RunningPage
      className="fv-frame"
      title={fileName}
      html={reading.content}
      mayOpenWindows
      referrerPolicy="no-referrer"
    />
  );
}

async function readPage(path: string, signal: AbortSignal): Promise<string> {
  return textOf(await readBytes(path, { signal })).replace(ELEMENT_IDS, '');
}

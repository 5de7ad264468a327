// Shows a report. What it is made of may be anybody's: its frame runs no script, sends nothing and opens nothing by itself.
import { type ReactNode, type SyntheticEvent, useMemo, useState } from 'react';
import type { ReportFile } from '#shared/responses/analysis-runs.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { buildReportDoc, buildSetDoc } from './report-document.ts';

export interface AnalysisFrameProps {
  markdown?: string;
  files?: readonly ReportFile[];
}

const FIRST_HEIGHT = 320;
const LEAST_HEIGHT = 240;
const MOST_HEIGHT = 2600;

export function AnalysisFrame({ markdown = '', files }: AnalysisFrameProps): ReactNode {
  const { t } = useTranslation();
  const [height, setHeight] = useState(FIRST_HEIGHT);
  const html = useMemo(
    () => (files?.length ? buildSetDoc(files) : buildReportDoc(markdown)),
    [markdown, files],
  );
  const settle = ({ currentTarget: frame }: SyntheticEvent<HTMLIFrameElement>): void => {
    try {
      const { body } = frame.contentDocument!;
      setHeight(Math.min(MOST_HEIGHT, Math.max(LEAST_HEIGHT, body.scrollHeight + 8)));
      body.addEventListener('click', followLink);
    } catch {
      // It keeps the height that it has.
    }
  };
  return (
    <iframe
      className="an-frame"
      title={t('analysis.frameTitle')}
      sandbox="allow-same-origin"
      srcDoc={html}
      style={{ height }}
      onLoad={settle}
    />
  );
}

/** The frame may open no window, so a link that the person presses is opened from here. */
function followLink(event: MouseEvent): void {
  const link = (event.target as Element).closest?.('a');
  if (!link || !/^https?:$/.test(link.protocol)) return;
  event.preventDefault();
  window.open(link.href, '_blank', 'noopener,noreferrer');
}

// The card in place of a file that isn't drawn: why not, how large it is, and the way to download it.
import { type ReactNode, useEffect, useLayoutEffect, useState } from 'react';
import { useTranslation } from '../../core/words/provider.tsx';
import type { FileProblem } from './file-problem.ts';
import { probeFile } from './probe-file.ts';
import type { RendererProps } from './renderers/renderer-props.ts';
import { DownloadCard, ViewerCard } from './viewer-cards.tsx';

export interface UnshownFileProps extends RendererProps {
  /** Without one, the file is of a kind that has no preview. */
  problem?: FileProblem;
}

export function UnshownFile({ problem, onUnshown, ...file }: UnshownFileProps): ReactNode {
  const { t } = useTranslation();
  const sizeBytes = useSize(file.filePath);
  useLayoutEffect(() => {
    onUnshown?.(true);
    return () => onUnshown?.(false);
  }, [onUnshown]);
  if (problem === 'empty') return <ViewerCard art="file" title={file.fileName} lede={t(REASONS.empty)} />;
  const reason = problem ? REASONS[problem] : OLDER_DOCUMENT.test(file.fileName) && 'filesViewer.saveAsWord';
  return (
    <DownloadCard
      {...file}
      art={problem === 'locked' ? 'lock' : 'file'}
      sizeBytes={sizeBytes}
      {...(reason && { reason: t(reason) })}
    />
  );
}

/** Texts of other programs, all of which can write Word files. */
const OLDER_DOCUMENT = /\.(?:doc|dot|odt|ott|rtf|pages|wps|wpd)$/i;

export const REASONS: Record<FileProblem, string> = {
  'no-preview': 'filesViewer.noPreviewHere',
  'not-loaded': 'filesViewer.notLoaded',
  broken: 'filesViewer.cannotBeShown',
  'too-large': 'filesViewer.tooLarge',
  locked: 'filesViewer.locked',
  empty: 'filesViewer.emptyFile',
};

function useSize(filePath: string): number | null {
  const [sizeBytes, setSizeBytes] = useState<number | null>(null);
  useEffect(() => {
    let isShown = true;
    // A refusal has a length, too.
    void probeFile(filePath).then((answer) => isShown && setSizeBytes(answer.ok ? answer.sizeBytes : null));
    return () => {
      isShown = false;
    };
  }, [filePath]);
  return sizeBytes;
}

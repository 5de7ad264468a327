// Sounds and films, with the browser's own controls. Nothing but their length is read before they are played.
import { type ReactNode, useCallback, useState } from 'react';
import { useTranslation } from '../../../core/words/provider.tsx';
import { fileAddress } from '../read-file.ts';
import { DrawnFile, ViewerCard } from '../viewer-cards.tsx';
import type { RendererProps } from './renderer-props.ts';

export function VideoRenderer({ filePath, fileName }: Pick<RendererProps, 'filePath' | 'fileName'>): ReactNode {
  const { t } = useTranslation();
  const { state, media } = useMedia();
  if (state === 'failed') {
    return <ViewerCard art="file" role="alert" title={fileName} lede={t('filesViewer.videoFailed')} />;
  }
  return (
    <div className="fv-media">
      <video
        className={state === 'ready' ? 'fv-lands' : 'fv-waits'}
        src={fileAddress(filePath)}
        aria-label={fileName}
        controls
        playsInline
        preload="metadata"
        {...media}
      />
    </div>
  );
}

/** With another `revision` the file is read anew. */
export function AudioRenderer({
  filePath,
  fileName,
  revision,
}: RendererProps & { revision?: number }): ReactNode {
  const { t } = useTranslation();
  const { state, media } = useMedia();
  if (state === 'failed') {
    return <ViewerCard art="file" role="alert" title={fileName} lede={t('filesViewer.audioFailed')} />;
  }
  return (
    <div className="fv-card">
      <DrawnFile variant="file" />
      <h2 dir="auto">{fileName}</h2>
      <audio
        src={fileAddress(filePath, revision)}
        aria-label={fileName}
        controls
        preload="metadata"
        {...media}
      />
    </div>
  );
}

type MediaState = 'loading' | 'ready' | 'failed';

/** How far a film or sound has come, and what its element needs for that. */
function useMedia() {
  const [state, setState] = useState<MediaState>('loading');
  // It begins to load before it is on screen, and what happens until then is told to nobody.
  const ref = useCallback((element: HTMLMediaElement | null) => {
    if (element?.error) setState('failed');
    else if (element && element.readyState >= element.HAVE_METADATA) setState('ready');
  }, []);
  const media = {
    ref,
    onLoadedMetadata: () => setState('ready'),
    onError: () => setState('failed'),
  };
  return { state, media };
}

// Sounds and films, with the browser's own controls. Nothing but their length is read before they are played.
import { type ReactNode, useState } from 'react';
import { fileSrcUrl } from '#shared/files/media-address.ts';
import { apiResourceUrl } from '../../../core/service/api-address.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { DrawnFile, ViewerCard } from '../viewer-cards.tsx';
import type { RendererProps } from './renderer-props.ts';

export function VideoRenderer({ filePath, fileName }: Pick<RendererProps, 'filePath' | 'fileName'>): ReactNode {
  const { t } = useTranslation();
  const [state, setState] = useState<'loading' | 'ready' | 'failed'>('loading');
  if (state === 'failed') {
    return <ViewerCard art="file" role="alert" title={fileName} lede={t('filesViewer.videoFailed')} />;
  }
  return (
    <div className="fv-media">
      {/* biome-ignore lint/a11y/useMediaCaption: a person's own film brings its captions along, or has none. */}
      <video
        className={state === 'ready' ? 'fv-lands' : 'fv-waits'}
        src={apiResourceUrl(fileSrcUrl(filePath))}
        aria-label={fileName}
        controls
        playsInline
        preload="metadata"
        onLoadedMetadata={() => setState('ready')}
        onError={() => setState('failed')}
      />
    </div>
  );
}

export function AudioRenderer({ filePath, fileName }: RendererProps): ReactNode {
  const { t } = useTranslation();
  const [hasFailed, setHasFailed] = useState(false);
  if (hasFailed) {
    return <ViewerCard art="file" role="alert" title={fileName} lede={t('filesViewer.audioFailed')} />;
  }
  return (
    <div className="fv-card">
      <DrawnFile variant="file" />
      <h2 dir="auto">{fileName}</h2>
      {/* biome-ignore lint/a11y/useMediaCaption: a sound has nothing to show captions on. */}
      <audio
        src={apiResourceUrl(fileSrcUrl(filePath))}
        aria-label={fileName}
        controls
        preload="metadata"
        onError={() => setHasFailed(true)}
      />
    </div>
  );
}

// The tile of something that a chat has made: its kind, and over it its picture as soon as that is there.
import { type ReactNode, useState } from 'react';
import { fileSrcUrl } from '#shared/files/media-address.ts';
import { apiResourceUrl } from '../../core/service/api-address.ts';
import './artifact-thumb.css';
import { chatTilePicture, type PicturedArtifact } from './to-capture.ts';

interface ChatArtifactThumbProps {
  artifact: PicturedArtifact;
  kind: string;
  building?: boolean;
  /** The tile of its kind, which stays in sight until the picture is loaded. */
  children?: ReactNode;
}

export function ChatArtifactThumb({ artifact, kind, building, children }: ChatArtifactThumbProps): ReactNode {
  const picture = chatTilePicture(artifact);
  const src =
    picture && (picture.kind === 'thumbnail' ? apiResourceUrl(picture.url) : fileSrcUrl(picture.path));
  const [seen, setSeen] = useState<{ src: string; state: 'in' | 'failed' } | null>(null);
  const state = seen && seen.src === src ? seen.state : 'loading';
  const isShown = Boolean(src) && state !== 'failed';
  return (
    <span
      className="cht-art-tile"
      data-k={kind}
      data-pic={isShown || undefined}
      data-building={building || undefined}
    >
      {children}
      {src && isShown && (
        <img
          key={src}
          className="cht-art-pic"
          src={src}
          alt=""
          loading="lazy"
          decoding="async"
          draggable={false}
          data-in={state === 'in' || undefined}
          onLoad={() => setSeen({ src, state: 'in' })}
          onError={() => setSeen({ src, state: 'failed' })}
        />
      )}
    </span>
  );
}

// The pictures that a run has drawn, one large or several side by side.
import { type CSSProperties, type ReactNode, useState } from 'react';
import { fileSrcUrl } from '#shared/files/media-address.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import './picture-results.css';

/**
 * One drawn picture. Its key serves as the React key, the source of the image and the argument of
 * `onInsert`, so it has to be unique within a list.
 */
export interface PictureResult {
  /** Where it lies in the drive. */
  key: string;
  filename: string;
  alt?: string;
  /** In pixels. */
  width?: number;
  height?: number;
}

const ENTRANCE_MS = 110;
/**
 * From this index on, pictures come in together, at 8 × 110 = 880 ms, so that a long list doesn't
 * keep its end waiting.
 */
const LATEST_ENTRANCE = 8;

export interface ImageResultCardProps {
  images: readonly PictureResult[];
  /** Puts one of them into a page. */
  onInsert?(key: string): void;
}

export function ImageResultCard({ images, onInsert }: ImageResultCardProps): ReactNode {
  const { t } = useTranslation();
  if (images.length === 0) return null;
  // For three or more pictures the value is undefined, and React leaves the attribute out.
  return (
    <ul className="gpr" data-count={images.length === 1 ? 'single' : images.length === 2 ? 'pair' : undefined}>
      {images.map((image, index) => (
        <li key={image.key} style={{ animationDelay: `${ENTRANCE_MS * Math.min(index, LATEST_ENTRANCE)}ms` }}>
          <Picture img={image} index={index} single={images.length === 1} />
          {onInsert && (
            <Button look="outline" testId={`gen-picture-insert-${index}`} onClick={() => onInsert(image.key)}>
              {t('genStream.video.insert')}
            </Button>
          )}
        </li>
      ))}
    </ul>
  );
}

export function Picture(props: { img: PictureResult; index: number; single: boolean }): ReactNode {
  const { key, filename, alt, width, height } = props.img;
  // Set on an error as well, so that a picture that can't be loaded doesn't stay marked as still
  // loading.
  const [isLoaded, setLoaded] = useState(false);
  // A single picture of 1200 by 800 gets the ratio 1200 / 800, which keeps its room before it has
  // loaded. If either measure is missing or 0, or there are several pictures, the style sheet
  // alone decides.
  const shape: CSSProperties = props.single && width && height ? { aspectRatio: `${width} / ${height}` } : {};
  return (
    <figure data-testid={`gen-picture-${props.index}`}>
      <div className="gpr-frame" style={shape}>
        <img
          src={fileSrcUrl(key)}
          alt={alt || filename}
          draggable={false}
          data-loaded={isLoaded || undefined}
          onLoad={() => setLoaded(true)}
          onError={() => setLoaded(true)}
        />
      </div>
      {alt && <figcaption dir="auto">{alt}</figcaption>}
    </figure>
  );
}

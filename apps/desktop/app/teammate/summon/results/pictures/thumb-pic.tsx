// The small picture of a file, which fills the frame around it. It is asked for when the frame comes near the screen.
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { latThumbLoaded } from '../../session/latency.ts';
import { type FitHints, fitFor } from './fit.ts';
import { useNearViewport } from './near-viewport.ts';
import './pictures.css';
import { type RowThumbs, rowThumbsFor, type ThumbSource } from './row-thumbs.ts';
import { useThumb } from './use-thumb.ts';

export interface ThumbPicProps {
  source: ThumbSource;
  /** The one that belongs to the source, unless another is given. */
  cache?: RowThumbs;
  fileRef: string;
  /** The moment of a film. */
  atS?: number | null;
  /** When the file was changed. */
  version?: string;
  /** Its picture, where it is known already. */
  base?: string;
  /** However far from the screen it is. */
  atOnce?: boolean;
  className?: string;
  hints?: FitHints;
  /** There is no picture. */
  onNone?(): void;
  /** One is on the screen. */
  onPaint?(): void;
}

export function ThumbPic(props: ThumbPicProps): ReactNode {
  const { source, cache = rowThumbsFor(source), fileRef: ref, atS, version, base, atOnce, className } = props;
  const frame = useRef<HTMLSpanElement>(null);
  const isNear = useNearViewport(frame) || atOnce === true;
  const asked = base === undefined && isNear ? source : undefined;
  const { picture: loaded, marks } = useThumb(cache, asked, { ref, atS, version });
  const picture = base ?? loaded;
  const [size, setSize] = useState({ of: '', w: 0, h: 0 });
  const isNone = picture === null;
  const tell = useRef(props.onNone);
  tell.current = props.onNone;
  useEffect(() => {
    if (isNone) tell.current?.();
  }, [isNone]);

  const known = size.of === picture ? size : { w: 0, h: 0 };
  const { fit, pos } = fitFor(known.w, known.h, props.hints);
  return (
    <span ref={frame} className={`sm-pic ${className ?? ''}`.trim()} aria-hidden="true">
      {picture && (
        <img
          src={picture}
          alt=""
          draggable={false}
          decoding="async"
          style={{ objectFit: fit, objectPosition: pos }}
          onLoad={({ currentTarget: { naturalWidth: w, naturalHeight: h } }) => {
            latThumbLoaded(marks);
            setSize({ of: picture, w, h });
            props.onPaint?.();
          }}
          onError={() => props.onNone?.()}
        />
      )}
    </span>
  );
}

// One design on a sheet of the reel: its page, made small, with a drawn poster below it until the page can be seen.
import { type CSSProperties, type ReactNode, useEffect, useRef, useState } from 'react';
import type { DesignKit } from '#shared/service/designs.ts';
import { RunningPage } from '../../core/foreign/running-page.tsx';
import { DOC_LAYOUT_W } from '../picker/tiles.tsx';
import { REEL_DRAWN_MESSAGE } from '../previews/personalise.ts';
import { DECK_H, PAGE_MIN_H, PREVIEW_W } from './pacing.ts';
import { Poster } from './poster.tsx';
import { usePreparedFace } from './prepare.ts';
import { isDocPreview } from './still-page.ts';

export interface ReelFaceViewProps {
  face: DesignKit;
  url: string;
  /** Its page is prepared and drawn. */
  mount: boolean;
  title: string;
  /** "on" is the face on show, "was" the one before it. */
  state: 'on' | 'was' | 'next';
  size: { width: number; height: number };
  /** It is made for slides. */
  deck: boolean;
  /** Which of the posters stands in for it. */
  variant: number;
  landed: boolean;
  onReady(slug: string): void;
  onDrawn(slug: string): void;
  onFailed(slug: string): void;
}

export function ReelFaceView(props: ReelFaceViewProps): ReactNode {
  const { face, url, mount, title, state, size, deck, variant, landed, onReady, onDrawn, onFailed } = props;
  const { slug } = face;
  const frame = useRef<HTMLIFrameElement>(null);
  const [isDrawn, setDrawn] = useState(false);
  const prepared = usePreparedFace(mount ? url : null, title, () => onFailed(slug));
  useEffect(() => {
    const hear = ({ data, source }: MessageEvent) => {
      if (data !== REEL_DRAWN_MESSAGE || !source || source !== frame.current?.contentWindow) return;
      setDrawn(true);
      onDrawn(slug);
    };
    window.addEventListener('message', hear);
    return () => window.removeEventListener('message', hear);
  }, [slug, onDrawn]);

  // A document is laid out as narrow as it is shown to choose from: its words can be read.
  const width = !deck && isDocPreview(url) ? DOC_LAYOUT_W : PREVIEW_W;
  const scale = size.width / width;
  const height = deck ? DECK_H : scale ? Math.max(PAGE_MIN_H, Math.ceil(size.height / scale)) : PAGE_MIN_H;
  const look: CSSProperties = {
    width,
    height,
    transform: `scale(${scale})`,
    background: prepared?.bg ?? undefined,
  };
  return (
    <div
      className="reel-face"
      data-testid="design-reel-face"
      data-slug={slug}
      data-s={state}
      data-on={state === 'on' ? '1' : '0'}
      data-drawn={isDrawn ? '1' : '0'}
      data-landing={landed ? '1' : '0'}
    >
      <Poster title={title} palette={prepared} variant={variant} />
      {prepared && scale > 0 && (
        <RunningPage
          ref={frame}
          html={prepared.doc}
          title={face.displayName}
          tabIndex={-1}
          aria-hidden="true"
          scrolling="no"
          style={look}
          onLoad={() => onReady(slug)}
        />
      )}
    </div>
  );
}

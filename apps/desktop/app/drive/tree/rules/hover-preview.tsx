// The card that shows a page beside its row while the pointer rests there.
import { type ReactNode, useEffect, useMemo, useState } from 'react';
import { createPortal } from 'react-dom';
import { useTranslation } from '../../../core/words/provider.tsx';
import { thumbSrc } from '../../browser/rows/thumb-src.ts';
import './hover-preview.css';

export const HOVER_PREVIEW_DELAY_MS = 600;
const CARD = { width: 240, height: 200, gap: 16 };
const SAMPLE = { width: 48, height: 36 };
/** With less of its pixels inked, a picture is blank. */
const LEAST_INK = 0.0025;

export interface HoverPreview {
  row: Pick<DOMRect, 'top' | 'bottom' | 'left' | 'right'>;
  thumbnailUrl: string | null;
  name: string;
  isPublicHome: boolean;
}

export interface HoverPreviewControl {
  /** After a while, in place of any other. */
  showHoverPreview(preview: HoverPreview): void;
  /** Also one that is still to come. */
  hideHoverPreview(): void;
}

export function useHoverPreview(): [card: ReactNode, control: HoverPreviewControl] {
  const [shown, setShown] = useState<HoverPreview | null>(null);
  const control = useMemo((): HoverPreviewControl => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const clearHoverTimer = (): void => clearTimeout(timer);
    return {
      showHoverPreview(preview) {
        clearHoverTimer();
        timer = setTimeout(() => setShown(preview), HOVER_PREVIEW_DELAY_MS);
      },
      hideHoverPreview() {
        clearHoverTimer();
        setShown(null);
      },
    };
  }, []);
  useEffect(() => control.hideHoverPreview, [control]);
  // A row that has gone tells nobody that the pointer has left it.
  useEffect(() => {
    if (!shown) return;
    const { top, bottom, left, right } = shown.row;
    const follow = ({ clientX: x, clientY: y }: PointerEvent) => {
      // That of the next row may be on its way already.
      if (x < left || x > right || y < top || y > bottom) setShown((now) => (now === shown ? null : now));
    };
    window.addEventListener('pointermove', follow);
    return () => window.removeEventListener('pointermove', follow);
  }, [shown]);
  return [shown && <Card {...shown} />, control];
}

/** Draws nothing for a picture that is blank or fails to load. */
export function HoverPreviewImage({ src }: { src: string }): ReactNode {
  const [hidden, setHidden] = useState<string | null>(null);
  if (hidden === src) return null;
  return (
    <img
      className="ft-preview-picture"
      src={src}
      alt=""
      decoding="async"
      draggable={false}
      onLoad={({ currentTarget }) => setHidden(isBlank(currentTarget) ? src : null)}
      onError={() => setHidden(src)}
    />
  );
}

function Card({ row, thumbnailUrl, name, isPublicHome }: HoverPreview): ReactNode {
  const { t } = useTranslation();
  const fitsAfter = row.right + CARD.gap + CARD.width < innerWidth;
  const left = fitsAfter ? row.right + CARD.gap : row.left - CARD.gap - CARD.width;
  const top = Math.min(row.top, innerHeight - CARD.height - CARD.gap);
  return createPortal(
    <div className="ft-preview" aria-hidden="true" style={{ left, top, maxWidth: CARD.width }}>
      {thumbnailUrl && <HoverPreviewImage src={thumbSrc(thumbnailUrl)} />}
      <p>
        {name}
        {isPublicHome && <small>{t('tree.publicHomeHint')}</small>}
      </p>
    </div>,
    document.body,
  );
}

/** A picture that may not be looked into counts as showing something. */
function isBlank(picture: HTMLImageElement): boolean {
  const width = Math.min(SAMPLE.width, picture.naturalWidth);
  const height = Math.min(SAMPLE.height, picture.naturalHeight);
  if (width === 0 || height === 0) return false;
  try {
    const sample = new OffscreenCanvas(width, height).getContext('2d', { willReadFrequently: true })!;
    sample.drawImage(picture, 0, 0, width, height);
    const { data } = sample.getImageData(0, 0, width, height);
    let ink = 0;
    for (let at = 0; at < data.length; at += 4) {
      if (data[at + 3]! > 16 && Math.min(data[at]!, data[at + 1]!, data[at + 2]!) < 238) ink++;
    }
    return ink / (width * height) < LEAST_INK;
  } catch {
    return false;
  }
}

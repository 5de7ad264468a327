// A picture as a print on a stage. A click looks closer at the point that was clicked, another one steps back.
import { type MouseEvent, type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { fileSrcUrl } from '#shared/files/media-address.ts';
import { prefersReducedMotion } from '../../../core/kit/motion/reduced-motion.ts';
import { apiResourceUrl } from '../../../core/service/api-address.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { DownloadCard } from '../viewer-cards.tsx';
import {
  middleAnchor,
  type PrintPlace,
  printSize,
  type Size,
  scrollFor,
  type ZoomAnchor,
} from './picture-zoom.ts';
import type { RendererProps } from './renderer-props.ts';

export const ZOOM_GLIDE_MS = 220;
/** The space about the print. */
const MARGIN_PX = 48;
const NARROW_MARGIN_PX = 24;
const NARROW_PX = 639;

export function ImageRenderer({ filePath, fileName, spec, zoom, onZoom }: RendererProps): ReactNode {
  const { t } = useTranslation();
  const stage = useRef<HTMLDivElement>(null);
  const print = useRef<HTMLImageElement>(null);
  const clicked = useRef<ZoomAnchor | null>(null);
  const [natural, setNatural] = useState<Size | null>(null);
  const [hasFailed, setHasFailed] = useState(false);
  const room = useRoom(stage);
  const size = natural && room && printSize(natural, room, zoom);
  const remember = useSteadyZoom(stage, print, clicked, zoom, size);

  const lookCloser = (event: MouseEvent): void => {
    if (!natural || !stage.current || !print.current) return;
    const on = print.current.getBoundingClientRect();
    const edge = stage.current.getBoundingClientRect();
    clicked.current = {
      across: (event.clientX - on.left) / on.width,
      down: (event.clientY - on.top) / on.height,
      x: event.clientX - edge.left,
      y: event.clientY - edge.top,
    };
    onZoom(zoom === 1 ? 2 : 1);
  };

  if (hasFailed) {
    const reason = t('filesViewer.cannotBeShown');
    return <DownloadCard filePath={filePath} fileName={fileName} spec={spec} reason={reason} />;
  }
  return (
    <div ref={stage} className="fv-stage" dir="ltr" onScroll={remember}>
      <img
        ref={print}
        className={size ? 'fv-print fv-lands' : 'fv-print fv-waits'}
        src={apiResourceUrl(fileSrcUrl(filePath))}
        alt={fileName}
        draggable={false}
        data-zoomed={zoom !== 1 || undefined}
        style={size ? { width: size.width, height: size.height } : undefined}
        onLoad={({ currentTarget: { naturalWidth, naturalHeight } }) =>
          // A drawing may come without a size of its own.
          setNatural({ width: naturalWidth || 800, height: naturalHeight || 600 })
        }
        onError={() => setHasFailed(true)}
        onClick={lookCloser}
      />
    </div>
  );
}

/** The room that the stage has for a print. */
function useRoom(stage: React.RefObject<HTMLElement | null>): Size | null {
  const [room, setRoom] = useState<Size | null>(null);
  useLayoutEffect(() => {
    const box = stage.current;
    if (!box) return;
    const measure = (): void => {
      // Without the scroll bars, which come and go with the zoom.
      const { offsetWidth, offsetHeight } = box;
      const margin = offsetWidth <= NARROW_PX ? NARROW_MARGIN_PX : MARGIN_PX;
      setRoom({ width: Math.max(1, offsetWidth - margin), height: Math.max(1, offsetHeight - margin) });
    };
    measure();
    const size = new ResizeObserver(measure);
    size.observe(box);
    return () => size.disconnect();
  }, [stage]);
  return room;
}

/** Scrolls the stage after a change of the zoom. Answers what notes the stage's scrolling. */
function useSteadyZoom(
  stage: React.RefObject<HTMLElement | null>,
  print: React.RefObject<HTMLElement | null>,
  clicked: React.RefObject<ZoomAnchor | null>,
  zoom: number,
  size: Size | null,
): () => void {
  const last = useRef<{ zoom: number; print: PrintPlace } | null>(null);
  const scroll = useRef({ left: 0, top: 0 });
  const remember = (): void => {
    if (stage.current) scroll.current = { left: stage.current.scrollLeft, top: stage.current.scrollTop };
  };
  const width = size?.width;
  const height = size?.height;
  // biome-ignore lint/correctness/useExhaustiveDependencies: it follows the size that has just been drawn.
  useLayoutEffect(() => {
    const [box, image] = [stage.current, print.current];
    if (!box || !image || !width || !height) return;
    const now: PrintPlace = { left: image.offsetLeft, top: image.offsetTop, width, height };
    const before = last.current;
    last.current = { zoom, print: now };
    if (!before || before.zoom === zoom || before.print.width === width) return;
    const old = { left: before.print.left - scroll.current.left, top: before.print.top - scroll.current.top };
    const view = { width: box.clientWidth, height: box.clientHeight };
    const anchor = clicked.current ?? middleAnchor(before.print, scroll.current, view);
    clicked.current = null;
    box.scrollTo({ ...scrollFor(anchor, now), behavior: 'instant' });
    remember();
    if (prefersReducedMotion()) return;
    const shift = {
      x: old.left - (now.left - scroll.current.left),
      y: old.top - (now.top - scroll.current.top),
    };
    image.animate(
      [
        { transform: `translate(${shift.x}px, ${shift.y}px) scale(${before.print.width / width})` },
        { transform: 'none' },
      ],
      { duration: ZOOM_GLIDE_MS, easing: 'cubic-bezier(0.2, 0.7, 0.2, 1)' },
    );
  }, [zoom, width, height]);
  return remember;
}

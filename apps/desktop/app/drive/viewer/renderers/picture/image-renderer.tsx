// A picture as a print on a stage. A click looks closer at the point that was clicked, another one steps back.
import { Check, RefreshCw } from 'lucide-react';
import { type MouseEvent, type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { Button } from '../../../../core/kit/controls/button.tsx';
import { prefersReducedMotion } from '../../../../core/kit/movement/reduced-motion.ts';
import { useTranslation } from '../../../../core/words/provider.tsx';
import { canRedraw } from '../../image-editor/image-requests.ts';
import { UnshownFile } from '../../unshown-file.tsx';
import type { RendererProps } from '../renderer-props.ts';
import { type Size, useRoom } from '../use-room.ts';
import { pictureAddress } from './picture-revisions.ts';
import { middleAnchor, type PrintPlace, printSize, scrollFor, type ZoomAnchor } from './picture-zoom.ts';
import { useFollowedFile } from './use-followed-file.ts';
import { type Redraw, useRedraw } from './use-redraw.ts';
import './picture.css';

export const ZOOM_GLIDE_MS = 220;

/**
 * The natural size comes with the image's load event, so the image is in the document from the
 * start, waiting, and gets its measured size and the redraw button afterwards.
 */
export function ImageRenderer(props: RendererProps): ReactNode {
  const { filePath, fileName, zoom, onZoom, canEdit } = props;
  const stage = useRef<HTMLElement>(null);
  const print = useRef<HTMLDivElement>(null);
  const clicked = useRef<ZoomAnchor | null>(null);
  const [natural, setNatural] = useState<Size | null>(null);
  const [hasFailed, setHasFailed] = useState(false);
  const room = useRoom(stage);
  const size = natural && room && printSize(natural, room, zoom);
  const remember = useSteadyZoom(stage, print, clicked, zoom, size);
  const redrawing = useRedraw(filePath, (key) => props.onShownPathChange?.(key));
  const { isBusy, landings } = redrawing;
  // The revisions behind pictureAddress are no React state; this hook draws the component again
  // when they change, so that the address below is read anew.
  useFollowedFile(filePath);

  const lookCloser = (event: MouseEvent): void => {
    if (!natural || !stage.current || !print.current) return;
    const on = print.current.getBoundingClientRect();
    const edge = stage.current.getBoundingClientRect();
    // The point is kept both as a share of the picture and as a distance from the stage. On a
    // print 400 wide that begins 100 from the stage's left edge, a click 300 from that edge gives
    // across 0.5 and x 300. It must be set before onZoom, because the layout effect that follows
    // reads it.
    clicked.current = {
      across: (event.clientX - on.left) / on.width,
      down: (event.clientY - on.top) / on.height,
      x: event.clientX - edge.left,
      y: event.clientY - edge.top,
    };
    // From every zoom other than 1 a click goes back to 1.
    onZoom(zoom === 1 ? 2 : 1);
  };

  if (hasFailed) return <UnshownFile {...props} problem="broken" />;
  return (
    <div className="fv-picture">
      <section
        ref={stage}
        className="fv-stage"
        aria-label={fileName}
        // biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls, so the keyboard must reach it.
        tabIndex={0}
        dir="ltr"
        onScroll={remember}
      >
        <div
          ref={print}
          className={size ? 'fv-print fv-lands' : 'fv-print fv-waits'}
          data-zoomed={zoom !== 1 || undefined}
          style={size ?? undefined}
        >
          <img
            key={landings}
            className={landings > 0 ? 'fv-lands' : undefined}
            src={pictureAddress(filePath)}
            alt={fileName}
            draggable={false}
            onLoad={({ currentTarget: { naturalWidth, naturalHeight } }) =>
              // A drawing may come without a size of its own.
              setNatural({ width: naturalWidth || 800, height: naturalHeight || 600 })
            }
            onError={() => setHasFailed(true)}
            onClick={lookCloser}
          />
          {isBusy && <div className="fv-veil" />}
        </div>
      </section>
      {size && canEdit && canRedraw(filePath) && <RedrawControls {...redrawing} />}
    </div>
  );
}

/**
 * The status line stays in the document even when it is marked as gone, so that a screen reader
 * notices its words change. The words of success hang on landings, not on hasLanded, and so remain
 * while the line goes away.
 */
function RedrawControls({ redraw, isBusy, hasLanded, landings }: Redraw): ReactNode {
  const { t } = useTranslation();
  return (
    <>
      <p className="fv-pill" role="status" data-gone={(!isBusy && !hasLanded) || undefined}>
        {isBusy && t('imageEditor.status.redraw')}
        {!isBusy && landings > 0 && (
          <>
            <Check size={14} aria-hidden="true" />
            {t('imageEditor.landed.redraw')}
          </>
        )}
      </p>
      <Button className="fv-redraw" busy={isBusy} onClick={redraw}>
        {!isBusy && <RefreshCw size={16} aria-hidden="true" />}
        {t('imageEditor.redraw')}
      </Button>
    </>
  );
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
  // The scroll place before the change has to be kept here: when the print shrinks, the browser
  // may already have pulled the stage back by the time the effect runs.
  const scroll = useRef({ left: 0, top: 0 });
  const remember = (): void => {
    if (stage.current) scroll.current = { left: stage.current.scrollLeft, top: stage.current.scrollTop };
  };
  // The effect depends on the two numbers, because printSize makes a new object on each render.
  const width = size?.width;
  const height = size?.height;
  // biome-ignore lint/correctness/useExhaustiveDependencies: it follows the size that has just been drawn.
  useLayoutEffect(() => {
    const [box, image] = [stage.current, print.current];
    if (!box || !image || !width || !height) return;
    const now: PrintPlace = { left: image.offsetLeft, top: image.offsetTop, width, height };
    // The new place is noted before any return, so the first layout and a resized window also
    // count as the "before" of the next zoom.
    const before = last.current;
    last.current = { zoom, print: now };
    // Only a change of zoom that alters the width is steadied; a resize at the same zoom leaves
    // the scrolling alone.
    if (!before || before.zoom === zoom || before.print.width === width) return;
    // Where the print stood on the screen. This needs the old scroll place, so it comes before
    // remember() overwrites it.
    const old = { left: before.print.left - scroll.current.left, top: before.print.top - scroll.current.top };
    const view = { width: box.clientWidth, height: box.clientHeight };
    // Without a click, as when the zoom is changed elsewhere, the middle of the stage holds still.
    // The click is used once and then forgotten.
    const anchor = clicked.current ?? middleAnchor(before.print, scroll.current, view);
    clicked.current = null;
    box.scrollTo({ ...scrollFor(anchor, now), behavior: 'instant' });
    // The browser keeps a scroll place within its limits, so the one it really took is read back
    // for the shift below.
    remember();
    if (prefersReducedMotion()) return;
    // The glide starts from the old place and size. If a print 400 wide at 100 becomes 800 wide
    // around the click at 300, it now begins at -100: it starts 200 to the right at scale 0.5.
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

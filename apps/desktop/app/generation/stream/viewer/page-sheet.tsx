// A page as a small sheet: laid out at a width at which people read it, and scaled to the room that there is.
import { type ReactNode, useEffect, useLayoutEffect, useRef } from 'react';
import { StreamingPageFrame } from '../../../editor/streaming/streaming-page-frame.tsx';
import { GEN_READER_SCROLL_EVENT } from '../follow-scroll.ts';

export const THUMB_PAGE_W = 1280;
export const PHONE_PAGE_W = 390;

interface PageSheetProps {
  html: string;
  baseHref: string | null;
  title: string;
  pageWidth?: number;
  /** Whatever the view has followed until then, the page is shown from its beginning. */
  isWhole?: boolean;
  /** Hears of the page once there is something of it to see. */
  onFirstPaint?(frame: HTMLIFrameElement): void;
  children?: ReactNode;
}

export function PageSheet({
  pageWidth = THUMB_PAGE_W,
  isWhole = false,
  onFirstPaint,
  children,
  ...page
}: PageSheetProps): ReactNode {
  const sheet = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const el = sheet.current!;
    const scaleToRoom = () => {
      const scale = el.clientWidth / pageWidth;
      if (!(scale > 0)) return;
      el.style.setProperty('--page-scale', String(scale));
      el.style.setProperty('--page-w', `${pageWidth}px`);
      el.style.setProperty('--page-h', `${Math.ceil(el.clientHeight / scale)}px`);
    };
    scaleToRoom();
    const observer = new ResizeObserver(scaleToRoom);
    observer.observe(el);
    return () => observer.disconnect();
  }, [pageWidth]);
  useEffect(() => tellOfReader(sheet.current!), []);
  useEffect(() => {
    if (isWhole)
      sheet.current!.querySelector('iframe')?.contentWindow?.scrollTo({ top: 0, behavior: 'smooth' });
  }, [isWhole]);
  return (
    <div ref={sheet} className="gvc-sheet-wrap">
      <div className="gvc-page">
        <StreamingPageFrame
          {...page}
          onFirstPaint={() => onFirstPaint?.(sheet.current!.querySelector('iframe')!)}
        />
      </div>
      {children}
    </div>
  );
}

/** Whoever scrolls in a page reads it: the surface around it stays where it is. */
function tellOfReader(sheet: HTMLElement): () => void {
  const tell = () => sheet.dispatchEvent(new CustomEvent(GEN_READER_SCROLL_EVENT, { bubbles: true }));
  const hear = ({ target }: Event) => {
    const view = target instanceof HTMLIFrameElement ? target.contentWindow : null;
    for (const type of ['wheel', 'touchstart', 'keydown'])
      view?.addEventListener(type, tell, { passive: true });
  };
  sheet.addEventListener('load', hear, true);
  return () => sheet.removeEventListener('load', hear, true);
}

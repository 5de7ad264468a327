// One page of a PDF, large or as a thumbnail. It holds its place from the start and is drawn when it comes near.
import { type PDFDocumentProxy, type PDFPageProxy, TextLayer } from 'pdfjs-dist';
import { type CSSProperties, memo, type ReactNode, type RefObject, useEffect, useRef, useState } from 'react';
import { useTranslation } from '../../../../core/words/provider.tsx';
import type { Size } from '../use-room.ts';
import { type DrawingKey, type PageDrawings, THUMBNAIL_SCALE } from './page-drawings.ts';

export interface OpenPdf {
  pdf: PDFDocumentProxy;
  drawings: PageDrawings;
  /** At scale 1. A page is taken to be like the first until it is read. */
  firstSize: Size;
}

interface PageProps {
  file: OpenPdf;
  /** From 1. */
  n: number;
}

export const PdfPage = memo(function PdfPage({ file, n, scale }: PageProps & { scale: number }): ReactNode {
  const { t } = useTranslation();
  const { holder, page, size, hasFailed } = useDrawing<HTMLElement>(file, `p${n}`, scale);
  const look = { width: Math.floor(size.width * scale), height: Math.floor(size.height * scale) };
  return (
    <article
      ref={holder}
      className="fv-pdf-page"
      aria-label={t('filesViewer.pageNumber', { n })}
      style={{ ...look, '--total-scale-factor': scale * (page?.userUnit ?? 1) } as CSSProperties}
    >
      {page && <Words page={page} />}
      {hasFailed && <p>{t('filesViewer.pageFailed')}</p>}
    </article>
  );
});

interface ThumbnailProps extends PageProps {
  isCurrent: boolean;
  onPick(n: number): void;
}

export const PdfThumbnail = memo(function PdfThumbnail({
  file,
  n,
  isCurrent,
  onPick,
}: ThumbnailProps): ReactNode {
  const { t } = useTranslation();
  const { holder, size } = useDrawing<HTMLSpanElement>(file, `t${n}`, THUMBNAIL_SCALE);
  return (
    <button
      type="button"
      aria-label={t('filesViewer.pageNumber', { n })}
      aria-current={isCurrent ? 'page' : undefined}
      tabIndex={isCurrent ? 0 : -1}
      onClick={() => onPick(n)}
    >
      <span ref={holder} className="fv-pdf-page" style={{ aspectRatio: size.width / size.height }} />
      {n}
    </button>
  );
});

/** The page's words, unseen above its picture: they can be selected, copied and read aloud. */
export function Words({ page }: { page: PDFPageProxy }): ReactNode {
  const box = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const container = box.current!;
    const viewport = page.getViewport({ scale: 1 });
    const words = new TextLayer({ textContentSource: page.streamTextContent(), container, viewport });
    // The picture is enough to read the page by.
    words.render().catch(() => {});
    return () => {
      words.cancel();
      container.replaceChildren();
    };
  }, [page]);
  return <div ref={box} className="fv-pdf-words" />;
}

/** `page` is there while the holder is near the view. */
function useDrawing<Holder extends HTMLElement>(
  { pdf, drawings, firstSize }: OpenPdf,
  key: DrawingKey,
  scale: number,
) {
  const holder = useRef<Holder>(null);
  const isNear = useIsNear(holder);
  const [page, setPage] = useState<PDFPageProxy | null>(null);
  const [hasFailed, setHasFailed] = useState(false);
  useEffect(() => {
    if (!isNear) return;
    const fail = (): void => setHasFailed(true);
    pdf.getPage(Number(key.slice(1))).then(setPage, fail);
    drawings.draw(key, holder.current!, scale).then(() => setHasFailed(false), fail);
    return () => drawings.leave(key);
  }, [pdf, drawings, key, scale, isNear]);
  const size: Size = page?.getViewport({ scale: 1 }) ?? firstSize;
  return { holder, page: isNear ? page : null, size, hasFailed };
}

/** Within one view's height of what the element's scrolling box shows. */
function useIsNear(element: RefObject<HTMLElement | null>): boolean {
  const [isNear, setIsNear] = useState(false);
  useEffect(() => {
    const watched = element.current!;
    const root = watched.closest('.fv-pdf > *');
    const sight = new IntersectionObserver((seen) => setIsNear(seen.at(-1)!.isIntersecting), {
      root,
      rootMargin: '100% 0px',
    });
    sight.observe(watched);
    return () => sight.disconnect();
  }, [element]);
  return isNear;
}

// A PDF file: its pages one below the other, and beside them their thumbnails to go by.
import { type KeyboardEvent, type ReactNode, useCallback, useEffect, useRef, useState } from 'react';
import { firstWhere } from '#shared/values/first-where.ts';
import { useTranslation } from '../../../../core/words/provider.tsx';
import { UnshownFile } from '../../unshown-file.tsx';
import { ViewerSpinner } from '../../viewer-cards.tsx';
import type { RendererProps } from '../renderer-props.ts';
import { useFile } from '../use-file.ts';
import { useRoom, useSteadyPlace } from '../use-room.ts';
import { openPdf } from './open-pdf.ts';
import { PageDrawings } from './page-drawings.ts';
import { type OpenPdf, PdfPage, PdfThumbnail } from './pdf-page.tsx';
import './pdf.css';

/** On a wide screen a page is no wider than is pleasant to read. */
const WIDEST_FIT = 1.5;

/**
 * Pages is mounted only once the file is open, so its hooks can count on a document and a first
 * page size being there.
 */
export function PdfRenderer(props: RendererProps): ReactNode {
  const reading = useFile(props.filePath, 'pdf', openForDrawing);
  if (reading.is === 'reading') return <ViewerSpinner shape="page" />;
  if (reading.is === 'failed') return <UnshownFile {...props} problem={reading.problem} />;
  return <Pages file={reading.content} name={props.fileName} zoom={props.zoom} />;
}

/**
 * The size of page 1 at scale 1 is read before anything is drawn, since the scale of every page is
 * worked out from it. Pages and thumbnails share the one PageDrawings.
 */
async function openForDrawing(path: string, leaving: AbortSignal): Promise<OpenPdf> {
  const pdf = await openPdf(path, leaving);
  const firstSize = (await pdf.getPage(1)).getViewport({ scale: 1 });
  return { pdf, firstSize, drawings: new PageDrawings(pdf) };
}

function Pages({ file, name, zoom }: { file: OpenPdf; name: string; zoom: number }): ReactNode {
  const { t } = useTranslation();
  const stage = useRef<HTMLElement>(null);
  const rail = useRef<HTMLElement>(null);
  const room = useRoom(stage);
  // The limit holds before the zoom is applied: 1200 pixels of room and a page 600 wide give
  // min(1.5, 2) = 1.5, and 3 at zoom 2. Until the room is measured the scale is 0, and no page is
  // drawn.
  const scale = room ? Math.min(WIDEST_FIT, room.width / file.firstSize.width) * zoom : 0;
  const [current, setCurrent] = useState(1);
  const total = file.pdf.numPages;
  const numbers = Array.from({ length: total }, (_, index) => index + 1);
  useSteadyPlace(stage, scale);

  /** A page near the end can't be scrolled to the top, and is the current one all the same. */
  const pickedAt = useRef<number | null>(null);
  // Notes where the scrolling really ended, so that the scroll event it causes doesn't change the
  // choice. In a file of ten, page 9 may stop at the very bottom, where pageInView would answer
  // 10.
  const goTo = useCallback((n: number): void => {
    const box = stage.current!;
    box.children[n - 1]?.scrollIntoView({ block: 'start', inline: 'nearest' });
    pickedAt.current = box.scrollTop;
    setCurrent(n);
  }, []);
  const follow = (): void => {
    if (stage.current!.scrollTop !== pickedAt.current) setCurrent(pageInView(stage.current!));
  };
  const step = (event: KeyboardEvent): void => {
    // Any other key gives undefined and ArrowUp on page 1 gives 0; both leave the event to the
    // browser, as does ArrowDown on the last page.
    const next = { ArrowUp: current - 1, ArrowDown: current + 1, Home: 1, End: total }[event.key];
    if (!next || next > total) return;
    event.preventDefault();
    goTo(next);
    (rail.current!.children[next - 1] as HTMLElement).focus();
  };
  useEffect(() => {
    rail.current?.children[current - 1]?.scrollIntoView({ block: 'nearest' });
  }, [current]);

  return (
    <div className="fv-pdf">
      {total > 1 && (
        <nav ref={rail} className="fv-pdf-rail" aria-label={t('filesViewer.pages')} onKeyDown={step}>
          {numbers.map((n) => (
            <PdfThumbnail key={n} file={file} n={n} isCurrent={n === current} onPick={goTo} />
          ))}
        </nav>
      )}
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls, so the keyboard must reach it. */}
      <section ref={stage} className="fv-sheets" aria-label={name} tabIndex={0} dir="ltr" onScroll={follow}>
        {scale > 0 && numbers.map((n) => <PdfPage key={n} file={file} n={n} scale={scale} />)}
      </section>
      {total > 1 && <p className="fv-pill">{t('filesViewer.pageOf', { n: current, total })}</p>}
    </div>
  );
}

/** The last page that begins above the line where one reads, found by halving. */
function pageInView({ children, scrollTop, scrollHeight, clientHeight }: HTMLElement): number {
  // At the bottom the last page counts, however low it begins; the one pixel allows for fractions
  // in scrollTop. A file that fits without scrolling stays at page 1.
  if (scrollTop > 0 && scrollTop + clientHeight >= scrollHeight - 1) return children.length;
  // The line moves down from the top as one scrolls, up to a third of the height: with 900 in
  // view, a scrollTop of 100 gives 200, and 1000 gives 1300.
  const line = scrollTop + Math.min(scrollTop, clientHeight / 3);
  // The index of the first sheet below the line is also the number of the page before it: with
  // sheets at 0, 1000 and 2000 and the line at 1300, index 2 means page 2.
  return Math.max(
    1,
    firstWhere(children, (sheet) => (sheet as HTMLElement).offsetTop > line),
  );
}

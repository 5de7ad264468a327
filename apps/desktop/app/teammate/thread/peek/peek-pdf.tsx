// A PDF at full size, a page at a time. What was found on the page is marked, and its words can be selected and read aloud.
import { ChevronLeft, ChevronRight } from 'lucide-react';
import type { PDFDocumentProxy } from 'pdfjs-dist';
import { type CSSProperties, type ReactNode, type RefObject, useRef } from 'react';
import type { ReceivedFile } from '#shared/teammate/records/received-file.ts';
import { lazyNamed } from '../../../core/host/lazy-named.ts';
import { IconButton } from '../../../core/kit/controls/button.tsx';
import { useAnswer } from '../../../core/service/use-answer.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { closePdf, openPdf } from '../../pdf/open-pdf.ts';
import { bytesOf, type PreviewEntry } from '../previews/draw-preview.ts';
import { usePageDrawing } from './page-drawing.ts';
import { PeekWaits } from './peek-waits.tsx';
import type { FindController, FindReport } from './use-find.ts';
import type { PeekPages } from './use-pages.ts';
import { type FindMark, usePdfFind } from './use-pdf-find.ts';

/**
 * Loaded when it is first rendered, which happens only after a page has been drawn.
 */
const PageWords = lazyNamed(() => import('./page-words.tsx'), 'PageWords');

export interface PeekPdfProps {
  file: ReceivedFile;
  entry: PreviewEntry & { kind: 'pdf' };
  /** Where the page lies. */
  stage: RefObject<HTMLElement | null>;
  pages: PeekPages;
  query: string;
  controller: FindController;
  report(state: FindReport): void;
}

/**
 * Opens the file, draws the chosen page and lays marks and words over it. `page` is the one asked
 * for and `drawn` the one on the canvas, and they differ while a page is being drawn. Turning from
 * 3 to 4 leaves picture and words at 3, and marks are held back until `drawn` is 4, or they would
 * lie on the wrong picture.
 */
export function PeekPdf({ file, entry, stage, pages, ...finding }: PeekPdfProps): ReactNode {
  const { t } = useTranslation();
  const { page, count, turned, turnTo } = pages;
  const opened = useOpened(file);
  const pdf = opened.answer ?? null;
  const canvas = useRef<HTMLCanvasElement>(null);
  const frame = useRef<HTMLDivElement>(null);
  const { deliveryId } = file;
  const { drawn, phase, width } = usePageDrawing({ pdf, page, area: stage, canvas, frame, turned, deliveryId });
  const { marks, cur } = usePdfFind({ ...finding, pdf, page, drawn, turnTo });
  // A file that can't be opened counts before a page that can't be drawn. The second kind goes
  // away once another page is drawn, as the phase is then "ready" again.
  const failure = opened.failure ?? (phase === 'failed' ? t('filesViewer.pageFailed') : null);
  // The frame is hidden on failure but stays mounted, because the drawing hook uses the canvas and
  // the frame without asking whether they are there. The words are keyed by the drawn page, so a
  // new page starts without those of the last.
  return (
    <>
      {(failure !== null || drawn === null) && <PeekWaits failure={failure} />}
      <div ref={frame} className="rp-page" hidden={failure !== null} data-waits={drawn === null || undefined}>
        <canvas
          ref={canvas}
          role="img"
          aria-label={t('filesViewer.pageNumber', { n: page })}
          style={{ '--aspect': entry.aspect } as CSSProperties}
        />
        {drawn === page && marks.map((mark, at) => <Mark key={at} {...mark} isCurrent={mark.hit === cur} />)}
        {pdf && drawn !== null && <PageWords key={drawn} pdf={pdf} n={drawn} width={width} />}
      </div>
      {count > 1 && (
        <div className="rp-pages" dir="ltr">
          {/* At the end they keep the keyboard, and with it the keys that turn back. */}
          <IconButton
            label={t('teammate.peek.pageBefore')}
            aria-disabled={page === 1 || undefined}
            onClick={() => turnTo(page - 1)}
          >
            <ChevronLeft size={18} />
          </IconButton>
          <span role="status">{t('filesViewer.pageOf', { n: page, total: count })}</span>
          <IconButton
            label={t('teammate.peek.pageAfter')}
            aria-disabled={page === count || undefined}
            onClick={() => turnTo(page + 1)}
          >
            <ChevronRight size={18} />
          </IconButton>
        </div>
      )}
    </>
  );
}

/**
 * The box comes in shares of the page, so in percent it fits the picture at whatever size it is
 * drawn: an x of 0.25 becomes a left of 25%.
 */
function Mark({ x, y, w, h, isCurrent }: FindMark & { isCurrent: boolean }): ReactNode {
  const [left, top, width, height] = [x, y, w, h].map((share) => `${share * 100}%`);
  return (
    <span className="rp-mark" data-current={isCurrent || undefined} style={{ left, top, width, height }} />
  );
}

/** Open as long as it is shown. */
function useOpened(file: ReceivedFile) {
  const { t } = useTranslation();
  // The key is made of delivery and index, so two files of one delivery don't share an answer.
  return useAnswer<PDFDocumentProxy>(
    'peek',
    `${file.deliveryId} ${file.index ?? ''}`,
    async (signal) => {
      const pdf = await openPdf(await bytesOf(file));
      const close = (): void => void closePdf(pdf);
      // The signal may have been aborted while the bytes were read or the PDF was opened. Its
      // event doesn't come a second time, so a listener added now would never run and the document
      // would stay open. That is why the state is asked first.
      if (signal.aborted) close();
      else signal.addEventListener('abort', close);
      return pdf;
    },
    t('teammate.peek.notRead'),
  );
}

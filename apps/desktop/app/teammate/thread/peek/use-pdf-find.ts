// Searches the text of a PDF. The hits of the page that is shown are marked, and whoever goes to a hit is taken to its page.
import type { PDFDocumentProxy } from 'pdfjs-dist';
import { useEffect, useEffectEvent, useMemo, useState } from 'react';
import type { FoundRange } from './find-in.ts';
import { boxesOf } from './hit-boxes.ts';
import { EMPTY_LAYER, type HitBox, log, readLayer, type TextLayer } from './text-layer.ts';
import { type FindController, type FindReport, NO_WORDS, useFind, useReport } from './use-find.ts';

export interface PdfFindOptions {
  pdf: PDFDocumentProxy | null;
  /** The page that is looked at, from 1. */
  page: number;
  /** The page that is drawn: the fonts of others aren't there yet to measure with. */
  drawn: number | null;
  query: string;
  controller: FindController;
  report(state: FindReport): void;
  turnTo(page: number): void;
}

export interface FindMark extends HitBox {
  /** The place of its hit among all. */
  hit: number;
}

export const MOST_MARKS = 400;

export function usePdfFind(options: PdfFindOptions): { marks: FindMark[]; cur: number } {
  const { pdf, page, drawn, query, controller, report, turnTo } = options;
  const isAsked = query.trim() !== '';
  const layer = useLayer(pdf, isAsked);
  const pageOf = ([start, end]: FoundRange): number => boxesOf(layer!, start, end).page;
  const { ranges, more, cur } = useFind(layer?.text ?? null, query, controller, {
    first: (found) => found.findIndex((range) => pageOf(range) >= page),
    onMove: (_, range) => turnTo(pageOf(range)),
  });
  const isTextless = layer?.runs.length === 0;
  const isPartial = layer?.partial ?? false;
  const ready = !isAsked || layer !== null;
  const found = { ready, total: ranges.length, cur, more, lines: null, partial: isPartial, empty: false };
  useReport(report, isTextless ? NO_WORDS : found);

  const showFirst = useEffectEvent(() => {
    const range = ranges[cur];
    if (range) turnTo(pageOf(range));
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: each other result is shown.
  useEffect(() => showFirst(), [ranges]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: once a page is drawn, its fonts are there to measure with.
  const places = useMemo(
    () => ranges.map(([start, end]) => (layer ? boxesOf(layer, start, end).boxes : [])),
    [layer, ranges, drawn],
  );
  const marks = places.flatMap((boxes, hit) =>
    boxes.filter((box) => box.page === page).map((box) => ({ ...box, hit })),
  );
  return { marks: marks.filter(({ hit }, at) => at < MOST_MARKS || hit === cur), cur };
}

/** Read once, when somebody searches. Whoever gives up meanwhile begins anew next time. */
function useLayer(pdf: PDFDocumentProxy | null, isAsked: boolean): TextLayer | null {
  const [read, setRead] = useState<{ pdf: PDFDocumentProxy; layer: TextLayer } | null>(null);
  const layer = read && read.pdf === pdf ? read.layer : null;
  const isWanted = isAsked && layer === null;
  useEffect(() => {
    if (!pdf || !isWanted) return;
    let isLeft = false;
    readLayer(pdf, () => !isLeft)
      .catch((error: Error) => {
        if (!isLeft) log.warn('[peek-find] text layer failed', { error: error.name });
        return EMPTY_LAYER;
      })
      .then((layer) => {
        if (layer && !isLeft) setRead({ pdf, layer });
      });
    return () => {
      isLeft = true;
    };
  }, [pdf, isWanted]);
  return layer;
}

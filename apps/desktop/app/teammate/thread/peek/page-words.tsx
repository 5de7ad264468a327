// The words of a PDF's page, unseen above its picture.
import type { PDFDocumentProxy, PDFPageProxy } from 'pdfjs-dist';
import { type CSSProperties, type ReactNode, useEffect, useState } from 'react';
import '../../../drive/viewer/renderers/pdf/pdf.css';
import { Words } from '../../../drive/viewer/renderers/pdf/pdf-page.tsx';

export interface PageWordsProps {
  pdf: PDFDocumentProxy;
  /** From 1. */
  n: number;
  /** Of the picture, in CSS pixels. */
  width: number;
}

export function PageWords({ pdf, n, width }: PageWordsProps): ReactNode {
  const [page, setPage] = useState<PDFPageProxy | null>(null);
  useEffect(() => {
    let isLeft = false;
    pdf.getPage(n).then(
      (read) => !isLeft && setPage(read),
      // The picture is enough to read the page by.
      () => {},
    );
    return () => {
      isLeft = true;
    };
  }, [pdf, n]);
  if (!page) return null;
  const scale = (width / page.getViewport({ scale: 1 }).width) * (page.userUnit ?? 1);
  return (
    <div className="rp-words" style={{ '--total-scale-factor': scale } as CSSProperties}>
      <Words page={page} />
    </div>
  );
}

// A PDF file in the browser's own reader, where it has one.
import { type ReactNode, useEffect, useState } from 'react';
import { useTranslation } from '../../../core/words/provider.tsx';
import { DownloadCard, ViewerSpinner } from '../viewer-cards.tsx';
import type { RendererProps } from './renderer-props.ts';
import { useFile } from './use-file.ts';

export function PdfRenderer(props: RendererProps): ReactNode {
  return navigator.pdfViewerEnabled ? <ShownPdf {...props} /> : <DownloadCard {...props} />;
}

function ShownPdf({ filePath, fileName, spec }: RendererProps): ReactNode {
  const { t } = useTranslation();
  const reading = useFile(filePath, 'pdf');
  const [address, setAddress] = useState<string | null>(null);
  const isPdf = reading.is === 'read' && beginsAsPdf(reading.file.bytes);
  useEffect(() => {
    if (reading.is !== 'read' || !beginsAsPdf(reading.file.bytes)) return;
    // The type is ours to say: whatever else the file may hold, it is never run as a page.
    const made = URL.createObjectURL(new Blob([reading.file.bytes], { type: 'application/pdf' }));
    setAddress(made);
    return () => {
      URL.revokeObjectURL(made);
      setAddress(null);
    };
  }, [reading]);
  if (reading.is === 'failed' || (reading.is === 'read' && !isPdf)) {
    const sizeBytes = reading.is === 'read' ? reading.file.bytes.length : null;
    const reason = t('filesViewer.cannotBeShown');
    return (
      <DownloadCard filePath={filePath} fileName={fileName} spec={spec} sizeBytes={sizeBytes} reason={reason} />
    );
  }
  if (!address) return <ViewerSpinner shape="page" />;
  return <iframe className="fv-frame" title={fileName} src={address} />;
}

/** Some programs write a little before the mark that a PDF begins with. */
function beginsAsPdf(bytes: Uint8Array): boolean {
  return new TextDecoder('latin1').decode(bytes.subarray(0, 1024)).includes('%PDF-');
}

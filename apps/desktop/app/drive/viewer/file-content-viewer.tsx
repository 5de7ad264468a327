// Shows one file of the drive in the app: a bar with its name and what can be done with it, and below it the file.
import { ChevronLeft, Code, Download, Globe, Share2, Sparkles, SquarePen } from 'lucide-react';
import { type ComponentType, type ReactNode, useEffect, useState } from 'react';
import { leafOf } from '#shared/files/drive-path.ts';
import { specForName, type ViewerSpec } from '#shared/files/file-kind.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { isSupportingFile } from '../model/visible-files.ts';
import { convertToSheet } from './convert-to-sheet.ts';
import { KindGlyph } from './kind-glyph.tsx';
import { probeFile } from './probe-file.ts';
import { HtmlPreviewRenderer } from './renderers/html-preview-renderer.tsx';
import { ImageRenderer } from './renderers/image-renderer.tsx';
import { PdfRenderer } from './renderers/pdf-renderer.tsx';
import type { RendererProps } from './renderers/renderer-props.ts';
import { AudioRenderer, VideoRenderer } from './renderers/sound-and-film.tsx';
import { TextRenderer } from './renderers/text-renderer.tsx';
import { saveToComputer } from './save-to-computer.ts';
import { LazyCsvTable } from './table/lazy-csv-table.tsx';
import { type ViewerAction, viewerActions } from './viewer-actions.ts';
import { ViewerButton } from './viewer-button.tsx';
import { DownloadCard } from './viewer-cards.tsx';
import { ViewerZoom } from './viewer-zoom.tsx';
import './viewer.css';

export interface FileContentViewerProps {
  filePath: string;
  /** The person may make pages from the file where it lies. */
  canEdit: boolean;
  /** What else the host can do with a file; there is a button for each. */
  operations?: { share?(): void; publish?(): void; askAi?(): void; editSource?(): void; convert?(): void };
  /** The place that the way back leads to. */
  back: { place: string; go(): void };
  /** Opens a page that was made from the file. */
  onOpenConverted?(path: string): void;
}

export function FileContentViewer(props: FileContentViewerProps): ReactNode {
  // Another file starts with its own zoom and states.
  return <Viewer key={props.filePath} {...props} />;
}

function Viewer({
  filePath,
  canEdit,
  operations = {},
  back,
  onOpenConverted,
}: FileContentViewerProps): ReactNode {
  const { t } = useTranslation();
  const fileName = leafOf(filePath);
  const spec = specForName(fileName);
  const Body = rendererFor(spec);
  const [zoom, setZoom] = useState(1);
  const [isConverting, setIsConverting] = useState(false);

  const openAsSheet = async (): Promise<void> => {
    setIsConverting(true);
    const made = await convertToSheet(filePath, t);
    setIsConverting(false);
    if (made) onOpenConverted?.(made);
  };
  const doing: Partial<Record<ViewerAction['id'], () => void>> = {
    download: () => saveToComputer(filePath),
    share: operations.share,
    publish: operations.publish,
    'ask-ai': operations.askAi,
    'edit-source': operations.editSource,
    'convert-page': operations.convert,
    'open-sheet': () => void openAsSheet(),
  };
  const actions = viewerActions({
    kind: spec.kind,
    canEdit,
    has: {
      share: Boolean(operations.share),
      publish: Boolean(operations.publish),
      askAi: Boolean(operations.askAi),
      editSource: Boolean(operations.editSource),
      convert: Boolean(operations.convert),
    },
    supportingFile: isSupportingFile(fileName),
    bodyOwnsPrimary: Body === UnseenFile,
  });

  return (
    <section className="fv" aria-label={fileName} data-testid="file-viewer">
      <header className="fv-bar">
        <button
          type="button"
          className="fv-back"
          onClick={back.go}
          title={t('app.backTo', { place: back.place })}
        >
          <ChevronLeft size={16} aria-hidden="true" />
          <span>{back.place}</span>
        </button>
        <KindGlyph kind={spec.kind} />
        <h1 className="fv-name" title={fileName} dir="auto">
          {fileName}
        </h1>
        {spec.renderer === 'image' && <ViewerZoom zoom={zoom} onZoom={setZoom} />}
        <div className="fv-actions">
          {actions.map(({ id, variant, collapse }) => {
            const onClick = doing[id];
            const Icon = ICONS[id];
            return (
              onClick && (
                <ViewerButton
                  key={id}
                  label={t(LABELS[id])}
                  variant={variant}
                  collapse={collapse}
                  icon={<Icon size={16} aria-hidden="true" />}
                  busy={id === 'open-sheet' && isConverting}
                  onClick={onClick}
                />
              )
            );
          })}
        </div>
      </header>
      <div className="fv-body">
        <Body filePath={filePath} fileName={fileName} spec={spec} zoom={zoom} onZoom={setZoom} />
      </div>
    </section>
  );
}

const RENDERERS: Partial<Record<NonNullable<ViewerSpec['renderer']>, ComponentType<RendererProps>>> = {
  pdf: PdfRenderer,
  image: ImageRenderer,
  video: VideoRenderer,
  audio: AudioRenderer,
  text: TextRenderer,
  table: LazyCsvTable,
  editor: HtmlPreviewRenderer,
};

/** The body that draws a file; one that can't be drawn is offered for download. */
export function rendererFor({ renderer }: ViewerSpec): ComponentType<RendererProps> {
  return (renderer && RENDERERS[renderer]) ?? UnseenFile;
}

function UnseenFile({ filePath, fileName, spec }: RendererProps): ReactNode {
  const [sizeBytes, setSizeBytes] = useState<number | null>(null);
  useEffect(() => {
    let isShown = true;
    void probeFile(filePath).then((answer) => isShown && setSizeBytes(answer.sizeBytes));
    return () => {
      isShown = false;
    };
  }, [filePath]);
  return <DownloadCard filePath={filePath} fileName={fileName} spec={spec} sizeBytes={sizeBytes} />;
}

const LABELS: Record<ViewerAction['id'], string> = {
  download: 'fileOpen.download',
  share: 'filesViewer.share',
  publish: 'filesViewer.publish',
  'ask-ai': 'filesViewer.askAI',
  'edit-source': 'filesViewer.editSource',
  'open-sheet': 'filesViewer.openSheet',
  'open-doc': 'filesViewer.openDoc',
  'convert-page': 'filesViewer.convertPage',
};

const ICONS = {
  download: Download,
  share: Share2,
  publish: Globe,
  'ask-ai': Sparkles,
  'edit-source': Code,
  'open-sheet': SquarePen,
  'open-doc': SquarePen,
  'convert-page': Sparkles,
};

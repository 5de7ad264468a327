// Shows one file of the drive in the app: a bar with its name and what can be done with it, and below it the file.
// A picture can be handed to the picture editor, which then takes the viewer's place.
import { type ComponentType, type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react';
import { leafOf } from '#shared/files/drive-path.ts';
import { extensionOf, specForName, type ViewerSpec } from '#shared/files/file-kind.ts';
import { publishTipFacts } from '../../core/engagement/tip-facts.ts';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { useFileKeyboard } from './file-keyboard.ts';
import { problemOf } from './file-problem.ts';
import { canEditPicture, canRedraw } from './image-editor/image-requests.ts';
import { HtmlPreviewRenderer } from './renderers/html-preview-renderer.tsx';
import { ImageRenderer } from './renderers/picture/image-renderer.tsx';
import { notePictureWritten } from './renderers/picture/picture-revisions.ts';
import type { RendererProps } from './renderers/renderer-props.ts';
import { AudioRenderer, VideoRenderer } from './renderers/sound-and-film.tsx';
import { TextRenderer } from './renderers/text-renderer.tsx';
import { LazyCsvTable } from './table/lazy-csv-table.tsx';
import { SheetRenderer } from './table/sheet-renderer.tsx';
import { TextEditor } from './text/text-editor.tsx';
import { beginWriting, hasLeftWords, type TextWriting } from './text/text-writing.ts';
import { REASONS, UnshownFile } from './unshown-file.tsx';
import { ViewerBar, type ViewerHost } from './viewer-bar.tsx';
import { ViewerSpinner } from './viewer-cards.tsx';
import './viewer.css';

export interface FileContentViewerProps extends ViewerHost {
  filePath: string;
  /** Stands between the bar and the file. */
  notice?: ReactNode;
  /** Shows another file in this viewer. */
  onShowFile?(path: string): void;
  /** A picture was written: a new one, or this one again. */
  onWrote?(path: string): void;
}

export function FileContentViewer(props: FileContentViewerProps): ReactNode {
  const { filePath } = props;
  const [shown, setShown] = useState({ filePath, count: 0 });
  const [writing, setWriting] = useState<TextWriting | null>(null);
  if (shown.filePath !== filePath) {
    // Another file starts with its own zoom and states. One that was renamed while somebody writes in it goes on.
    const isSame = writing?.filePath === filePath;
    setShown({ filePath, count: shown.count + (isSame ? 0 : 1) });
    if (!isSame) setWriting(null);
  }
  // One that was begun in a file that has been left meanwhile isn't shown.
  const here = writing?.filePath === filePath ? writing : null;
  return <Viewer key={shown.count} {...props} writing={here} onWriting={setWriting} />;
}

/** The body that draws a file; one that can't be drawn is offered for download. */
export function rendererFor({ renderer }: ViewerSpec): ComponentType<RendererProps> {
  return (renderer && RENDERERS[renderer]) ?? UnshownFile;
}

const RENDERERS: Record<NonNullable<ViewerSpec['renderer']>, ComponentType<RendererProps>> = {
  pdf: lazyNamed(() => import('./renderers/pdf/pdf-renderer.tsx'), 'PdfRenderer', PageOnItsWay),
  image: ImageRenderer,
  video: VideoRenderer,
  audio: AudioRenderer,
  text: TextRenderer,
  table: LazyCsvTable,
  sheet: SheetRenderer,
  doc: lazyNamed(() => import('./renderers/office/doc-renderer.tsx'), 'DocRenderer', PageOnItsWay),
  slides: lazyNamed(() => import('./renderers/slides/slides-renderer.tsx'), 'SlidesRenderer', PageOnItsWay),
  editor: HtmlPreviewRenderer,
};

const ZOOMED: readonly ViewerSpec['renderer'][] = ['image', 'pdf', 'doc', 'slides'];

const ImageEditor = lazyNamed(() => import('./image-editor/image-editor.tsx'), 'ImageEditor', PictureOnItsWay);

function PageOnItsWay(): ReactNode {
  return <ViewerSpinner shape="page" />;
}

function PictureOnItsWay(): ReactNode {
  return <ViewerSpinner shape="media" />;
}

interface ViewerProps extends FileContentViewerProps {
  writing: TextWriting | null;
  onWriting(writing: TextWriting | null): void;
}

function Viewer({
  filePath: openedPath,
  notice,
  onShowFile,
  onWrote,
  writing,
  onWriting,
  ...host
}: ViewerProps): ReactNode {
  const { t } = useTranslation();
  /** A picture that is drawn again may come under another name. */
  const [filePath, setFilePath] = useState(openedPath);
  if (writing && filePath !== openedPath) setFilePath(openedPath);
  const [zoom, setZoom] = useState(1);
  const [editing, setEditing] = useState<'not-yet' | 'open' | 'closed'>('not-yet');
  const [isUnshown, setIsUnshown] = useState(false);
  const body = useRef<HTMLDivElement>(null);
  useFileKeyboard(body);
  const fileName = leafOf(filePath);
  const spec = specForName(fileName);
  // LICENSE, README and their kin are texts.
  const Body = extensionOf(fileName) ? rendererFor(spec) : TextRenderer;

  const showInstead = (key: string): void => {
    setEditing('closed');
    setFilePath(key);
    if (key !== openedPath) onShowFile?.(key);
  };
  const onCopySaved = (key: string): void => {
    const action = { label: t('imageEditor.open'), onClick: () => showInstead(key) };
    showToast(t('imageEditor.copySaved', { name: leafOf(key) }), { kind: 'success', action });
  };
  const pictureWritten = (key: string): void => {
    notePictureWritten(key);
    onWrote?.(key);
  };
  const onShownPathChange = (key: string): void => {
    setFilePath(key);
    onWrote?.(key);
  };
  const mayWriteText = host.mayWrite === true && spec.kind === 'text';
  const editText = async (): Promise<void> => {
    try {
      if (!writing) onWriting(await beginWriting(filePath));
      else if (await writing.save()) {
        onWriting(null);
        onWrote?.(filePath);
      }
    } catch (error) {
      showToast(t(REASONS[problemOf(error)]), { kind: 'error', code: 'not_read' });
    }
  };
  useEffect(() => writing?.show(), [writing]);
  const goOnWriting = useEffectEvent((isLeft: boolean) => {
    if (isLeft && !writing) void editText();
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: words that never reached the file are gone on with once.
  useEffect(() => {
    if (!mayWriteText) return;
    let isHere = true;
    void hasLeftWords(filePath).then((isLeft) => isHere && goOnWriting(isLeft));
    return () => {
      isHere = false;
    };
  }, [mayWriteText]);
  const mayEditPicture = host.canEdit && canEditPicture(filePath) && !isUnshown;
  const canSpotEdit = mayEditPicture && canRedraw(filePath) && editing !== 'open';
  useEffect(
    // The editor begins with marking a spot.
    () =>
      canSpotEdit ? publishTipFacts('image-viewer', { openSpotEdit: () => setEditing('open') }) : undefined,
    [canSpotEdit],
  );

  return (
    <section className="fv" aria-label={fileName} data-testid="file-viewer">
      {editing === 'open' ? (
        <ImageEditor
          imageKey={filePath}
          onClose={showInstead}
          onWrote={pictureWritten}
          onCopySaved={onCopySaved}
        />
      ) : (
        <>
          <ViewerBar
            {...host}
            filePath={filePath}
            bodyOwnsPrimary={isUnshown}
            zoom={ZOOMED.includes(spec.renderer) && !isUnshown ? { zoom, onZoom: setZoom } : undefined}
            onEditPicture={mayEditPicture ? () => setEditing('open') : undefined}
            isBackFromEditor={editing === 'closed'}
            onEditText={mayWriteText ? () => void editText() : undefined}
            isWriting={writing !== null}
            whenSaved={writing && (() => writing.save())}
          />
          {notice}
          <div className="fv-body" ref={body}>
            {writing ? (
              <TextEditor writing={writing} fileName={fileName} />
            ) : (
              <Body
                filePath={filePath}
                fileName={fileName}
                spec={spec}
                zoom={zoom}
                onShownPathChange={onShownPathChange}
                canEdit={host.canEdit}
                onZoom={setZoom}
                onUnshown={setIsUnshown}
                onAskAI={host.operationsFor?.(filePath).askAi}
              />
            )}
          </div>
        </>
      )}
    </section>
  );
}

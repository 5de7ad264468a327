// The bar above a file: the way back, its name, the zoom, and what can be done with it.
import { ChevronLeft, Code, Download, Globe, Pencil, Share2, Sparkles, SquarePen } from 'lucide-react';
import { type ComponentProps, type ReactNode, useEffect, useEffectEvent, useState } from 'react';
import { leafOf } from '#shared/files/drive-path.ts';
import { specForName } from '#shared/files/file-kind.ts';
import { isPressed } from '#shared/frame/shortcuts.ts';
import { isDialogOpen } from '../../core/kit/dialogs/keyboard-place.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { placeInSentence } from '../../core/workspace/workspace-name.ts';
import { isSupportingFile } from '../model/visible-files.ts';
import { convertToSheet } from './convert-file.ts';
import { KindGlyph } from './kind-glyph.tsx';
import { saveToComputer } from './save-to-computer.ts';
import { type ViewerAction, viewerActions } from './viewer-actions.ts';
import { ViewerButton } from './viewer-button.tsx';
import { ViewerZoom } from './viewer-zoom.tsx';

/** What the viewer's host allows and does. */
export interface ViewerHost {
  /** The person may write where the file lies. */
  canEdit: boolean;
  /** Spreadsheets can be made into sheet pages. */
  canConvert?: boolean;
  /** Makes a document page of the file, and answers its path; null when the person has been told why there is none. */
  openAsDoc?(path: string, onPhase: (now: Progress) => void): Promise<string | null>;
  /** What else the host can do with a file; there is a button for each. */
  operationsFor?(path: string): {
    share?(): void;
    publish?(): void;
    askAi?(): void;
    /** Makes a page of the file, and answers its path; null when the person has been told why there is none. */
    convert?(): Promise<string | null>;
  };
  /** The person may write in the file itself. */
  mayWrite?: boolean;
  /** The place that the way back leads to. */
  back: { place: string; go(): void };
  /** Called when a page is to be made from the file. What it answers opens the page. */
  openConverted?(): (path: string) => void;
}

/** Nothing has a length yet as long as `total` is 0. */
interface Progress {
  done: number;
  total: number;
}

interface ViewerBarProps extends ViewerHost {
  filePath: string;
  bodyOwnsPrimary: boolean;
  zoom?: ComponentProps<typeof ViewerZoom>;
  onEditPicture?(): void;
  /** Begins to write in a text, and ends it. */
  onEditText?(): void;
  isWriting: boolean;
  /** To be awaited before something is done with the file as it is saved. */
  whenSaved: (() => Promise<unknown>) | null;
  /** The keyboard returns to the button that opened the editor. */
  isBackFromEditor: boolean;
}

export function ViewerBar(props: ViewerBarProps): ReactNode {
  const { filePath, canEdit, canConvert = false, back, zoom, onEditPicture, onEditText } = props;
  const { t } = useTranslation();
  const operations = props.operationsFor?.(filePath) ?? {};
  const fileName = leafOf(filePath);
  const { kind } = specForName(fileName);
  const [job, setJob] = useState<Progress | null>(null);

  const open = async (converting: Promise<string | null>): Promise<void> => {
    setJob({ done: 0, total: 0 });
    const show = props.openConverted?.();
    const made = await converting;
    setJob(null);
    if (made) show?.(made);
  };
  const doing: Record<ViewerAction['id'], (() => void) | undefined> = {
    download: () => saveToComputer(filePath),
    share: operations.share,
    publish: operations.publish,
    'ask-ai': operations.askAi,
    'edit-source': onEditText,
    'convert-page': () => operations.convert && void open(operations.convert()),
    'open-sheet': () => void open(convertToSheet(filePath, t)),
    'open-doc': () => props.openAsDoc && void open(props.openAsDoc(filePath, setJob)),
  };
  const actions = viewerActions({
    kind,
    canEdit,
    has: {
      openDoc: Boolean(props.openAsDoc),
      openSheet: canConvert,
      share: Boolean(operations.share),
      publish: Boolean(operations.publish),
      askAi: Boolean(operations.askAi),
      editSource: Boolean(onEditText),
      convert: Boolean(operations.convert),
    },
    supportingFile: isSupportingFile(fileName),
    rewriteAs: ['pdf', 'doc', 'slides'].includes(kind) ? 'page' : undefined,
    bodyOwnsPrimary: props.bodyOwnsPrimary,
  });

  const act = async (id: ViewerAction['id']): Promise<void> => {
    if (id !== 'edit-source' && props.whenSaved) await props.whenSaved();
    doing[id]?.();
  };

  // The browser would print the program around the file.
  const print = useEffectEvent((event: KeyboardEvent) => {
    if (!isPressed(event, 'print') || event.defaultPrevented || isDialogOpen()) return;
    event.preventDefault();
    const action = { label: t('fileOpen.download'), onClick: () => void act('download') };
    showToast(t('filesViewer.printedElsewhere', { name: fileName }), { kind: 'info', action });
  });
  useEffect(() => {
    window.addEventListener('keydown', print);
    return () => window.removeEventListener('keydown', print);
  }, []);

  return (
    <header className="fv-bar">
      <button
        type="button"
        className="fv-back"
        onClick={back.go}
        title={t('app.backTo', { place: placeInSentence(back.place, t) })}
      >
        <ChevronLeft size={16} aria-hidden="true" />
        <span>{back.place}</span>
      </button>
      <KindGlyph kind={kind} />
      <h1 className="fv-name" title={fileName} dir="auto">
        {fileName}
      </h1>
      {zoom && <ViewerZoom {...zoom} />}
      <div className="fv-actions">
        {onEditPicture && (
          <ViewerButton
            label={t('imageEditor.title')}
            variant="ghost"
            collapse
            icon={<Pencil size={16} aria-hidden="true" />}
            attrs={{ autoFocus: props.isBackFromEditor, ...EDIT_PICTURE }}
            onClick={onEditPicture}
          />
        )}
        {actions.map(({ id, variant, collapse }) => {
          const [label, Icon] = LOOKS[id];
          const isBusy = job !== null && MAKE_PAGES.includes(id);
          return (
            <ViewerButton
              key={id}
              label={
                isBusy && job.total > 0
                  ? t('filesViewer.converting', { done: job.done, total: job.total })
                  : t(id === 'edit-source' && props.isWriting ? 'filesViewer.textDone' : label)
              }
              variant={variant}
              collapse={collapse}
              icon={!isBusy && <Icon size={16} aria-hidden="true" />}
              busy={isBusy}
              onClick={() => void act(id)}
            />
          );
        })}
      </div>
    </header>
  );
}

/** Its name for guides. */
const EDIT_PICTURE = { 'data-guide': 'edit-picture' };
const MAKE_PAGES: readonly ViewerAction['id'][] = ['open-sheet', 'open-doc', 'convert-page'];

const LOOKS = {
  download: ['fileOpen.download', Download],
  share: ['filesViewer.share', Share2],
  publish: ['filesViewer.publish', Globe],
  'ask-ai': ['filesViewer.askAI', Sparkles],
  'edit-source': ['filesViewer.editSource', Code],
  'open-sheet': ['filesViewer.openSheet', SquarePen],
  'open-doc': ['filesViewer.openDoc', SquarePen],
  'convert-page': ['filesViewer.convertPage', Sparkles],
} as const;

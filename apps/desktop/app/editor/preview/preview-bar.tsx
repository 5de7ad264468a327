// The bar above a page that is previewed as its readers see it: the way back to where it came from, its name, and the
// way out.
import { PenLine, Presentation } from 'lucide-react';
import { type ReactNode, useEffect } from 'react';
import { Button, IconButton } from '../../core/kit/controls/button.tsx';
import { isDialogOpen } from '../../core/kit/dialogs/keyboard-place.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { placeInSentence } from '../../core/workspace/workspace-name.ts';
import { paneTitle } from '../frame/pane-title.ts';
import { onFrameReport } from '../reports/frame-reports.ts';
import { ChatCrumb, folderCrumb } from './preview-crumbs.tsx';
import './preview-bar.css';

export interface FullscreenPreviewBarProps {
  filePath: string | null;
  /** What the page is called, when its file says nothing of that. */
  title?: string | null;
  workspace: { name: string; slug: string };
  /** Opens a folder; null opens the workspace's top. */
  onOpenFolder(folder: string | null): void;
  /** The page was opened from a chat, and this leads back there. */
  onBackToChat?(): void;
  /** The page is a deck. */
  onPresent?(): void;
  /** Starts and ends drawing over the page. Escape ends it, too, before it closes the preview. */
  onDraw?(): void;
  isDrawing?: boolean;
  onClose(): void;
}

export function FullscreenPreviewBar(props: FullscreenPreviewBarProps): ReactNode {
  const { t } = useTranslation();
  const { filePath, workspace, onClose } = props;
  const crumb = folderCrumb(filePath, workspace, t);
  const name = props.title ?? paneTitle(filePath, t).leaf;
  useEscape((props.isDrawing && props.onDraw) || onClose);
  return (
    <nav className="pv-bar" aria-label={t('app.preview.bar')} data-testid="preview-bar">
      {props.onBackToChat ? (
        <ChatCrumb onClick={props.onBackToChat} />
      ) : (
        crumb && (
          <button
            type="button"
            className="pv-crumb"
            title={t('app.backTo', { place: placeInSentence(crumb.label, t) })}
            onClick={() => props.onOpenFolder(crumb.folder ?? null)}
          >
            <IconFolder />
            <span>{crumb.label}</span>
          </button>
        )
      )}
      {/* A page that is its folder's main page has that folder's name, which stands there already. */}
      <span className="pv-name">{name === crumb?.label ? '' : name}</span>
      {props.onPresent && (
        <Button look="outline" title={t('deck.presentTitle')} data-guide="present" onClick={props.onPresent}>
          <Presentation size={16} aria-hidden="true" />
          {t('deck.present')}
        </Button>
      )}
      {props.onDraw && (
        <IconButton label={t('annotate.tools')} aria-pressed={props.isDrawing} onClick={props.onDraw}>
          <PenLine size={18} aria-hidden="true" />
        </IconButton>
      )}
      <IconButton label={t('app.preview.close')} data-guide="preview-view-responses" onClick={onClose}>
        <IconX />
      </IconButton>
    </nav>
  );
}

export function IconX(): ReactNode {
  return <Glyph d="M6 6l12 12M18 6L6 18" />;
}

export function IconFolder(): ReactNode {
  return <Glyph d="M3.5 7.5a2 2 0 0 1 2-2h3.8l2 2.3h7.2a2 2 0 0 1 2 2v6.7a2 2 0 0 1-2 2h-13a2 2 0 0 1-2-2z" />;
}

function Glyph({ d }: { d: string }): ReactNode {
  return (
    <svg
      width={16}
      height={16}
      viewBox="0 0 24 24"
      fill="none"
      stroke="currentColor"
      strokeWidth={1.9}
      strokeLinecap="round"
      strokeLinejoin="round"
      aria-hidden="true"
    >
      <path d={d} />
    </svg>
  );
}

function useEscape(onClose: () => void): void {
  useEffect(() => {
    const leave = (event: KeyboardEvent) => {
      if (event.key === 'Escape' && !event.defaultPrevented && !isDialogOpen()) onClose();
    };
    window.addEventListener('keydown', leave);
    // After a click into the page, the key stays there.
    const end = onFrameReport('preview:escape', onClose);
    return () => {
      window.removeEventListener('keydown', leave);
      end();
    };
  }, [onClose]);
}

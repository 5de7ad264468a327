// What stands in the viewer's body when no file does: the shape of what comes, and cards that say what can be done.
import { Download, Sparkles } from 'lucide-react';
import type { ReactNode } from 'react';
import type { ViewerSpec } from '#shared/files/file-kind.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { Skeleton } from '../../core/kit/skeletons/skeleton.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { formatBytes } from './probe-file.ts';
import { saveToComputer } from './save-to-computer.ts';
import './viewer.css';

/**
 * How many grey lines stand for each shape. With 0, media gets no lines, only the box with its
 * role and label.
 */
const LINES = { sheet: 7, page: 9, media: 0 };

export function ViewerSpinner({ shape = 'sheet' }: { shape?: keyof typeof LINES }): ReactNode {
  const { t } = useTranslation();
  return (
    <div className="fv-spinner" role="status" aria-label={t('common.loading')} data-shape={shape}>
      {Array.from({ length: LINES[shape] }, (_, line) => (
        <Skeleton key={line} h={shape === 'sheet' ? 20 : 14} w={`${94 - ((line * 37) % 40)}%`} />
      ))}
    </div>
  );
}

/**
 * Strokes on a grid of 24 by 24, one string for each path. `DrawnFile` takes the string as the
 * key, so a drawing must not hold the same path twice.
 */
const ART = {
  file: ['M6 3.5h8l4 4v13H6z', 'M14 3.5v4h4', 'M9 12h6', 'M9 15.5h4'],
  lock: [
    'M8 11h8a1.5 1.5 0 0 1 1.5 1.5V18a1.5 1.5 0 0 1-1.5 1.5H8A1.5 1.5 0 0 1 6.5 18v-5.5A1.5 1.5 0 0 1 8 11z',
    'M8.5 11V8a3.5 3.5 0 0 1 7 0v3',
  ],
  search: ['M10.5 4.5a6 6 0 1 1 0 12 6 6 0 0 1 0-12z', 'M15 15l4.5 4.5'],
};

/**
 * With `pathLength` 1 every stroke counts as one unit long, however long it really is, so one dash
 * length in the styles suits them all. The drawing is hidden from screen readers.
 */
export function DrawnFile({ variant }: { variant: keyof typeof ART }): ReactNode {
  return (
    <svg className="fv-art" viewBox="0 0 24 24" width="28" height="28" aria-hidden="true">
      {ART[variant].map((path) => (
        <path key={path} d={path} pathLength={1} />
      ))}
    </svg>
  );
}

export interface CardAction {
  label: string;
  icon?: ReactNode;
  onClick(): void;
}

export interface ViewerCardProps {
  art: keyof typeof ART;
  title: string;
  lede: string;
  /**
   * Left out only when undefined: an empty string would still get its own paragraph.
   */
  size?: string;
  primary?: CardAction;
  secondary?: CardAction;
  role?: string;
}

/**
 * Has no state and translates nothing: title, lede and labels come in as finished text. The
 * secondary button stands before the primary one, and without either the row of buttons is left
 * out.
 */
export function ViewerCard({ art, title, lede, size, primary, secondary, role }: ViewerCardProps): ReactNode {
  return (
    <div className="fv-card" role={role}>
      <DrawnFile variant={art} />
      <h2 dir="auto">{title}</h2>
      <p>{lede}</p>
      {size !== undefined && <p className="fv-card-size">{size}</p>}
      {(primary || secondary) && (
        <div className="fv-card-actions">
          {secondary && <CardButton {...secondary} />}
          {primary && <CardButton {...primary} look="primary" />}
        </div>
      )}
    </div>
  );
}

/**
 * A card's action carries no look of its own, so the button is plain unless `ViewerCard` passes
 * "primary".
 */
function CardButton({ label, icon, onClick, look }: CardAction & { look?: 'primary' }): ReactNode {
  return (
    <Button look={look ?? 'plain'} onClick={onClick}>
      {icon}
      {label}
    </Button>
  );
}

export interface DownloadCardProps {
  filePath: string;
  fileName: string;
  /**
   * Only `source` is read, to choose the sentence when no `reason` is given.
   */
  spec: Pick<ViewerSpec, 'source'>;
  art?: keyof typeof ART;
  /**
   * `UnshownFile` passes null until the file has been probed, and also when the probe is refused.
   */
  sizeBytes?: number | null;
  /** Why the file isn't shown, when there is more to say than that it can be downloaded. */
  reason?: string;
  /**
   * Without it the card offers the download alone.
   */
  onAskAI?(): void;
}

export function DownloadCard({
  filePath,
  fileName,
  spec,
  art = 'file',
  sizeBytes,
  reason,
  onAskAI,
}: DownloadCardProps): ReactNode {
  const { t } = useTranslation();
  // This is a key, still to be translated, while `reason` is text already translated by the caller
  // and is shown as it is.
  const lede = spec.source === 'none' ? 'filesViewer.noPreviewYet' : 'filesViewer.downloadInstead';
  return (
    <ViewerCard
      art={art}
      title={fileName}
      lede={reason ?? t(lede)}
      size={formatBytes(sizeBytes)}
      primary={{
        label: t('fileOpen.download'),
        icon: <Download size={16} aria-hidden="true" />,
        onClick: () => saveToComputer(filePath),
      }}
      secondary={
        onAskAI && {
          label: t('filesViewer.askAI'),
          icon: <Sparkles size={16} aria-hidden="true" />,
          onClick: onAskAI,
        }
      }
    />
  );
}

// Pieces of the sheet on which a video is exported: the choice of its shape, and the finished file.
import { Captions, CircleCheck, Download, Share } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from '../../core/kit/controls/button.tsx';
import { Segments } from '../../core/kit/controls/segments.tsx';
import { useTranslation } from '../../core/words/provider.tsx';

/**
 * The type and the order of the options both come from this list, and `as const` keeps the names
 * from widening to `string`. A further shape also needs its own branch in `shapeNameKey` and its
 * own frame rule in the styles: without them it would be labelled as short and framed as
 * landscape.
 */
const SHAPES = ['landscape', 'portrait', 'short'] as const;
export type ExportShape = (typeof SHAPES)[number];

/**
 * Takes any string and doesn't fail: what is neither landscape nor portrait gets the name of the
 * short shape.
 */
export function shapeNameKey(shape: string): string {
  if (shape === 'landscape') return 'motionExport.landscape';
  return shape === 'portrait' ? 'motionExport.portrait' : 'motionExport.short';
}

/**
 * Keeps no choice of its own. A press only calls `onChoose`, and the frame changes its proportions
 * once the parent hands the new `shape` back, through `data-shape` and the rules in
 * `EXPORT_SHEET_CSS`.
 */
export function ExportShapeChoice(props: {
  shape: ExportShape;
  onChoose(shape: ExportShape): void;
}): ReactNode {
  const { t } = useTranslation();
  return (
    <div className="mxs-shapes">
      <span className="mxs-frame" data-shape={props.shape} aria-hidden="true" />
      <Segments
        name={t('motionExport.shape')}
        options={SHAPES.map((id) => ({ id, label: t(shapeNameKey(id)) }))}
        chosen={props.shape}
        onChoose={props.onChoose}
      />
    </div>
  );
}

interface ExportResultProps {
  name: string;
  /** Its size, in words. */
  size: string;
  /**
   * Shown on the download button itself, while the other two buttons are disabled for as long as
   * it holds.
   */
  busy: boolean;
  onDownload(): void;
  /**
   * Left out, this action has no button at all, rather than a disabled one; the same goes for
   * `onSubtitles`.
   */
  onShare?(): void;
  onSubtitles?(): void;
}

/**
 * The three handlers are gathered in `actions`, so that an optional one can be tested and passed
 * on under the same name.
 */
export function ExportResult({ name, size, busy, ...actions }: ExportResultProps): ReactNode {
  const { t } = useTranslation();
  return (
    <div className="mxs-result">
      <CircleCheck size={20} aria-hidden="true" />
      <p>
        <strong dir="auto">{name}</strong> {size}
      </p>
      <Button look="primary" busy={busy} onClick={actions.onDownload}>
        <Download size={16} aria-hidden="true" />
        {t('motionExport.download')}
      </Button>
      {actions.onShare && (
        <Button disabled={busy} onClick={actions.onShare}>
          <Share size={16} aria-hidden="true" />
          {t('motionExport.share')}
        </Button>
      )}
      {actions.onSubtitles && (
        <Button disabled={busy} onClick={actions.onSubtitles}>
          <Captions size={16} aria-hidden="true" />
          {t('motionExport.subtitles')}
        </Button>
      )}
    </div>
  );
}

/** The sheet brings its styles along wherever it is drawn. */
export const EXPORT_SHEET_CSS = `
.mxs-shapes { display: grid; gap: var(--ds-3); justify-items: center; }
.mxs-frame { display: block; inline-size: 128px; aspect-ratio: 16 / 9; border: 2px solid var(--ds-accent);
  border-radius: var(--ds-radius-s); background: var(--ds-accent-soft); transition: inline-size var(--ds-slow) var(--ds-ease); }
.mxs-frame[data-shape="portrait"] { inline-size: 58px; aspect-ratio: 4 / 5; }
.mxs-frame[data-shape="short"] { inline-size: 40px; aspect-ratio: 9 / 16; }
.mxs-result { display: flex; flex-wrap: wrap; gap: var(--ds-2); align-items: center; }
.mxs-result > svg { flex: none; color: var(--ds-good); }
.mxs-result > p { flex: 1 1 160px; min-inline-size: 0; overflow-wrap: anywhere; color: var(--ds-ink-2); }
`;

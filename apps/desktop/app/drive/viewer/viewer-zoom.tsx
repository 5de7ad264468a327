// How large the viewer shows a file. At 1 it fits the body.
import { Minus, Plus } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button, IconButton } from '../../core/kit/controls/button.tsx';
import { useTranslation } from '../../core/words/provider.tsx';

export const ZOOM_MIN = 0.25;
export const ZOOM_MAX = 8;
/**
 * Each press adds or takes this much, not a share of the present zoom: from 1 it goes to 1.25 or
 * 0.75.
 */
export const ZOOM_STEP = 0.25;

/**
 * Holds no zoom itself: it asks for one through `onZoom` and shows what comes back as `zoom`.
 * Steps are rounded to two decimals, then held within the limits, so 7.9 goes up to 8 and 0.4 goes
 * down to 0.25.
 */
export function ViewerZoom({ zoom, onZoom }: { zoom: number; onZoom(zoom: number): void }): ReactNode {
  const { t } = useTranslation();
  // Rounded for show only: 1.004 reads 100%, yet the middle button stays enabled, since it is
  // disabled at exactly 1.
  const percent = `${Math.round(zoom * 100)}%`;
  const fit = t('imageViewer.fitToWindow');
  return (
    <div className="fv-zoom">
      <IconButton
        label={t('filesViewer.zoomOut')}
        disabled={zoom <= ZOOM_MIN}
        onClick={() => onZoom(Math.max(ZOOM_MIN, Number((zoom - ZOOM_STEP).toFixed(2))))}
      >
        <Minus size={16} aria-hidden="true" />
      </IconButton>
      <Button title={fit} aria-label={`${percent} — ${fit}`} disabled={zoom === 1} onClick={() => onZoom(1)}>
        {percent}
      </Button>
      <IconButton
        label={t('filesViewer.zoomIn')}
        disabled={zoom >= ZOOM_MAX}
        onClick={() => onZoom(Math.min(ZOOM_MAX, Number((zoom + ZOOM_STEP).toFixed(2))))}
      >
        <Plus size={16} aria-hidden="true" />
      </IconButton>
    </div>
  );
}

// How far a film is that is on its way into a page.
import { X } from 'lucide-react';
import type { ReactNode } from 'react';
import { IconButton } from '../../core/kit/controls/button.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import type { ExportView } from '../export/export-view.ts';
import './insert.css';

/**
 * The circumference for the radius of 8 that both circles use, about 50.27. One dash is as long as
 * the whole ring, so the offset alone decides how much is drawn; change it together with `r`.
 */
const AROUND = 2 * Math.PI * 8;

export function MotionPrepChip({ view, onStop }: { view: ExportView | null; onStop(): void }): ReactNode {
  const { t } = useTranslation();
  // No view yet counts as nothing done. At 0.25 the offset is about 37.7, so a quarter of the ring
  // shows beside "25%".
  const fraction = view?.fraction ?? 0;
  return (
    <div className="mxi-chip" role="status" aria-live="polite" data-toast-avoid="" data-testid="motion-prep">
      <svg width="20" height="20" viewBox="0 0 20 20" aria-hidden="true">
        <circle cx="10" cy="10" r="8" />
        <circle
          cx="10"
          cy="10"
          r="8"
          transform="rotate(-90 10 10)"
          strokeDasharray={AROUND}
          strokeDashoffset={AROUND * (1 - fraction)}
        />
      </svg>
      <span>{`${t('motionInsert.preparing')} · ${Math.round(fraction * 100)}%`}</span>
      <IconButton label={t('motionExport.stop')} testId="motion-prep-stop" onClick={onStop}>
        <X size={16} aria-hidden="true" />
      </IconButton>
    </div>
  );
}

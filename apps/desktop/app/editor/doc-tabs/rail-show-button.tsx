// Stands where the rail was, and brings it back.
import type { ReactNode } from 'react';
import { useTranslation } from '../../core/words/provider.tsx';
import { PanelGlyph } from './rail-glyphs.tsx';
import '../shell-frame/rail-parts.css';
import './tabs-rail.css';

interface ShowButtonProps {
  onShow(byKey: boolean): void;
  /** The page fills its place up to the top corner, so the button stands at the foot. */
  isLow?: boolean;
}

export function DocRailShowButton({ onShow, isLow }: ShowButtonProps): ReactNode {
  const { t } = useTranslation();
  const label = t('doc.showTabs') || 'Show tabs & outline';
  return (
    <div className="tr-show" data-low={isLow || undefined}>
      <button
        type="button"
        className="lx-rail-round lx-rail-pill-focus"
        aria-label={label}
        title={label}
        data-testid="doc-rail-show"
        // Whoever presses it goes on writing in the page.
        onMouseDown={(event) => event.preventDefault()}
        onClick={({ detail }) => onShow(detail === 0)}
      >
        <PanelGlyph closing={false} size={18} />
      </button>
    </div>
  );
}

// Stands where the rail was, and brings it back.
import type { ReactNode } from 'react';
import { useTranslation } from '../../core/words/provider.tsx';
import { PanelGlyph } from './rail-glyphs.tsx';
import '../shell-frame/rail-parts.css';
import './tabs-rail.css';

export function DocRailShowButton({ onShow }: { onShow(): void }): ReactNode {
  const { t } = useTranslation();
  const label = t('doc.showTabs') || 'Show tabs & outline';
  return (
    <div className="tr-show">
      <button
        type="button"
        className="lx-rail-round lx-rail-pill-focus"
        aria-label={label}
        title={label}
        data-testid="doc-rail-show"
        onClick={onShow}
      >
        <PanelGlyph closing={false} size={18} />
      </button>
    </div>
  );
}

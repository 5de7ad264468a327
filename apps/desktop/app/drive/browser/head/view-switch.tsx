// List, cards or map.

import { LayoutGrid, List, Network } from 'lucide-react';
import type { ReactNode } from 'react';
import type { Translate } from '../../../core/words/translate.ts';

export type ViewMode = 'list' | 'cards' | 'map';

export const VIEW_LABELS = { list: 'drive.viewList', cards: 'drive.viewCards', map: 'drive.viewMap' } as const;
export const VIEW_ICONS = { list: List, cards: LayoutGrid, map: Network };

interface ViewSwitchProps {
  view: ViewMode;
  onChange(view: ViewMode): void;
  mapAllowed: boolean;
  t: Translate;
}

export function ViewSwitch({ view, onChange, mapAllowed, t }: ViewSwitchProps): ReactNode {
  const views = offeredViews(mapAllowed);
  return (
    <div className="db-views" role="group" aria-label={t('drive.viewAs')}>
      <span
        className="db-thumb"
        style={{ '--at': views.indexOf(view) } as React.CSSProperties}
        aria-hidden="true"
      />
      {views.map((mode) => {
        const Icon = VIEW_ICONS[mode];
        const label = t(VIEW_LABELS[mode]);
        return (
          <button
            key={mode}
            type="button"
            aria-pressed={mode === view}
            aria-label={label}
            title={label}
            onClick={() => onChange(mode)}
          >
            <Icon size={16} aria-hidden="true" />
          </button>
        );
      })}
    </div>
  );
}

export function offeredViews(mapAllowed: boolean): ViewMode[] {
  return mapAllowed ? ['list', 'cards', 'map'] : ['list', 'cards'];
}

const VIEW_STORAGE = 'lx_drive_view';

/** The view that was chosen last on this device. */
export function readView(): ViewMode {
  try {
    return localStorage.getItem(VIEW_STORAGE) === 'cards' ? 'cards' : 'list';
  } catch {
    return 'list';
  }
}

export function keepView(view: ViewMode): void {
  try {
    localStorage.setItem(VIEW_STORAGE, view);
  } catch {
    // It is in effect all the same.
  }
}

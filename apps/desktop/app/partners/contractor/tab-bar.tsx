// The two lists of the portal: a contractor's own tasks, and the open jobs.
import type { KeyboardEvent, ReactNode } from 'react';
import { useTabInk } from '../../core/kit/movement/tab-ink.ts';
import { useTranslation } from '../../core/words/provider.tsx';

export type PortalTab = 'tasks' | 'jobs';

const TABS: readonly PortalTab[] = ['tasks', 'jobs'];

export const PANEL_ID = 'ct-panel';

export function TabBar({ tab, onSelect }: { tab: PortalTab; onSelect(tab: PortalTab): void }): ReactNode {
  const { t } = useTranslation();
  const { listRef, inkRef } = useTabInk(tab);
  const step = (event: KeyboardEvent): void => {
    if (event.key !== 'ArrowLeft' && event.key !== 'ArrowRight') return;
    event.preventDefault();
    const other = TABS[1 - TABS.indexOf(tab)]!;
    onSelect(other);
    listRef.current?.querySelector<HTMLElement>(`[data-tab="${other}"]`)?.focus();
  };
  return (
    <div ref={listRef} className="ct-tabs" role="tablist" aria-label={t('contractor.tabs')} onKeyDown={step}>
      {TABS.map((id) => (
        <button
          key={id}
          type="button"
          role="tab"
          data-tab={id}
          aria-selected={id === tab}
          aria-controls={PANEL_ID}
          tabIndex={id === tab ? 0 : -1}
          onClick={() => onSelect(id)}
        >
          {t(`contractor.tabs.${id}`)}
        </button>
      ))}
      <span ref={inkRef} className="ct-ink" aria-hidden="true" />
    </div>
  );
}

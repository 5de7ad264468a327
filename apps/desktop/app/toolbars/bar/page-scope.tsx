// What a menu offers for the open page as a whole.
import type { MouseEventHandler, ReactNode } from 'react';
import type { Translate } from '../../core/words/translate.ts';

export interface PageScopeItem {
  key: string;
  /** A divider, and nothing else. */
  rule?: boolean;
  testId?: string;
  active?: boolean;
  disabled?: boolean;
  onClick?(): void;
  icon?: ReactNode;
  label?: string;
}

export interface PageScopeProps {
  t: Translate;
  items: readonly PageScopeItem[];
  close(): void;
  /** Hears the press of an item, so that the keyboard can stay where it is. */
  keep?: MouseEventHandler;
}

export function PageScopeSection({ t, items, close, keep }: PageScopeProps): ReactNode {
  if (!items.length) return null;
  return (
    <div
      role="group"
      aria-label={t('editorBar.thisPage')}
      className="eb-scope"
      data-testid="page-scope-section"
    >
      <hr />
      <h3 role="none">{t('editorBar.thisPage')}</h3>
      {items.map((item) => (item.rule ? <hr key={item.key} /> : scopeRow(item, close, keep)))}
    </div>
  );
}

function scopeRow(item: PageScopeItem, close: () => void, keep: MouseEventHandler | undefined): ReactNode {
  return (
    <button
      key={item.key}
      type="button"
      role="menuitem"
      data-testid={item.testId ?? `page-scope-${item.key}`}
      data-on={item.active || undefined}
      disabled={item.disabled}
      onMouseDown={keep}
      onClick={() => {
        close();
        item.onClick?.();
      }}
    >
      <span className="eb-menu-ic" aria-hidden="true">
        {item.icon}
      </span>
      <span className="eb-menu-label">{item.label}</span>
    </button>
  );
}

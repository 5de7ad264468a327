// The person's own settings: a few tabs, and the rows of the open one.
import { type KeyboardEvent, type ReactNode, useId, useLayoutEffect } from 'react';
import { useTabInk } from '../../../core/kit/movement/tab-ink.ts';
import { KeyWarnings } from '../security/key-warnings.tsx';
import type { BuildStep, StepContext } from '../stack/step-context.ts';
import { SETTINGS_TABS, type SettingsTab, tabOf } from '../stack/step-names.ts';
import { ROW_TABLE } from './row-table.ts';
import { tabKeyTarget } from './tab-keys.ts';
import { type RowId, youRows } from './you-rows.ts';
import './you-sheet.css';

/**
 * The section is handed on as it came; YouSheet works out which tab it belongs to. It may name a
 * tab or one of the parts in it: the step "settings:folders" opens the sharing tab.
 */
export const youStep: BuildStep = (ctx, section) => ({
  title: ctx.t('teammateStandalone.you.title'),
  body: <YouSheet ctx={ctx} section={section} />,
});

export function YouSheet({ ctx, section }: { ctx: StepContext; section: string }): ReactNode {
  const id = useId();
  // A tab without rows is not offered at all, so the list depends on what the host can do and on
  // whether the context is alone.
  const tabs = SETTINGS_TABS.filter((tab) => rowsHere(tab, ctx).length > 0);
  // A section whose tab isn't offered falls back to the first one. At least one tab must have
  // rows, or open would be undefined.
  const open = tabs.find((tab) => tab === tabOf(section)) ?? tabs[0]!;
  // The key on the panel makes React build it anew for another tab, so no state of a row is
  // carried over. The ids made from useId tie the tabs and the panel to each other.
  return (
    <div className="tt-you-sheet">
      <TabList id={id} tabs={tabs} open={open} ctx={ctx} />
      <div key={open} id={`${id}-panel`} className="tt-rows" role="tabpanel" aria-labelledby={`${id}-${open}`}>
        {open === 'devices' && <KeyWarnings {...ctx} />}
        {rowsHere(open, ctx).map((row) => {
          const Row = ROW_TABLE[row];
          // A row that has no component in ROW_TABLE draws nothing, but still counts when the tabs
          // are chosen.
          return Row && <Row key={row} ctx={ctx} />;
        })}
      </div>
    </div>
  );
}

interface TabListProps {
  id: string;
  tabs: readonly SettingsTab[];
  open: SettingsTab;
  ctx: StepContext;
}

function TabList({ id, tabs, open, ctx }: TabListProps): ReactNode {
  const { t, replace } = ctx;
  const { listRef, inkRef } = useTabInk(open);
  // On a phone the tabs are wider than the screen.
  // biome-ignore lint/correctness/useExhaustiveDependencies: another tab is chosen.
  useLayoutEffect(() => {
    // Layout effects run after the DOM has changed and before it is painted, so the attribute is
    // already on the new tab and no jump is seen.
    const chosen = listRef.current?.querySelector('[aria-selected="true"]');
    chosen?.scrollIntoView({ block: 'nearest', inline: 'center' });
  }, [open, listRef]);
  const onKeyDown = (event: KeyboardEvent<HTMLElement>): void => {
    const isRtl = getComputedStyle(event.currentTarget).direction === 'rtl';
    // Null stands for a key that doesn't move between tabs. Such a key is left to the browser, and
    // Tab still leads out of the list.
    const target = tabKeyTarget(event.key, tabs.indexOf(open), tabs.length, isRtl);
    if (target === null) return;
    // Without this, the arrows and Home would scroll as well.
    event.preventDefault();
    replace(`settings:${tabs[target]}`);
    // All the tab buttons are in the page already, and one with tabIndex -1 can still be focused
    // by script, so this needn't wait for the new tab to be drawn.
    document.getElementById(`${id}-${tabs[target]}`)?.focus();
  };
  return (
    <div
      ref={listRef}
      className="tt-tabs"
      role="tablist"
      aria-label={t('teammateStandalone.you.title')}
      onKeyDown={onKeyDown}
    >
      {tabs.map((tab) => (
        <button
          key={tab}
          id={`${id}-${tab}`}
          type="button"
          role="tab"
          aria-selected={tab === open}
          aria-controls={`${id}-panel`}
          tabIndex={tab === open ? 0 : -1}
          data-testid={`settings-tab-${tab}`}
          onClick={() => tab !== open && replace(`settings:${tab}`)}
        >
          {t(`teammateStandalone.youTabs.tab.${tab}`)}
        </button>
      ))}
      <span ref={inkRef} className="tt-tabs-ink" aria-hidden="true" />
    </div>
  );
}

/** What works on this computer without a service. */
const ALONE: readonly RowId[] = [
  'shareLine',
  'folders',
  'thisDevice',
  'appearance',
  'credits',
  'labs',
  'shortcutRows',
];

/**
 * Both the list of tabs and the open panel ask here, so a tab is never offered for a panel without
 * rows.
 */
function rowsHere(tab: SettingsTab, { host: { caps }, alone }: StepContext): readonly RowId[] {
  const rows = youRows(tab, { shares: caps.shareFolders, shortcuts: caps.searchesHere });
  if (!alone) return rows;
  // ALONE doesn't name "learned", so the filter takes it out of every tab, and the line below adds
  // it to "computer" exactly once. That tab is therefore never empty when alone.
  const own = rows.filter((row) => ALONE.includes(row));
  // Searches teach it something there, too, and nobody has an account.
  return tab === 'computer' ? [...own, 'learned'] : own;
}

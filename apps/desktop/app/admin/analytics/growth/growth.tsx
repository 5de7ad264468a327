// The growth section: many sheets of figures, a tab for each.
import { type ReactNode, useState, useSyncExternalStore } from 'react';
import { onAddressChange } from '../../../core/address/address-bar.ts';
import { ErrorBoundary } from '../../../core/boot/crash.tsx';
import { Button } from '../../../core/kit/controls/button.tsx';
import { EmptyNote } from '../../../core/kit/figures/empty-note.tsx';
import { migrateLegacyGrowthTab } from '../../frame/growth-addresses.tsx';
import { useNarrowWindow } from '../../frame/narrow-window.ts';
import './growth.css';
import { TAB_SCREENS } from './tab-screens.ts';
import { type GrowthTab, openTab, shownTab, TAB_GROUPS } from './tabs.ts';

/**
 * The initialiser of useState is used for its timing: it runs during the first render, ahead of
 * the hook below that reads the tab. An effect would run after that render, which would already
 * have used the old address.
 */
export function SysAdminGrowth(): ReactNode {
  // Before the address is read.
  useState(migrateLegacyGrowthTab);
  // The address is the one holder of the tab. The buttons and the select just call openTab and
  // keep no state of their own; the change comes back through this subscription.
  const tab = useSyncExternalStore(onAddressChange, shownTab);
  const isNarrow = useNarrowWindow();
  // A tab can lack a screen, and the note about an empty address is shown in its place. GROUPS
  // leaves such tabs out of the navigation.
  const Screen = TAB_SCREENS[tab];
  // The tab is the key of the boundary, so moving to another tab mounts a fresh one. Without it, a
  // sheet that broke would leave its error in place of the next sheet.
  return (
    <div className="gr-section">
      {isNarrow ? <TabChoice tab={tab} /> : <TabRow tab={tab} />}
      <ErrorBoundary key={tab} label={`growth: ${tab}`} fallback={() => <TabBroken />}>
        {Screen ? <Screen /> : <EmptyNote title="There is nothing at this address." />}
      </ErrorBoundary>
    </div>
  );
}

/** Those that have a screen, by group. */
const GROUPS = Object.entries(TAB_GROUPS)
  .map(([name, tabs]) => ({
    name,
    tabs: (Object.entries(tabs) as [GrowthTab, string][]).filter(([id]) => TAB_SCREENS[id]),
  }))
  .filter(({ tabs }) => tabs.length > 0);

/**
 * For wide windows. The visible group name is hidden from screen readers because the group already
 * carries it as its label, and it would be read twice.
 */
function TabRow({ tab }: { tab: GrowthTab }): ReactNode {
  return (
    <nav className="gr-tabs" aria-label="Growth">
      {GROUPS.map(({ name, tabs }) => (
        <div key={name} role="group" aria-label={name}>
          <span aria-hidden="true">{name}</span>
          {tabs.map(([id, label]) => (
            <button
              key={id}
              type="button"
              aria-current={id === tab ? 'page' : undefined}
              onClick={() => openTab(id)}
            >
              {label}
            </button>
          ))}
        </div>
      ))}
    </nav>
  );
}

/**
 * The same groups as one select, for narrow windows. The cast holds because the options are built
 * from GROUPS, whose ids are tabs.
 */
function TabChoice({ tab }: { tab: GrowthTab }): ReactNode {
  return (
    <select
      className="ds-field"
      aria-label="Sheet"
      value={tab}
      onChange={({ target }) => openTab(target.value as GrowthTab)}
    >
      {GROUPS.map(({ name, tabs }) => (
        <optgroup key={name} label={name}>
          {tabs.map(([id, label]) => (
            <option key={id} value={id}>
              {label}
            </option>
          ))}
        </optgroup>
      ))}
    </select>
  );
}

function TabBroken(): ReactNode {
  const reload = <Button onClick={() => location.reload()}>Reload the page</Button>;
  return <EmptyNote role="alert" title="This sheet can’t be shown" action={reload} />;
}

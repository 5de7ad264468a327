// Whose record it is, and the way to find something in it.
import { Menu, PanelRight, Search } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { Button, IconButton } from '../../../../core/kit/controls/button.tsx';
import { Lockup } from '../../kit/console-mark.tsx';
import { Pop } from '../../kit/pop.tsx';
import { type ConsoleState, NEW_COMPANY } from '../console-state.ts';
import { MenuList } from './menu-list.tsx';

export interface TopBarProps {
  /**
   * Also feeds the 'First steps' button, which needs a loaded overview with an empty list of
   * decisions. While the overview is missing the comparison is undefined with 0, so the button
   * does not flash up during loading.
   */
  state: ConsoleState;
  onSearch(): void;
  /** In a narrow window. */
  onRail(rail: 'nav' | 'inspector'): void;
}

export function TopBar({ state, onSearch, onRail }: TopBarProps): ReactNode {
  return (
    <header className="kl-light-top">
      <IconButton className="kl-light-narrow" label="Navigation" onClick={() => onRail('nav')}>
        <Menu size={18} />
      </IconButton>
      <Lockup />
      <CompanySwitcher state={state} />
      <span className="kl-light-spacer" />
      {state.overview?.decisions.length === 0 && <Button onClick={() => state.show(null)}>First steps</Button>}
      <Button
        look="outline"
        className="kl-light-search"
        aria-label="Search"
        aria-keyshortcuts="Control+K Meta+K"
        onClick={onSearch}
      >
        <Search size={16} aria-hidden="true" />
        <span>Search</span>
        <kbd className="ds-key">Ctrl K</kbd>
      </Button>
      <IconButton className="kl-light-narrow" label="Details" onClick={() => onRail('inspector')}>
        <PanelRight size={18} />
      </IconButton>
    </header>
  );
}

function CompanySwitcher({ state }: { state: ConsoleState }): ReactNode {
  // Until the companies are there the list counts as empty: the button says 'Company' and the menu
  // offers just the new one.
  const { companies = [], companyId, pickCompany } = state;
  const [isOpen, setOpen] = useState(false);
  // Undefined when `companyId` matches none of them, as may be the case when no company is chosen;
  // the label falls back for that too.
  const current = companies.find(({ id }) => id === companyId);
  // The last row is no company. Its id goes through `pick` like the others, so `pickCompany` is
  // what has to tell `NEW_COMPANY` from a real id, and no company may carry that id.
  const rows = [
    ...companies.map(({ id, name }) => ({ id, label: name, isOn: id === companyId })),
    { id: NEW_COMPANY, label: 'New company…' },
  ];
  const pick = (id: string): void => {
    // Closed before the switch, so the menu does not wait for whatever `pickCompany` sets off.
    setOpen(false);
    pickCompany(id);
  };
  return (
    <span className="kl-light-company">
      <Button aria-haspopup="menu" aria-expanded={isOpen} onClick={() => setOpen(!isOpen)}>
        <span>{current?.name ?? 'Company'}</span> <i aria-hidden="true">▾</i>
      </Button>
      <Pop open={isOpen} onClose={() => setOpen(false)}>
        <MenuList name="Company" rows={rows} onPick={pick} />
      </Pop>
    </span>
  );
}

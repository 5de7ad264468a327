// What the board shows, and the one menu for how it does.
import { SlidersHorizontal } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { Button } from '../../../../core/kit/controls/button.tsx';
import { Pop } from '../../kit/pop.tsx';
import type { Sort } from '../../model/board-items.ts';
import { FILTERS } from '../../model/filters.ts';
import { ENTITY_NAMES, type Look } from '../look.ts';
import { MenuList, type MenuRow } from './menu-list.tsx';

export interface ToolbarProps {
  /**
   * Takes just the fields that differ. `filters` is one field, so whoever changes one entity's
   * choice must spread the others in with it.
   */
  look: Look;
  change(news: Partial<Look>): void;
  /** So many pass the filters, of so many. */
  shown: number;
  all: number;
}

type SubMenu = 'group' | 'filter' | 'sort';

const SORTS: Readonly<Record<Sort, string>> = {
  newest: 'Newest first',
  alpha: 'By name',
  weight: 'By weight',
};

export function Toolbar({ look, change, shown, all }: ToolbarProps): ReactNode {
  // Null is closed, 'all' is the first list, and a `SubMenu` name is the list behind one of its
  // rows. One value for the three keeps two lists from being open at once.
  const [menu, setMenu] = useState<SubMenu | 'all' | null>(null);
  const { entity, layout, hasEmptyLanes, filters } = look;
  const chosen = filters[entity];
  const close = (): void => setMenu(null);
  // The ids come from `rowsOf`. 'layout' and 'empty' act at once and close the menu; the rest are
  // taken as the name of a submenu, which is what the cast relies on. A new row that acts at once
  // must be added to the test in `setMenu` too, or the menu would open the sort list for it.
  const pick = (key: string): void => {
    if (key === 'layout') change({ layout: layout === 'board' ? 'list' : 'board' });
    if (key === 'empty') change({ hasEmptyLanes: !hasEmptyLanes });
    setMenu(key === 'layout' || key === 'empty' ? null : (key as SubMenu));
  };
  return (
    <div className="kl-light-toolbar">
      <h2>{ENTITY_NAMES[entity]}</h2>
      <small role="status">{chosen.length > 0 ? `${shown} of ${all}` : all}</small>
      {chosen.length > 0 && (
        <Button onClick={() => change({ filters: { ...filters, [entity]: [] } })}>Show all</Button>
      )}
      <span className="kl-light-spacer" />
      <span>
        <Button aria-haspopup="menu" aria-expanded={menu !== null} onClick={() => setMenu(menu ? null : 'all')}>
          <SlidersHorizontal size={16} aria-hidden="true" />
          View
        </Button>
        <Pop open={menu !== null} onClose={close}>
          {menu === 'all' && <MenuList name="View" rows={rowsOf(look)} onPick={pick} />}
          {menu && menu !== 'all' && <SubMenuList key={menu} menu={menu} {...{ look, change, close }} />}
        </Pop>
      </span>
    </div>
  );
}

/**
 * Leaves out rows that would have no effect or nothing to offer: grouping is for evidence in
 * lanes, filtering needs filters for the entity, and empty lanes exist only on the board.
 */
function rowsOf({ entity, layout, hasEmptyLanes }: Look): MenuRow[] {
  const isBoard = layout === 'board';
  return [
    ...(entity === 'evidence' && isBoard ? [{ id: 'group', label: 'Group by', hasMore: true }] : []),
    ...(FILTERS[entity].length > 0 ? [{ id: 'filter', label: 'Filter', hasMore: true }] : []),
    { id: 'sort', label: 'Sort', hasMore: true },
    { id: 'layout', label: isBoard ? 'Show as a list' : 'Show in lanes' },
    ...(isBoard ? [{ id: 'empty', label: 'Empty lanes', isOn: hasEmptyLanes, isOneOfMany: true }] : []),
  ];
}

interface SubMenuListProps extends Pick<ToolbarProps, 'look' | 'change'> {
  menu: SubMenu;
  close(): void;
}

function SubMenuList({ menu, look, change, close }: SubMenuListProps): ReactNode {
  const { entity, group, sort, filters } = look;
  if (menu === 'filter') {
    const chosen = filters[entity];
    // A heading stands where the axis differs from that of the row before. Axes A, A, B give the
    // headings A, none, B; so filters of one axis must lie side by side in `FILTERS`, or their
    // heading would be repeated. The first row has no predecessor and takes its own axis.
    const rows = FILTERS[entity].map(({ id, label, axis }, i, all) => ({
      id,
      label,
      isOn: chosen.includes(id),
      isOneOfMany: true,
      heading: all[i - 1]?.axis === axis ? undefined : axis,
    }));
    // It stays open: people choose several.
    const toggle = (id: string): void => {
      // With x and y chosen, picking x leaves y, and picking z gives x, y, z. A new array is built
      // each time, so the old look is left untouched.
      const own = chosen.includes(id) ? chosen.filter((one) => one !== id) : [...chosen, id];
      change({ filters: { ...filters, [entity]: own } });
    };
    return <MenuList name="Filter" rows={rows} onPick={toggle} />;
  }
  // Grouping and sorting have one answer, so the menu closes once it is given.
  const pick = (news: Partial<Look>): void => {
    change(news);
    close();
  };
  if (menu === 'group') {
    const rows = [
      { id: 'strength', label: 'Strength', isOn: group === 'strength' },
      { id: 'direction', label: 'Direction', isOn: group === 'direction' },
    ];
    return <MenuList name="Group by" rows={rows} onPick={(id) => pick({ group: id as Look['group'] })} />;
  }
  // The rows follow the order of the keys in `SORTS`. Those keys are also the ids, which is why an
  // id can be read back as a `Sort`.
  const rows = Object.entries(SORTS).map(([id, label]) => ({ id, label, isOn: id === sort }));
  return <MenuList name="Sort" rows={rows} onPick={(id) => pick({ sort: id as Sort })} />;
}

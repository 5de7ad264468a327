// What the listing is narrowed to, and the menus that narrow it.

import type { ReactNode } from 'react';
import type { DriveMenuHandle } from '../../../core/kit/menus/drive-menu.tsx';
import { useTranslation } from '../../../core/words/provider.tsx';
import { FilterChip } from '../browser-controls.tsx';
import { filterItems } from '../browser-menus.tsx';
import type { Filters } from '../filters.ts';

interface FilterChipsProps {
  filters: Filters;
  menu: DriveMenuHandle;
  onNarrow(part: Partial<Filters>): void;
}

export function FilterChips({ filters, menu, onNarrow }: FilterChipsProps): ReactNode {
  const { t } = useTranslation();
  return (['type', 'time'] as const).map((which) => (
    <FilterChip
      key={which}
      label={t(filters[which] ? `drive.filter.${filters[which]}` : `drive.filter.${which}`)}
      active={filters[which] !== null}
      onClear={() => onNarrow({ [which]: null })}
      onOpen={(el) => menu.openAt(filterItems(which, onNarrow, t), { el }, t(`drive.filter.${which}`))}
    />
  ));
}

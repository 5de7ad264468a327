// The chips that narrow a shelf of designs.
import type { ReactNode } from 'react';
import { Chip } from '../../core/kit/controls/chip.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import type { FacetCounts, SelectedFacets } from '../gallery/gallery-state.ts';
import { isChipOn, smartChips, withChip } from './smart-chips.ts';

/**
 * The row keeps no choice of its own: `selected` says which chips are on, and whoever renders it
 * must store what `onChange` hands over.
 */
export interface ChipRowProps {
  facets: FacetCounts;
  selected: SelectedFacets;
  /** Of all designs, when that is known. */
  total?: number;
  /**
   * Gets the whole new selection, not just the chip that was clicked.
   */
  onChange(selected: SelectedFacets): void;
}

export function ChipRow({ facets, selected, total, onChange }: ChipRowProps): ReactNode {
  const { t } = useTranslation();
  const chips = smartChips(facets, total);
  // Without chips there is no fieldset either, so no empty group with a label is left behind.
  if (chips.length === 0) return null;
  return (
    <fieldset className="tk-chips" aria-label={t('templatePicker.narrow')}>
      {chips.map((chip) => (
        <Chip
          key={chip.id}
          small
          isChosen={isChipOn(chip, selected)}
          data-testid={`template-chip-${chip.id}`}
          onClick={() => onChange(withChip(chip, selected))}
        >
          {t(`templatePicker.chip.${chip.id}`)} <small>{chip.count}</small>
        </Chip>
      ))}
    </fieldset>
  );
}

// A few words that narrow the gallery, each for several values of a facet. One that would change little is not offered.
import type { FacetAxis } from '#shared/service/designs.ts';
import type { FacetCounts, SelectedFacets } from '../gallery/gallery-state.ts';

export interface SmartChip {
  id: string;
  /** "for" says whom a design is for, "look" what it is like. */
  kind: 'for' | 'look';
  axis: FacetAxis;
  values: readonly string[];
}

export const CHIP_MIN = 2;

export const SMART_CHIPS: readonly SmartChip[] = [
  { id: 'everybody', kind: 'for', axis: 'audience', values: ['adult'] },
  { id: 'work', kind: 'for', axis: 'audience', values: ['professional'] },
  { id: 'school', kind: 'for', axis: 'audience', values: ['student', 'teen', 'child'] },
  { id: 'research', kind: 'for', axis: 'audience', values: ['scholar'] },
  { id: 'calm', kind: 'look', axis: 'artDirection', values: ['classic', 'minimal', 'typewritten'] },
  { id: 'lively', kind: 'look', axis: 'artDirection', values: ['poster', 'geometric', 'hand-drawn'] },
  { id: 'dark', kind: 'look', axis: 'background', values: ['dark'] },
];

export interface CountedChip extends SmartChip {
  count: number;
}

export function smartChips(facets: FacetCounts, total?: number): CountedChip[] {
  return SMART_CHIPS.map((chip) => {
    const counts = facets[chip.axis] ?? [];
    const count = counts
      .filter(({ value }) => chip.values.includes(value))
      .reduce((sum, found) => sum + found.count, 0);
    return { ...chip, count };
  }).filter(
    ({ kind, count }) => count >= CHIP_MIN && !(kind === 'for' && total !== undefined && count >= total),
  );
}

export function isChipOn({ axis, values }: SmartChip, selected: SelectedFacets): boolean {
  const chosen = selected[axis] ?? [];
  return chosen.length > 0 && values.every((value) => chosen.includes(value));
}

/** Of one axis, at most one chip is on. */
export function withChip(chip: SmartChip, selected: SelectedFacets): SelectedFacets {
  const { [chip.axis]: _, ...others } = selected;
  return isChipOn(chip, selected) ? others : { ...others, [chip.axis]: chip.values };
}

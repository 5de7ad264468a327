// The range of a sheet that always counts the same people, in few letters.
import type { ReactNode } from 'react';
import { GEN_RANGES } from '#shared/service/admin/analytics/window.ts';
import { Segments } from '../../../core/kit/controls/segments.tsx';
import type { SheetAddress } from './sheet-address.ts';

export const WINDOWS = GEN_RANGES.map((days) => ({ id: String(days), label: `${days}d`, tip: `${days} days` }));

export function WindowControl({ days, setDays }: Pick<SheetAddress, 'days' | 'setDays'>): ReactNode {
  return (
    <Segments name="Range" options={WINDOWS} chosen={String(days)} onChoose={(id) => setDays(Number(id))} />
  );
}

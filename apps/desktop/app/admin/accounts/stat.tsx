/*
 * Draws one labelled figure, the label above and the number through the shared `Num`, without
 * state of its own.
 */
import type { ReactNode } from 'react';
import { Num } from '../kit/pieces.tsx';

/** A number under its name. */
export function Stat({ label, value }: { label: string; value: number }): ReactNode {
  return (
    <div className="sa-stat">
      <small>{label}</small>
      <strong>
        <Num value={value} />
      </strong>
    </div>
  );
}

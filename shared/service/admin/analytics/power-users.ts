// Who uses the most, and how much of all that is.
import type { SheetWindow } from './window.ts';

export interface PowerUsers {
  window: SheetWindow;
  totals: { users: number; gens: number; tokens: number };
  concentration: {
    gens: Record<'top1' | 'top5' | 'top10pct', number>;
    tokens: Record<'top5' | 'top10pct', number>;
  };
  users: {
    id: string;
    name: string;
    country: string;
    gens: number;
    tokens: number;
    activeDays: number;
    costUsd: number;
    lastAt: string | null;
  }[];
}

// The desktop program: who has it, and where.
import type { SheetWindow } from './window.ts';

export interface DesktopUse {
  window: SheetWindow;
  counts: Record<
    'downloads' | 'installs' | 'activeComputers' | 'openedDaily',
    { current: number; previous: number }
  >;
  buckets: { day: string; byCountry: Record<string, number> }[];
  versions: { version: string; computers: number }[];
}

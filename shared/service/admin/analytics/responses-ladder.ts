// What becomes of the answers that published pages collect.
import type { SheetWindow } from './window.ts';

export interface ResponsesLadder {
  window: SheetWindow;
  rungs: { key: string; count: number; distinctUsers: number | null; collectedSince: string | null }[];
  events: { key: string; count: number; since?: string | null }[];
}

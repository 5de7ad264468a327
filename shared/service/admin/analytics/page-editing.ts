// What becomes of the AI's offers while people edit a page.
import type { EditorAiCensusRow } from '../../../telemetry/editor-ai.ts';
import type { SheetWindow } from './window.ts';

export interface PageEditingStats {
  window: SheetWindow;
  totals: EditorAiCensusRow[];
  calls: Record<string, { calls: number; failed: number; p50Ms: number | null; costUsd: number }>;
}

// A workbook's first sheet as CSV, made in a thread of its own.
import { convertInWorker } from '../../sheets/in-worker.ts';

const DEADLINE_MS = 60_000;

/** Answers the names of all its sheets. */
export function xlsxToCsvOffThread(path: string, csv: string, deadlineMs = DEADLINE_MS): Promise<string[]> {
  return convertInWorker('table', { path, csv }, { deadlineMs });
}

// A workbook's first sheet as CSV, made in a thread of its own.
import { convertInWorker } from '../../sheets/in-worker.ts';

const DEADLINE_MS = 60_000;

export async function xlsxToCsvOffThread(path: string, csv: string, deadlineMs = DEADLINE_MS): Promise<void> {
  await convertInWorker('table', { path, csv }, { deadlineMs });
}

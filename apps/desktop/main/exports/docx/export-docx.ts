import type { ExportOptions } from '../window/export-window.ts';

export async function exportLocalDocx(_url: string, _options: ExportOptions): Promise<Uint8Array> {
  throw new Error('This format is not written yet');
}

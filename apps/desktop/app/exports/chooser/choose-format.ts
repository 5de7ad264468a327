// Asks the person in which format a page shall leave, and shows how its export goes.
import type { ExportFormat } from '#shared/exports/export-format.ts';
import { namedOverlay } from '../../core/overlays/named-overlay.ts';
import { createChooser, type ExportChooser, type ExportChooserOptions } from './chooser-state.ts';

export const exportChooser = namedOverlay<ExportChooser>('exportChooser');

/** The exported format; null when the person closed the dialog. Fails when an export fails that they no longer watch. */
export async function chooseExportFormat(options: ExportChooserOptions): Promise<ExportFormat | null> {
  const chooser = createChooser(options);
  exportChooser.open(chooser);
  try {
    return await chooser.answer;
  } finally {
    // Another page's export may have opened it again.
    if (exportChooser.get() === chooser) exportChooser.close();
  }
}

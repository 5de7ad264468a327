// The shell's own menus open the document tools with the same message as the page does.
import type { DocUiMessage } from '#shared/frame/doc-ui-message.ts';
import { takeFrameReport } from '../reports/frame-reports.ts';

/** A tool's name; a colon parts it from the mode that it opens in. */
export function openDocUi(name: string): void {
  const [open, mode] = name.split(':');
  takeFrameReport('doc:ui', { open, ...(mode ? { mode } : {}) } as DocUiMessage);
}

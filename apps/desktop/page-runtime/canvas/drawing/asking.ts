/** Asks Vyr about an open drawing from inside one of its shapes. */

import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { postToHostOr } from '../../core/frame/host-link.ts';
import { aiPartner } from '../../core/neighbours/ai-partner.ts';
import { drawing, focusedLabel } from './open-drawing.ts';
import { drawChanged, leaveDrawEdit } from './reporting.ts';

/** The label that the menu of blocks works on: it keeps it while it has the keyboard itself. */
export function drawLabelHost(): HTMLElement | null {
  const { canvas, lastLabel } = drawing;
  if (!canvas) {
    drawing.lastLabel = null;
    return null;
  }
  const label = focusedLabel();
  if (label?.isContentEditable) {
    drawing.lastLabel = label;
    return label;
  }
  const isInMenu = document.activeElement?.closest(`[${OVERLAY_ATTR}="insert-menu"]`);
  return isInMenu && lastLabel?.isConnected && canvas.contains(lastLabel) ? lastLabel : null;
}

export function drawAskInShape(label: Element, instruction: string): void {
  const { canvas } = drawing;
  if (!canvas) return;
  const figure = canvas.closest('figure') ?? canvas;
  const words = oneLine(label.textContent ?? '').slice(0, 80);
  try {
    drawChanged();
  } catch {
    // The drawing is asked about as the shell knows it.
  }
  leaveDrawEdit();
  const failed = (error: unknown) => console.warn('[draw-ask] failed', String(error).slice(0, 160));
  try {
    const about = words ? `In this drawing, about the box "${words}": ` : 'In this drawing: ';
    const context = aiPartner.aiEditContextFor(figure);
    postToHostOr(failed, 'ai-target:run', { prompt: about + instruction, context });
  } catch (error) {
    failed(error);
  }
}

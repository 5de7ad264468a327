/** The tool that the next press in the open drawing uses. */
import { clearSites } from '../lines/sites.ts';
import { drawSetCursor } from './edit-chrome.ts';
import { drawing } from './open-drawing.ts';
import { setDrawStripTool } from './strip.ts';

export function drawSetTool(toolId: string): void {
  const { canvas, strip } = drawing;
  drawing.tool = toolId;
  if (strip) setDrawStripTool(strip, toolId);
  if (!canvas) return;
  canvas.style.cursor = toolId === 'select' ? '' : 'crosshair';
  drawSetCursor(null);
  clearSites(canvas);
}

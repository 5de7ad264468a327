/** What the buttons of the strip do. */
import { LINE_ATTRS } from '#shared/page/format/drawing-values.ts';
import { assignIdsToDescendants, getOrAssignElementId } from '../../core/identity/element-ids.ts';
import { aiPartner } from '../../core/neighbours/ai-partner.ts';
import { isConnector, paintConnector, readConnector, setConnectorKind } from '../lines/connector-box.ts';
import { followShapes } from '../lines/following.ts';
import { applyLinks, connectShapesOf, type DrawLink } from '../lines/links.ts';
import { type DrawFormat, drawShapeGlyph, setDrawShapeFormat } from '../lines/shape-boxes.ts';
import { drawing, traceDrawing } from './open-drawing.ts';
import { belowFrame, drawPick } from './picking.ts';
import { askForPicture } from './pictures.ts';
import { drawChanged, leaveDrawEdit } from './reporting.ts';
import { buildDrawStrip, connKindNamed, setDrawConnKind } from './strip.ts';
import { drawSetTool } from './tool-choice.ts';

/** The strip, which is made when it is first asked for. */
export function drawStrip(): HTMLElement {
  // Later calls answer the same strip. Whether it has the button for finding lines is settled at
  // the first call and not asked again.
  drawing.strip ??= buildDrawStrip({
    shapeGlyph: (id) => drawShapeGlyph(document, id),
    canConnect: aiPartner.canAskDiagram(),
    run: runDrawTool,
  });
  return drawing.strip;
}

export function runDrawTool(id: string): void {
  traceDrawing(`tool:${id}`);
  // `set:fill:#ffffff` gives the part 'fill' and the value '#ffffff'. An id like 'select' doesn't
  // match, leaves `part` undefined and falls through to the cases below, the last of which takes
  // it as a drawing tool.
  const [, part, value] = /^set:(conn|fill|line|text):(.*)$/.exec(id) ?? [];
  if (part === 'conn') chooseLine(value!);
  else if (part) colourPicked(part as keyof DrawFormat, value!);
  else if (id === 'done') leaveDrawEdit();
  else if (id === 'delete') deletePicked();
  else if (id === 'image') askForPicture();
  else if (id === 'auto-connect') void connectShapes();
  else drawSetTool(id);
}

/** Lines that held on to it stay where they are. */
export function deletePicked(): void {
  const { canvas, picked } = drawing;
  if (!canvas || !picked) return;
  // Taken out first, so that `followShapes` runs on a drawing that no longer holds it.
  picked.remove();
  followShapes(canvas, [picked]);
  drawPick(null);
  drawChanged();
}

/**
 * Has two outcomes. A line picked by hand changes its kind and stays picked. Otherwise the choice
 * is for the next line, so the connector tool is turned on, and a line that was picked in another
 * way is let go unchanged.
 */
function chooseLine(name: string): void {
  const { canvas, strip, picked, isPickedByHand } = drawing;
  const kind = connKindNamed(name);
  drawing.connKind = kind;
  if (strip) setDrawConnKind(strip, kind);
  if (canvas && picked && isPickedByHand) {
    setConnectorKind(picked, canvas, kind);
    drawPick(picked, true);
    drawChanged();
    return;
  }
  if (picked && isConnector(picked)) drawPick(null);
  drawSetTool('connector');
}

function colourPicked(part: keyof DrawFormat, colour: string): void {
  const { canvas, picked, isPickedByHand } = drawing;
  if (!canvas || !picked) return;
  if (!isConnector(picked)) setDrawShapeFormat(picked, part, colour);
  else {
    // A line has only its own colour, so fill and text are ignored for it.
    const line = readConnector(picked);
    // A line without colour would be there and couldn't be seen.
    if (part !== 'line' || colour === 'none' || !line) return;
    picked.setAttribute(LINE_ATTRS.colour, colour);
    paintConnector(picked, line, canvas);
  }
  // Picked again with the same flag, so that a line picked by hand still counts as such for
  // `chooseLine`.
  drawPick(picked, isPickedByHand);
  drawChanged();
}

async function connectShapes(): Promise<void> {
  const { canvas, strip } = drawing;
  const button = strip?.querySelector<HTMLButtonElement>('[data-lx-draw-tool="auto-connect"]');
  // The disabled button is also the lock: a second call while an answer is awaited does nothing.
  if (!canvas || !button || button.disabled) return;
  button.disabled = true;
  button.setAttribute('aria-busy', 'true');
  try {
    const shapes = connectShapesOf(canvas, getOrAssignElementId);
    const answer = await aiPartner.askDiagram('connect', { shapes });
    // The answer's form isn't taken for granted: without a list there are no links, and entries
    // lacking a text for either end are dropped.
    const links = Array.isArray(answer?.links) ? answer.links.filter(isLink) : [];
    // The drawing may have been closed or another opened during the wait.
    if (drawing.canvas !== canvas) return;
    const lines = applyLinks(canvas, links, belowFrame());
    if (!lines.length) return;
    for (const line of lines) {
      getOrAssignElementId(line);
      assignIdsToDescendants(line);
    }
    // What was picked may have been deleted during the wait; then nothing is picked.
    drawPick(drawing.picked?.isConnected ? drawing.picked : null);
    drawChanged();
  } catch (error) {
    console.warn('[draw] the shapes could not be connected:', String(error).slice(0, 160));
  } finally {
    // Runs after the early returns and after a failure too, so the button can't stay locked.
    button.disabled = false;
    button.removeAttribute('aria-busy');
  }
}

function isLink(link: unknown): link is DrawLink {
  // The empty object stands in for null, which can't be destructured.
  const { from, to } = (link ?? {}) as Partial<DrawLink>;
  return typeof from === 'string' && typeof to === 'string';
}

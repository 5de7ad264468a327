/**
 * Draws one line on a slide: the next press begins it, its release ends it. A click, or the Enter key, puts a line in the
 * middle, whose ends can be carried to where they belong. Escape gives the tool back.
 */
import { type ConnKind, lineOfKind } from '#shared/draw/connector.ts';
import { authoredChildren } from '#shared/page/dom/authored-tree.ts';
import { chromeStyle } from '../../core/frame/runtime-chrome.ts';
import { pageElementAt } from '../../core/hover/hover-target.ts';
import { getOrAssignElementId } from '../../core/identity/element-ids.ts';
import { suppressNextClick } from '../../core/input/click-flags.ts';
import { holdPage } from '../../core/input/held-page.ts';
import { deselectElement, selectElementForEdit } from '../../core/selection/element-selection.ts';
import { recordInsertedElement } from '../../editing/caret/inserted-blocks.ts';
import { paintConnector } from '../lines/connector-box.ts';
import { type DrawnConnector, startConnector } from '../lines/draw-connector.ts';
import { SLIDE } from '../lines/following.ts';
import { clearSites, hoverConnect } from '../lines/sites.ts';
import { refusesGesture } from '../placing/gesture-step.ts';

/**
 * The whole gesture lives in this call's closure. While `line` is null, moves only show the
 * connection sites of the slide under the pointer; a press fills `line`, later moves stretch it,
 * and the release hands a box to `keep`. Each way out runs `end`. `slide` matters for Enter alone,
 * since a press may begin the line on another slide.
 */
export function armLineTool(slide: HTMLElement, kind: ConnKind): void {
  // An earlier tool is put down before this one registers itself, because its `end` sets `putDown`
  // back to null.
  putDown?.();
  deselectElement();
  const cursor = chromeStyle(
    CURSOR_STYLE,
    'line-tool',
    `${SLIDE}, ${SLIDE} * { cursor: crosshair !important; touch-action: none !important; }`,
  );
  const listening = new AbortController();
  let hovered: HTMLElement | null = null;
  let line: DrawnConnector | null = null;
  let letPageGo: (() => void) | null = null;
  const end = () => {
    listening.abort();
    letPageGo?.();
    cursor.remove();
    if (hovered) clearSites(hovered);
    // Still set only when the gesture was broken off, so a half-drawn line leaves the page.
    line?.box.remove();
    putDown = null;
  };
  putDown = end;
  const keep = (box: HTMLElement) => {
    // Must come before `end`, which would otherwise remove the finished box.
    line = null;
    end();
    recordInsertedElement(box);
    selectElementForEdit(box);
  };
  // Capturing on the window lets these rules run before handlers on the page's elements, and one
  // abort takes them all away.
  const listen = <K extends keyof WindowEventMap>(type: K, rule: (event: WindowEventMap[K]) => void) =>
    addEventListener(type, rule, { capture: true, signal: listening.signal });
  const take = (event: Event) => {
    event.preventDefault();
    event.stopImmediatePropagation();
  };

  listen('pointermove', (event) => {
    const { clientX: x, clientY: y, shiftKey } = event;
    if (line) {
      take(event);
      line.move(x, y, shiftKey);
      return;
    }
    const under = slideAt(x, y);
    if (hovered && hovered !== under) clearSites(hovered);
    hovered = under;
    if (under) hoverConnect(under, x, y);
  });
  listen('pointerdown', (event) => {
    // A second finger draws nothing.
    if (line) {
      take(event);
      return;
    }
    const under = event.button === 0 ? slideAt(event.clientX, event.clientY) : null;
    // Such a press puts the tool down without being taken, so the page still receives it.
    if (!under || refusesGesture(under)) {
      end();
      return;
    }
    take(event);
    // A touch can press without any move before it, and the release needs to know the slide.
    hovered = under;
    letPageGo = holdPage('crosshair');
    line = startConnector(under, event.clientX, event.clientY, getOrAssignElementId, null, kind);
  });
  listen('pointerup', (event) => {
    // Ignores a release whose press came before the tool was armed.
    if (!line || !hovered) return;
    take(event);
    suppressNextClick();
    keep(line.end() ? line.box : lineInMiddle(hovered, kind));
  });
  listen('pointercancel', end);
  listen('keydown', (event) => {
    if (event.key === 'Escape') {
      take(event);
      end();
    } else if (event.key === 'Enter' && !line) {
      take(event);
      keep(lineInMiddle(slide, kind));
    }
  });
}

/** Each further one stands a little lower. */
export function lineInMiddle(canvas: HTMLElement, kind: ConnKind): HTMLElement {
  // Counted before the new box is added: no children give 50, three give 62, and five start again
  // at 50.
  const y = 50 + (authoredChildren(canvas).length % 5) * 4;
  const box = document.createElement('div');
  canvas.append(box);
  const [from, to] = [33, 67].map((x) => ({ at: { x, y } })) as [
    { at: { x: number; y: number } },
    { at: { x: number; y: number } },
  ];
  paintConnector(box, { ...lineOfKind(kind), startCap: 'none', from, to }, canvas);
  return box;
}

const CURSOR_STYLE = 'lx-line-tool';

/**
 * The `end` of the armed tool, or null when none is armed.
 */
let putDown: (() => void) | null = null;

function slideAt(x: number, y: number): HTMLElement | null {
  return pageElementAt(x, y)?.closest<HTMLElement>(SLIDE) ?? null;
}
